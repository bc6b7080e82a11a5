#include "battle/controller/BattleModule.h"
#include "battle/core/BattleManager.h"
#include "config/Activities.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "framework/Popups.h"
#include "framework/RankingModule.h"
#include "framework/Util.h"
#include "player/ActivityManager.h"
#include "player/ActivityModule.h"
#include "player/GuideModule.h"
#include "player/StaminaModule.h"
#include "player/UnlockManager.h"
#include "ui/menus/LevelBoxView.h"
#include "ui/menus/MainTab.h"
#include "ui/menus/RedTipsView.h"
#include "ui/menus/UIWaitingPop.h"

class UIRanking;
class UIStaminaChargePop;
class UIUnlockPop;

namespace {
// The ways to everything around the level. One is there as soon as its window is and the player has come so far.
struct Side {
  std::string_view button, window;
  ERedType red = ERedType::None;
  int unlock = 0, activity = 0;
  EShopType shop = EShopType::None;  // a shelf of the shop instead of a window of its own
};
constexpr Side SIDES[] = {{"btn_sign", "UISevenDaySignPop", ERedType::SVEENDAYSIGN},
                          {"btn_daily", "UIDailyGiftPop", ERedType::DAILY_GIFT, 0, ActivityModule::DAILY_GIFT},
                          {"btn_boosts", "UILimitGainPop", ERedType::None, UnlockManager::LIMIT_GAIN},
                          {"btn_club", "UIGameClubRewardPop", ERedType::ADD_GAME_CLUB, 0, ActivityModule::GAME_CLUB},
                          {"btn_vip", "UIVipPop", ERedType::VIP, UnlockManager::VIP},
                          {"btn_ranking", "UIRanking", ERedType::RANKING},
                          {"btn_challenge", "UIChallenge", ERedType::CHALLENGE, UnlockManager::DRAGON},
                          {"btn_overview", "UILevelOverviewPop", ERedType::LEVEL_OVERVIEW_REWARD},
                          {"btn_month_card", "ShopWindow", ERedType::SHOP_MONTH_CARD, 0, 0, EShopType::MonthCard},
                          {"btn_tickets", "ShopWindow", ERedType::SHOP_AD_TICKET, 0, 0, EShopType::Ticket}};

bool IsOpen(const Side& side) {
  return HasTemplate(side.window) && (!side.unlock || UnlockManager::GetIsUnlockById(side.unlock)) &&
         (!side.activity || ActivityManager::ActivityIsOpen(side.activity));
}
}  // namespace

// The way to an activity that runs now.
class ActivityEnterView final : public Component {
 public:
  void Show(const ActivityCfg& row) {
    _activity = row.ID;
    imgIcon->SetSprite(row.Icon);
    textName->object->SetActive(row.IfEnterShowName);
    textName->SetText(Util::GetLocalize(row.Name));
    redView->Show(static_cast<ERedType>(row.RedType));
  }
  void OnClick() {
    if (const ActivityCfg* row = ActivityConfig::Get(_activity))
      UIManager::OpenWindowWithOrder(row->Window, EWindowLayer::Popup, UIManager::TOP, WindowArgs::Of(_activity));
  }
  FIELDS_OF(Component, imgIcon, textName, redView)
  ACTIONS(&ActivityEnterView::OnClick)

 private:
  Bound<Image> imgIcon;
  Bound<Text> textName;
  Bound<RedTipsView> redView;
  int _activity = 0;
};
EXPORT_CLASS(ActivityEnterView)

