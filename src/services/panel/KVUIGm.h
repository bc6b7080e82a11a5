#pragma once
#include "engine/Object.h"
#include "engine/RecycleList.h"
#include "engine/Text.h"

namespace Korvo {
// One line of a page: a name, and perhaps a value, which may be written anew, or something that a touch does.
struct GmLine {
  std::string label, value;
  std::function<void(const std::string& written)> edit = {};
  std::function<void()> tap = {};
  bool isOn = false;  // a mark beside it
};
GmLine GmHeading(std::string_view text);
using GmPage = std::vector<GmLine> (*)();

// The hidden panel for testers: what the services know of the player, what they say and decide, and ways to try it out.
// A page is a function that answers its lines; each has a file of its own. It only opens while the device allows
// testers.
class KVUIGm final : public Component {
 public:
  static void ShowUI();
  static void Show(GmPage page);                          // another one in its place
  static void Refresh();                                  // the same, as it is now
  static void ShowLines(std::vector<std::string> lines);  // texts to read; back leads to where he was
  static void Hint(const std::string& text);              // rises and fades

  // What shows things above all windows; the game says what that is.
  inline static std::function<Object*()> host;

  void OnClickClose();  // back, or away
  void OnClickPlayer();
  void OnClickLog();
  void OnClickStatus();
  void OnClickStrategy();
  void OnClickPush();
  void OnClickVibrator();

  Bound<RecycleList> list;
  FIELDS_OF(Component, list)
  ACTIONS(&KVUIGm::OnClickClose, &KVUIGm::OnClickPlayer, &KVUIGm::OnClickLog, &KVUIGm::OnClickStatus,
          &KVUIGm::OnClickStrategy, &KVUIGm::OnClickPush, &KVUIGm::OnClickVibrator)

 private:
  void Fill(int first);
  GmPage _page = nullptr;
  std::vector<std::string> _texts;  // instead of a page
  std::vector<GmLine> _lines;
};

std::vector<GmLine> PlayerPage();    // the profile, field by field
std::vector<GmLine> LogPage();       // which lines to read
std::vector<GmLine> StatusPage();    // versions, the clock, ads
std::vector<GmLine> StrategyPage();  // asks a place of the game, plays levels in no time
std::vector<GmLine> PushPage();      // notifications
std::vector<GmLine> VibratorPage();  // patterns of vibration
}  // namespace Korvo
