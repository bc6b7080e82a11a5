#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "services/panel/KVUILogSV.h"

namespace Korvo {
// The hidden panel for testers: what the services know of the player, what they decide and say, and ways to try it out.
// Each page is a component with a template of its own, and reads everything anew when it is shown. The panel only opens
// while the device allows testers; until then it does not exist, and closed it costs nothing.
class KVUIGm final : public Component {
 public:
  static void ShowUI();
  // Lines to read in front of the page, and the names they go by in KVUText; none for what is kept nowhere.
  static void OpenErrorSV(std::vector<std::string> list, std::vector<std::string> tags = {});

  void OnClickClose();  // the lines, then the page, then the panel
  void OnTab(bool isOn);
  void OnCreated() override;

  std::vector<Bound<Object>> pages;  // the first one is the root
  std::vector<Bound<Toggle>> tabs;   // one for each
  Bound<KVUILogSV> log;
  Bound<Text> title;
  Bound<Image> sign;
  FIELDS_OF(Component, pages, tabs, log, title, sign)
  ACTIONS(&KVUIGm::OnClickClose, &KVUIGm::OnTab)

 private:
  void ShowTitle();
};
}  // namespace Korvo
