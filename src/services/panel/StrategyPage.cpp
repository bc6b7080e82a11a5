/*
 * Lets a tester ask the strategy what it offers at a place and play levels without playing them.
 * Ask fetches the items, Try logs them and acts on them as the switches say, and the text gathered
 * meanwhile is shown. The switches and the level in progress are kept in the Test singleton, as
 * the page is built anew after each change.
 */
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
namespace {
// The first three steer Ask and Try; isPlaying decides which level lines the page offers.
struct Test final : Singleton<Test> {
  bool shows = true, clicks = false, isList = false, isPlaying = false;
};

void Try(KVOPSItem item) {
  const Test& test = Test::Instance();
  // The contents are logged before the item is acted on, so they stand above what the actions log.
  for (const auto& entries : {item.GetInfos(), item.GetItems()})
    for (const auto& [key, value] : entries) KVLog::Log_Strategy_2("  ", key, " = ", value);
  if (test.shows) item.ActionShow();
  // The answer to a click comes through a callback and is shown as a hint, apart from the gathered
  // text.
  if (test.clicks)
    item.ActionClick([](KVResultAdType result) { KVUIGm::Hint(fmt::format("it says {}", EnumName(result))); });
}

// Asks a place, and shows why it answers so.
void Ask(const std::string& place) {
  if (place.empty()) return;
  // Set up before the strategy is asked, so that what is logged on the way is there to show at the
  // end.
  const KVUText::Capture said;
  // "main" is asked for its own list whatever the list switch says. Elsewhere a single place may
  // have no item, and then just the gathered text is shown.
  if (place == "main") {
    for (KVOPSItem& item : KorvoSDK::OPSPopMainList()) Try(std::move(item));
  } else if (Test::Instance().isList) {
    for (KVOPSNode::Choice& choice : KVOPSNode().GetOPSItemList(place)) Try(KVOPSItem(std::move(choice)));
  } else if (auto item = KorvoSDK::OPSGetItem(place)) {
    Try(std::move(*item));
  }
  KVUIGm::ShowLines(KVUtil::GetStringBySplit(said.text, '\n', said.text.size() + 1));
}

void PlayLevels(int first, int count) {
  // From level 5 with a count of 3 it wins 5, 6 and 7. A count of zero or less plays nothing.
  for (int level = first; level < first + count; ++level) {
    KVDEvent::Instance().onLvStart(level, "main", "1");
    KVDEvent::Instance().onLvComplete();
  }
  KVUIGm::Refresh();
}

// The pointer to a member lets one function serve several switches. The tap turns over the value
// of that moment, not the one the line was built with.
GmLine Switch(const char* label, bool Test::*flag) {
  return {.label = label,
          .tap =
              [flag] {
                bool& isOn = Test::Instance().*flag;
                isOn = !isOn;
                KVUIGm::Refresh();
              },
          .isOn = Test::Instance().*flag};
}
// Tells the event with an empty table. One that ends the level brings back the line to begin; a
// revival leaves it in progress.
GmLine LevelLine(const char* label, void (KVDEvent::*tell)(const Table&), bool endsIt) {
  return {.label = label, .tap = [=] {
            (KVDEvent::Instance().*tell)({});
            Test::Instance().isPlaying = !endsIt;
            KVUIGm::Refresh();
          }};
}
}  // namespace

std::vector<GmLine> StrategyPage() {
  // The level after the highest one stored, worked out again with each refresh.
  const int next = KVDUserData::GetInstance().u_lv_max + 1;
  std::vector<GmLine> lines = {{.label = "What comes at", .value = "main", .edit = Ask},
                               Switch("count it as shown", &Test::shows),
                               Switch("take it up", &Test::clicks),
                               Switch("a list: name_1, name_2 ...", &Test::isList),
                               GmHeading("Levels in no time")};
  if (Test::Instance().isPlaying) {
    lines.push_back(LevelLine("He is revived", &KVDEvent::onLvRevive, false));
    lines.push_back(LevelLine("He loses", &KVDEvent::onLvFailed, true));
    lines.push_back(LevelLine("He wins", &KVDEvent::onLvComplete, true));
    lines.push_back(LevelLine("He leaves", &KVDEvent::onLvQuit, true));
  } else {
    lines.push_back({.label = fmt::format("He begins level {}", next), .tap = [next] {
                       KVDEvent::Instance().onLvStart(next, "main", "1");
                       // Set before the refresh, so that the new page offers the ways to end the
                       // level.
                       Test::Instance().isPlaying = true;
                       KVUIGm::Refresh();
                     }});
  }
  lines.push_back({.label = "He wins so many", .value = "0", .edit = [next](const std::string& count) {
                     // At most 100 levels at a time: "250" plays 100 of them.
                     PlayLevels(next, std::min(100, KVUtil::ParseInt(count)));
                   }});
  lines.push_back({.label = fmt::format("Level {} has mode {}", next, KorvoSDK::GetLVMode(next))});
  lines.push_back(GmHeading("All places"));
  for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode())
    lines.push_back({.label = node.NODE, .tap = [name = node.NODE] { Ask(name); }});
  return lines;
}
}  // namespace Korvo