// The level to play next, and the way through the others. Arguments, both may be missing: from which side it comes, and
// the level to show.
class UILevelWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (const Side& side : SIDES)
      object->FindBelow(side.button)->Get<Button>()->clicked.Add(life, [this, &side] { Go(side); });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::RedUpdate>([this] { ShowSides(); });
    AddListener<EGameEvent::ActivityChange>([this] {
      ShowSides();
      CheckPopActivity();
    });
    AddListener<EGameEvent::LevelReceiveBox>([this] { SetBoxData(); });
    AddListener<EGameEvent::PassLevel>([this] {
      ShowLevel(Next());
      ShowUnlockPreview();
    });
    AddListener<EGameEvent::ModeChange>([this] { ShowMode(); });
    AddListener<EGameEvent::LanguageChange>([this] {
      ShowMode();
      ShowSides();
      ShowUnlockPreview();
    });
    AddListener<EGameEvent::PropChange>([this] { ShowCost(); });
    ShowSides();
    ShowCost();
    if (HasArg<int>(1) && Arg<int>(1) == SUPPLIES && HasTemplate("UIDailyGiftPop"))
      UIManager::OpenPop<class UIDailyGiftPop>(3, 4);
    _currLevel = FirstLevel();
    ShowMode();
    ShowUnlockPreview();
    CheckBattleCache();
    CheckPopActivity();
  }

  void OnClickLeft() { Turn(-1); }
  void OnClickRight() { Turn(1); }
  void OnClickStart() {
    if (!IsReached(_currLevel)) {
      const int number = _currLevel % 10000;
      return Util::FloatTips("level_mode_lock_tip", LevelModule::GetModeName(LevelModule::ModeOf(_currLevel - 10000)),
                             number);
    }
    if (LacksHelp() && !std::exchange(_startWithOutBuffPrompted, true))
      return Util::FloatTips("level_mode_start_without_buff_prompt");
    if (!StaminaModule::Instance().ConsumeForLevel()) return UIManager::OpenPop<UIStaminaChargePop>();
    _startWithOutBuffPrompted = false;
    BattleManager::Start(EBattleType::Main, _currLevel);
  }
  void OnClickMode() {
    const LevelModule& levels = LevelModule::Instance();
    if (!levels.IsLevelModeUnlocked()) return Util::FloatTips("tower_lock_tip", levels.LevelModeUnlockLevel());
    UIManager::OpenPop<class UILevelModePop>();
  }
  void OnClickOffline() { UIManager::OpenPop<class UIOfflineRewardPop>(); }
  void OnClickPreview() { UIManager::OpenPop<UIUnlockPop>(2, _listUnlock); }

  FIELDS_OF(WindowBase, textTitle, textWave, imgStage, leftBtn, rightBtn, rightAnim, imgRedLeft, imgRedRight,
            offlineFigure, btnStart, unlockTip, textStamina, textMode, imgModeIcon, progress, starBox, unlockPreview,
            imgPreview, textUnlockTips, activityEnterTemp)
  ACTIONS(&UILevelWindow::OnClickLeft, &UILevelWindow::OnClickRight, &UILevelWindow::OnClickStart,
          &UILevelWindow::OnClickMode, &UILevelWindow::OnClickOffline, &UILevelWindow::OnClickPreview)

 private:
  static constexpr int SUPPLIES = -1;  // in place of a level: the gift shop, at what the player needs for himself

  // ---- around the level
  void Go(const Side& side) {
    if (side.shop != EShopType::None)
      GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Shop, static_cast<int>(side.shop));
    else if (side.red == ERedType::RANKING)
      Start(shown, OpenRanking());
    else
      UIManager::OpenWindowWithOrder(side.window, EWindowLayer::Popup);
  }
  static Task<> OpenRanking() {
    if (co_await UIWaitingPop::Show([] { return RankingModule::Instance().Initialized(); }))
      UIManager::OpenPop<UIRanking>();
  }

  void ShowSides() {
    for (const Side& side : SIDES) {
      Object* button = object->FindBelow(side.button);
      const bool isRed = button->Find("red")->Get<RedTipsView>()->Show(side.red);
      button->SetActive(IsOpen(side));
      button->Find("icon")->Get<Clips>()->Keep(isRed ? "wobble" : "");
    }
    std::vector<const ActivityCfg*> activities;
    for (int id : ActivityManager::GetOpenActivity())
      if (const ActivityCfg* row = ActivityConfig::Get(id); row->ShowInCollect && HasTemplate(row->Window))
        activities.push_back(row);
    ShowRows(activityEnterTemp, activities, [](ActivityEnterView& way, const ActivityCfg* row) { way.Show(*row); });

    offlineFigure->Keep(RedManager::Instance().GetRed(ERedType::OFFLINEREWARD) ? "1" : "3");
  }

  // Activities that come by themselves: one when the player comes back, the other after each level he wins.
  static void CheckPopActivity() {
    constexpr int FIRST_LESSON = 10;
    const auto push = [](std::string_view window, int index, bool isDue) {
      if (isDue && HasTemplate(window) && !UIManager::HasPushPop(window)) UIManager::PushPop(window, index, true, {});
      return isDue;
    };
    if (GuideModule::Instance().IsStartGuide()) return;
    static bool wasWelcomed = false;  // since the program started
    wasWelcomed |= push("UIFirstRechargePop", 1,
                        !wasWelcomed && GuideModule::Instance().IfGuideIsComplete(FIRST_LESSON) &&
                            ActivityManager::ActivityIsOpen(ActivityModule::FIRST_RECHARGE));
    push("UISaveSoldierPop", 2,
         ActivityManager::ActivityIsOpen(ActivityModule::SAVE_SOLDIER) &&
             ActivityModule::Instance().GetActivityData(ActivityModule::SAVE_SOLDIER).Progress <
                 LevelModule::Instance().CurrLevel());
  }

  // ---- the level
  static int Base() { return static_cast<int>(LevelModule::Instance().CurMode()) * 10000; }
  static int Next() { return Base() + LevelModule::Instance().CurrLevel(); }

  int FirstLevel() const {
    LevelModule& levels = LevelModule::Instance();
    const int asked = HasArg<int>(1) ? Arg<int>(1) : 0, last = std::exchange(BattleManager::LastPlayedLevel, 0);
    if (asked > 0) levels.SetLevelMode(LevelModule::ModeOf(asked));
    return asked > 0 ? asked : last > 0 ? last : levels.CurrLevel();
  }

  void ShowMode() {
    const ELevelMode mode = LevelModule::Instance().CurMode();
    textMode->SetText(LevelModule::GetModeName(mode));
    imgModeIcon->SetSprite(fmt::format("menu/mode_{}", static_cast<int>(mode)));
    ShowLevel(Base() + _currLevel % 10000);
  }

  // Up to one beyond what the player may play.
  void ShowLevel(int level) {
    const auto rows = LevelModule::GetModeLevel(LevelModule::Instance().CurMode());
    if (rows.empty()) return;
    _minLevel = rows.front()->ID;
    _maxLevel = std::min(rows.back()->ID, Next() + 1);
    _currLevel = std::clamp(level, _minLevel, std::max(_minLevel, _maxLevel));
    const LevelCfg* row = LevelConfig::Get(_currLevel);
    if (!row) return;

    const LevelData data = LevelModule::Instance().GetLevelData(_currLevel);
    const bool isLocked = _currLevel > Next();
    textTitle->SetText(fmt::format("{}. {}", _currLevel % 10000, Util::GetLocalize(row->Name)));
    textWave->SetText(WaveLine(data, static_cast<int>(row->WaveID.size())));
    imgStage->SetSprite(row->Icon, true);
    imgStage->object->grey = isLocked ? 1.f : 0.f;
    btnStart->object->SetActive(!isLocked);
    btnStart->SetSprite(!IsReached(_currLevel)                      ? "common/button_grey"
                        : row->Difficulty == ELevelDifficulty::Hell ? "common/button_red"
                        : row->Difficulty == ELevelDifficulty::Hard ? "common/button_q4"
                                                                    : "common/button_orange");
    unlockTip->object->SetActive(isLocked);
    unlockTip->SetText(Util::GetLocalize("tower_lock_tip", _currLevel % 10000 - 1));
    leftBtn->SetActive(_currLevel > _minLevel);
    rightBtn->SetActive(_currLevel < _maxLevel);
    rightAnim->SetActive(_currLevel + 1 < _maxLevel);
    SetBoxData();
  }

  static std::string WaveLine(const LevelData& data, int waves) {
    if (data.TopWave != waves) return Util::GetLocalize("Level_Max_Wave", data.TopWave, waves);
    const bool isAll = std::count(data.BoxStatus.begin(), data.BoxStatus.end(), EBoxStatus::NotReceive) == 0;
    return isAll ? "<color=#8bfe6d>" + Util::GetLocalize("level_text_1") + "</color>"
                 : "<color=#35D3F0>" + Util::GetLocalize("level_text_2") + "</color>";
  }

  // In a harder mode a level waits until it was won in the one before.
  static bool IsReached(int level) {
    return level < 10000 || (level <= Next() && LevelModule::Instance().GetLevelStar(level - 10000) > 0);
  }
  // The player could take more help along than he has chosen.
  static bool LacksHelp() {
    const LevelModule& levels = LevelModule::Instance();
    const auto chosen = levels.GetLevelModeData(levels.CurMode()).SelectBuff.size();
    return levels.IsLevelModeUnlocked() && static_cast<int>(chosen) < LevelModule::GetModeBuffs(levels.CurMode()).max;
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
    ShowRows(imgPreview, _listUnlock, [](Image& icon, int id) {
      const UnLockCfg& row = *UnLockConfig::Get(id);
      icon.SetSprite(row.Atlas + "/" + row.Icon);
    });
    textUnlockTips->SetText(Util::GetLocalize("tower_lock_tip", UnLockConfig::Get(_listUnlock.front())->Condition));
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

  Bound<Text> textTitle, textWave, unlockTip, textStamina, textMode, textUnlockTips;
  Bound<Image> imgStage, imgModeIcon, imgPreview, btnStart;
  Bound<Object> leftBtn, rightBtn, rightAnim, imgRedLeft, imgRedRight, unlockPreview;
  Bound<Clips> offlineFigure;
  Bound<ProgressBar> progress;
  Bound<ActivityEnterView> activityEnterTemp;
  std::vector<Bound<LevelBoxView>> starBox;
  int _currLevel = 0, _minLevel = 0, _maxLevel = 0;
  bool _startWithOutBuffPrompted = false;  // the player knows that he could take more help
  std::vector<int> _listUnlock;
};
EXPORT_CLASS(UILevelWindow)
