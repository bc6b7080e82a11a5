#pragma once
#include "engine/Event.h"
#include "engine/InputField.h"
#include "engine/RecycleList.h"

namespace Korvo {
// Reads texts line by line, in pages, and finds some of them.
class KVUILogSV final : public Component {
 public:
  static constexpr int PAGE = 20 * 25;  // lines: twenty of the pages that KVUText answers

  void ShowUI(std::vector<std::string> list, std::vector<std::string> tagList);
  void Close();
  Signal<> closed;
  std::string Title() const;  // what he reads

  void RefreshPage();
  void OnSearch(const std::string& text);
  void OnClickUp();
  void OnClickDown();
  void OnClickPageUp() { GoTo(_page - 1); }
  void OnClickPgaeDown() { GoTo(_page + 1); }
  void OnFirstPage() { GoTo(0); }
  void OnLastPage() { GoTo(Last()); }
  void OnClickShare();
  void OnClickClear();  // forgets those lines, if they are kept anywhere

  Bound<InputField> search;
  Bound<RecycleList> list;
  Bound<Object> pages, nothing;
  Bound<Text> page;
  FIELDS_OF(Component, search, list, pages, nothing, page)
  ACTIONS(&KVUILogSV::OnSearch, &KVUILogSV::OnClickUp, &KVUILogSV::OnClickDown, &KVUILogSV::OnClickPageUp,
          &KVUILogSV::OnClickPgaeDown, &KVUILogSV::OnFirstPage, &KVUILogSV::OnLastPage, &KVUILogSV::OnClickShare,
          &KVUILogSV::OnClickClear)

 private:
  void GoTo(int page);
  int Last() const { return _found.empty() ? 0 : (static_cast<int>(_found.size()) - 1) / PAGE; }

  std::vector<std::string> _lines, _tags;
  std::vector<const std::string*> _found;  // those that have what he looks for
  int _page = 0;
};
}  // namespace Korvo
