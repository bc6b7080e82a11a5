#include "battle/controller/BattleModule.h"
#include "battle/core/BattleManager.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/ProgressBar.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "framework/Popups.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/RedManager.h"
#include "player/StaminaModule.h"
#include "player/UnlockManager.h"
#include "ui/menus/LevelBoxView.h"

class UIStaminaChargePop;
class UIUnlockPop;

namespace {
// The ways to everything around the level. One is there as soon as its window is and the player has come so far.
struct Side {
  std::string_view button, window;
  ERedType red = ERedType::None;
  int unlock = 0;
};
constexpr Side SIDES[] = {{"btn_daily", "UIDailyGiftPop", ERedType::DAILY_GIFT},
                          {"btn_offers", "UILimitGiftListPop", ERedType::LIMIT_GIFT},
                          {"btn_boosts", "UILimitGainPop", ERedType::None, UnlockManager::LIMIT_GAIN},
                          {"btn_ranking", "UIRanking", ERedType::RANKING},
                          {"btn_challenge", "UIChallenge", ERedType::CHALLENGE, UnlockManager::DRAGON},
                          {"btn_overview", "UILevelOverviewPop", ERedType::LEVEL_OVERVIEW_REWARD}};
}  // namespace

// The level to play next, and the way through the others. Arguments, both may be missing: from which side it comes, and
// the level to show.
class UILevelWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (const Side& side : SIDES)
      object->FindBelow(side.button)->Get<Button>()->clicked.Add(life, [&side] {
        UIManager::OpenWindowWithOrder(side.window, EWindowLayer::Popup);
      });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::RedUpdate>([this] { ShowSides(); });
    AddListener<EGameEvent::LevelReceiveBox>([this] { SetBoxData(); });
    AddListener<EGameEvent::PassLevel>([this] { ShowLevel(Next()); });
    AddListener<EGameEvent::ModeChange>([this] { ShowLevel(Next()); });
    AddListener<EGameEvent::LanguageChange>([this] {
      ShowLevel(_currLevel);
      ShowUnlockPreview();
    });
    AddListener<EGameEvent::PropChange>([this] { ShowCost(); });
    ShowSides();
    ShowCost();
    ShowLevel(FirstLevel());
    ShowUnlockPreview();
    CheckBattleCache();
  }

  void OnClickLeft() { Turn(-1); }
  void OnClickRight() { Turn(1); }
  void OnClickStart() {
    if (!StaminaModule::Instance().ConsumeForLevel()) return UIManager::OpenPop<UIStaminaChargePop>();
    BattleManager::Start(EBattleType::Main, _currLevel);
  }
  void OnClickMode() {
    const LevelModule& levels = LevelModule::Instance();
    if (!levels.IsLevelModeUnlocked()) return Util::FloatTips("tower_lock_tip", levels.LevelModeUnlockLevel());
    OpenOrTell("UILevelModePop");
  }
  void OnClickOffline() { OpenOrTell("UIOfflineRewardPop"); }
  void OnClickPreview() { UIManager::OpenPop<UIUnlockPop>(2, _listUnlock); }

  FIELDS_OF(WindowBase, textTitle, textWave, imgStage, leftBtn, rightBtn, imgRedLeft, imgRedRight, imgRedOffline,
            btnStart, unlockTip, textStamina, progress, starBox, unlockPreview, imgPreview, textUnlockTips)
  ACTIONS(&UILevelWindow::OnClickLeft, &UILevelWindow::OnClickRight, &UILevelWindow::OnClickStart,
          &UILevelWindow::OnClickMode, &UILevelWindow::OnClickOffline, &UILevelWindow::OnClickPreview)

 private:
  void ShowSides() {
    const RedManager& reds = RedManager::Instance();
    for (const Side& side : SIDES) {
      Object* button = object->FindBelow(side.button);
      button->SetActive(HasTemplate(side.window) && (!side.unlock || UnlockManager::GetIsUnlockById(side.unlock)));
      button->Find("red")->SetActive(side.red != ERedType::None && reds.GetRed(side.red));
    }
    imgRedOffline->SetActive(reds.GetRed(ERedType::OFFLINEREWARD));
  }
  static void OpenOrTell(std::string_view window) {
    if (!HasTemplate(window)) return Util::FloatTips("lock_function_tips");
    UIManager::OpenWindowWithOrder(window, EWindowLayer::Popup);
  }

  static int Base() { return static_cast<int>(LevelModule::Instance().CurMode()) * 10000; }
  static int Next() { return Base() + LevelModule::Instance().CurrLevel(); }

  int FirstLevel() const {
    LevelModule& levels = LevelModule::Instance();
    const int asked = HasArg<int>(1) ? Arg<int>(1) : 0, last = std::exchange(BattleManager::LastPlayedLevel, 0);
    if (asked > 0) levels.SetLevelMode(LevelModule::ModeOf(asked));
    const int level = asked > 0 ? asked : last;
    return level > 0 ? Base() + level % 10000 : Next();
  }

  // Up to one beyond what the player may play.
  void ShowLevel(int level) {
    const auto rows = LevelModule::GetModeLevel(LevelModule::Instance().CurMode());
    if (rows.empty()) return;
    _minLevel = rows.front()->ID;
    _maxLevel = std::min(rows.back()->ID, Next() + 1);
    _currLevel = std::clamp(level, _minLevel, _maxLevel);
    const LevelCfg* row = LevelConfig::Get(_currLevel);
    if (!row) return;

    const LevelData data = LevelModule::Instance().GetLevelData(_currLevel);
    const bool isLocked = _currLevel > Next();
    textTitle->SetText(fmt::format("{}. {}", _currLevel % 10000, Util::GetLocalize(row->Name)));
    textWave->SetText(WaveLine(data, static_cast<int>(row->WaveID.size())));
    imgStage->SetSprite(row->Icon, true);
    imgStage->object->grey = isLocked ? 1.f : 0.f;
    btnStart->SetActive(!isLocked);
    unlockTip->object->SetActive(isLocked);
    unlockTip->SetText(Util::GetLocalize("tower_lock_tip", _currLevel % 10000 - 1));
    leftBtn->SetActive(_currLevel > _minLevel);
    rightBtn->SetActive(_currLevel < _maxLevel);
    SetBoxData();
  }

  static std::string WaveLine(const LevelData& data, int waves) {
    if (data.TopWave != waves) return Util::GetLocalize("Level_Max_Wave", data.TopWave, waves);
    const bool isAll = std::count(data.BoxStatus.begin(), data.BoxStatus.end(), EBoxStatus::NotReceive) == 0;
    return isAll ? "<color=#8bfe6d>" + Util::GetLocalize("level_text_1") + "</color>"
                 : "<color=#35D3F0>" + Util::GetLocalize("level_text_2") + "</color>";
  }

  void SetBoxData() {
    const LevelData data = LevelModule::Instance().GetLevelData(_currLevel);
    for (std::size_t i = 0; i < std::min(starBox.size(), data.BoxStatus.size()); ++i)
      starBox[i]->Show(_currLevel, static_cast<int>(i) + 1, data.BoxStatus[i]);
    progress->SetValue(static_cast<float>(data.Star));
    imgRedLeft->SetActive(HasBox(_minLevel, _currLevel));
    imgRedRight->SetActive(HasBox(_currLevel + 1, _maxLevel));
  }
  // One that waits to be opened, from this level to before that one.
  static bool HasBox(int from, int to) {
    for (int level = from; level < to; ++level)
      for (EBoxStatus box : LevelModule::Instance().GetLevelData(level).BoxStatus)
        if (box == EBoxStatus::CanGetReceived) return true;
    return false;
  }

  void ShowCost() {
    const int cost = ConstValue::StaminaCostLevel;
    textStamina->SetText(
        fmt::format("<color={}>{}", StaminaModule::CurrentStamina() < cost ? "lacking" : "enough", cost));
  }

  // The island leaves to one side while the next one comes from the other.
  void Turn(int by) {
    ShowLevel(_currLevel + by);
    Tween::Stop(imgStage->object, true);
    const glm::vec2 rest = imgStage->object->position;
    Tween::Move(imgStage->object, rest).From(rest + glm::vec2{60.f * static_cast<float>(by), 0}).For(.2f);
    Tween::Fade(imgStage->object, 1).From(0).For(.2f);
  }

  void ShowUnlockPreview() {
    _listUnlock = UnlockManager::GetUnlockByLevel(UnlockManager::GetNextUnlockLevel());
    unlockPreview->SetActive(!_listUnlock.empty());
    if (_listUnlock.empty()) return;
    const UnLockCfg& row = *UnLockConfig::Get(_listUnlock.front());
    imgPreview->SetSprite(row.Atlas + "/" + row.Icon);
    textUnlockTips->SetText(Util::GetLocalize("tower_lock_tip", row.Condition));
  }

  // A battle that the program did not survive goes on if the player likes.
  static void CheckBattleCache() {
    const BattleData* run = BattleModule::Instance().Data();
    if (!run) return;
    if (run->State >= EBattleState::HomeDead || run->Type != EBattleType::Main)
      return BattleModule::Instance().ClearBattleData();
    UIManager::OpenPop<UIMessageBox>(
        MessageBoxData{.TextTitle = Util::GetLocalize("recover_title"),
                       .TextContent = Util::GetLocalize("recover_content"),
                       .TextCancel = Util::GetLocalize("btn_cancel"),
                       .TextOk = Util::GetLocalize("btn_ok"),
                       .CallbackCancel = [] { BattleModule::Instance().ClearBattleData(); },
                       .CallbackOk = [level = run->Level] { BattleManager::Start(EBattleType::Main, level); }});
  }

  Bound<Text> textTitle, textWave, unlockTip, textStamina, textUnlockTips;
  Bound<Image> imgStage, imgPreview;
  Bound<Object> leftBtn, rightBtn, imgRedLeft, imgRedRight, imgRedOffline, btnStart, unlockPreview;
  Bound<ProgressBar> progress;
  std::vector<Bound<LevelBoxView>> starBox;
  int _currLevel = 0, _minLevel = 0, _maxLevel = 0;
  std::vector<int> _listUnlock;
};
EXPORT_CLASS(UILevelWindow)
