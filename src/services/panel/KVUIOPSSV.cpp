/*
 * Lets a tester ask the strategy about a place and play levels without the game. A place goes from
 * OnNode to RunTest, which asks in the way the toggles say, does to each item what show, info and
 * click demand, and returns what was logged meanwhile for the log to show. The level buttons send
 * the events a real level would send and keep _state, by which they are enabled. Both halves read
 * the highest level and the last answers from the services, so their texts are refreshed after
 * each deed.
 */
#include "engine/Button.h"
#include "engine/InputField.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/panel/KVHinit.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
// Asks the strategy what comes at a place of the game and shows why; plays levels in no time, for all that depends on
// them.
class KVUIOPSSV final : public Component {
 public:
  enum LevelState { LevelStarted, LevelRevived, LevelFailed, LevelCompleted, LevelQuit };

  void OnEnabled() override {
    std::vector<std::string> places;
    // Several nodes may share a place; it gets one row, where it first occurs.
    for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode())
      if (std::find(places.begin(), places.end(), node.NODE) == places.end()) places.push_back(node.NODE);
    ShowRows(placeTemp, places, [this](Object& row, const std::string& place) {
      row.SetName(place);
      row.GetBelow<Text>()->SetText(place);
      row.Get<Button>()->clicked.Set(life, [this, place] {
        nodeInput->SetText(place);
        OnNode(place);
      });
    });
    // Asking a place changes the "Last time" part of the summary, also when the game itself asks
    // while this page is open.
    Channel::CallBack().Add(active, [this](int code, const std::string&) {
      if (code == CODE_NODE_ASKED) ShowTestSummary();
    });
    ShowTestSummary();
    RefreshLevelButtons();
  }

  // ---- places
  void OnNode(const std::string& node) {
    ShowTestSummary();
    // The lines go out under the code that KVUIGm listens for, so this page need not know the log.
    if (!node.empty()) Channel::Raise(CODE_SHOW_LOG, RunTest(node));
  }
  void ShowTestSummary() {
    const std::string place = nodeInput->text.empty() ? "a place" : nodeInput->text;
    std::vector<std::string_view> deeds;
    if (show->on) deeds.push_back("counts as shown");
    if (info->on) deeds.push_back("says its values");
    if (click->on) deeds.push_back("is taken up");
    // The main menu's answer is kept under a name of its own, whatever place is written. Null
    // means that nothing was asked yet, and the sentence is left out.
    const std::string* last =
        KVOPStrategy::Instance().m_OPSNodeDics.Find(popMainList->on ? KorvoSDK::MAIN_LIST : place);
    // For "shop" with nodeList, show and click on: "Asks shop_1, shop_2 and so on. What comes
    // counts as shown, is taken up".
    summary->SetText(fmt::format("{}.{}{}{}",
                                 popMainList->on ? "Asks for all that the main menu shows"
                                 : itemList->on  ? fmt::format("Asks what stands behind the item of {}", place)
                                 : nodeList->on  ? fmt::format("Asks {0}_1, {0}_2 and so on", place)
                                                 : fmt::format("Asks {}", place),
                                 last ? fmt::format(" Last time that was {}.", *last) : "",
                                 deeds.empty() ? "" : " What comes ", fmt::join(deeds, ", ")));
  }

  // ---- levels
  void OnClickStart() {
    Begin(KVDUserData::GetInstance().u_lv_max + 1);
    Enter(LevelStarted);
  }
  // In these four the event goes first, because Enter then writes the next level from u_lv_max,
  // which the event may have changed.
  void OnClickRevive() { KVDEvent::Instance().onLvRevive(), Enter(LevelRevived); }
  void OnClickFail() { KVDEvent::Instance().onLvFailed(), Enter(LevelFailed); }
  void OnClickComplete() { KVDEvent::Instance().onLvComplete(), Enter(LevelCompleted); }
  void OnClickQuit() { KVDEvent::Instance().onLvQuit(), Enter(LevelQuit); }
  void OnLevel(const std::string& written) {
    // Writing 50 plays level 49 alone, not all those before it. Level 1 has none before it, and
    // the level that is next anyway needs nothing. The refresh then writes what u_lv_max really
    // gives.
    if (const int next = KVUtil::ParseInt(written); next > 1 && next != KVDUserData::GetInstance().u_lv_max + 1)
      PlayLevels(next - 1, 1);
    RefreshLevelButtons();
  }
  void OnCount(const std::string& written) {
    constexpr int MOST = 1000;  // in one frame
    // With u_lv_max at 12, a count of 3 plays 13, 14 and 15; a count of 5000 is cut to 1000.
    if (const int count = KVUtil::ParseInt(written); count >= 1)
      PlayLevels(KVDUserData::GetInstance().u_lv_max + 1, std::min(count, MOST));
    countInput->SetText("", false);
    RefreshLevelButtons();
  }
  void OnClickModes() {
    const std::vector<std::string> tags = {"DynamicLevel"};
    KVUIGm::OpenErrorSV(KVUText::Instance().GetText(tags), tags);
  }

  void RunSelfCheck() {
    const std::vector<std::string> tags = {"AutoCheckout"};
    // Faults of an earlier check go first, so that the log shows those of this one.
    KVUText::Instance().RemoveText(tags);
    if (KVOAutoCheckout::StartCheckout() < 1) return KVHinit::ShowUI("The strategy has no fault");
    KVUIGm::OpenErrorSV(KVUText::Instance().GetText(tags), tags);
  }

  Bound<InputField> nodeInput, levelInput, countInput;
  Bound<Text> summary;
  Bound<Toggle> show, click, info, nodeList, itemList, popMainList;
  Bound<Object> placeTemp;
  Bound<Button> start;
  std::vector<Bound<Button>> inLevel;
  FIELDS_OF(Component, nodeInput, levelInput, countInput, summary, show, click, info, nodeList, itemList, popMainList,
            placeTemp, start, inLevel)
  ACTIONS(&KVUIOPSSV::OnNode, &KVUIOPSSV::ShowTestSummary, &KVUIOPSSV::OnClickStart, &KVUIOPSSV::OnClickRevive,
          &KVUIOPSSV::OnClickFail, &KVUIOPSSV::OnClickComplete, &KVUIOPSSV::OnClickQuit, &KVUIOPSSV::OnLevel,
          &KVUIOPSSV::OnCount, &KVUIOPSSV::OnClickModes, &KVUIOPSSV::RunSelfCheck)

 private:
  // Answers all that was said meanwhile.
  std::string RunTest(const std::string& node) {
    // Has to exist before the first question, for it gathers just what is logged while it lives.
    const KVUText::Capture said;
    if (popMainList->on) {
      for (const KVOPSItem& item : KorvoSDK::OPSPopMainList()) {
        const bool hasWindow = item.GetInfos().Contains("UI");  // which the game then opens
        KVLog::Log_Strategy_2("the main menu shows ", item.Model().ID, hasWindow ? "" : ", which has no window");
        // An item without a window is named in the log but not tested.
        if (hasWindow) TestItem(item);
      }
    } else if (nodeList->on) {
      const auto choices = KVOPSNode().GetOPSItemList(node);
      // An empty answer is logged, so that the tester reads a reason and not an empty log.
      if (choices.empty()) KVLog::Log_Strategy_2("there is nothing at ", node, "_1");
      for (const KVOPSNode::Choice& choice : choices) TestItem(KVOPSItem(choice));
    } else if (auto item = KorvoSDK::OPSGetItem(node); item && itemList->on) {
      const std::vector<KVOPSItem> list = item->GetKVOPSItemList();
      KVLog::Log_Strategy_2(item->Model().ID, " stands for so many: ", list.size());
      for (const KVOPSItem& one : list) TestItem(one);
    } else if (item) {
      // The item was asked for once, in the condition above, and is still in scope here; asking
      // again would count as a second question.
      TestItem(*item);
    }
    return said.text;
  }
  void TestItem(KVOPSItem item) {
    // Shown comes before clicked, as in the game.
    if (show->on) item.ActionShow();
    if (info->on)
      for (const auto& [list, entries] : {std::pair("INFO", item.GetInfos()), {"ITEM", item.GetItems()}})
        for (const auto& [key, value] : entries) KVLog::Log_Strategy_2(list, " ", key, " = ", value);
    // The id is copied, because the item may be gone when the answer comes. An answer after
    // RunTest has returned is missing from its text, so a toast tells it too.
    if (click->on)
      item.ActionClick([id = item.Model().ID](KVResultAdType result) {
        KVLog::Log_Strategy_2(id, " answers ", EnumName(result));
        KVHinit::ShowUI(fmt::format("{}: {}", id, EnumName(result)));
      });
  }

  static void Begin(int level) {
    KVDEvent::Instance().onLvStart(level, "main", std::to_string(KorvoSDK::GetLVMode(level)));
  }
  static void PlayLevels(int first, int count) {
    // Each level is started and completed before the next one starts, and _state stays as it was.
    for (int level = first; level < first + count; ++level) {
      Begin(level);
      KVDEvent::Instance().onLvComplete();
    }
  }
  void Enter(LevelState state) {
    _state = state;
    RefreshLevelButtons();
  }
  void RefreshLevelButtons() {
    // A revived level still runs. So start and the buttons of a running level are never enabled
    // together.
    const bool isPlaying = _state == LevelStarted || _state == LevelRevived;
    start->SetInteractable(!isPlaying);
    for (const auto& button : inLevel) button->SetInteractable(isPlaying);
    levelInput->SetText(std::to_string(KVDUserData::GetInstance().u_lv_max + 1), false);
  }

  // Begins as completed, so that at first only start can be pressed. It follows the buttons of
  // this page, not levels played in the game.
  LevelState _state = LevelCompleted;
};
}  // namespace Korvo

using Korvo::KVUIOPSSV;
EXPORT_CLASS(KVUIOPSSV)
