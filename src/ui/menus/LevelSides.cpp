#include "config/Activities.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "player/ActivityModule.h"
#include "player/GuideModule.h"
#include "player/LevelModule.h"
#include "player/LimitGainModule.h"
#include "player/OfflineRewardModule.h"
#include "player/RankingModule.h"
#include "player/ShopModule.h"
#include "player/UnlockManager.h"
#include "player/VIPModule.h"
#include "ui/parts/MainTab.h"
#include "ui/parts/RedTipsView.h"
#include "ui/parts/UIWaitingPop.h"

class UIRanking;

namespace {
struct Side {
  std::string_view button, window;
  ERedType red = ERedType::None;
  int unlock = 0, activity = 0;
  EShopType shop = EShopType::None;  // a shelf of the shop, whose tab has the red dot, instead of a window of its own
};
constexpr Side SIDES[] = {{"btn_sign", "UISevenDaySignPop", ERedType::SVEENDAYSIGN},
                          {"btn_daily", "UIDailyGiftPop", ERedType::DAILY_GIFT, 0, ActivityModule::DAILY_GIFT},
                          {"btn_boosts", "UILimitGainPop", ERedType::None, UnlockManager::LIMIT_GAIN},
                          {"btn_club", "UIGameClubRewardPop", ERedType::ADD_GAME_CLUB, 0, ActivityModule::GAME_CLUB},
                          {"btn_vip", "UIVipPop", ERedType::VIP, UnlockManager::VIP},
                          {"btn_ranking", "UIRanking", ERedType::RANKING},
                          {"btn_challenge", "UIChallenge", ERedType::CHALLENGE, UnlockManager::DRAGON},
                          {"btn_overview", "UILevelOverviewPop", ERedType::LEVEL_OVERVIEW_REWARD},
                          {"btn_month_card", "ShopWindow", ERedType::None, 0, 0, EShopType::MonthCard},
                          {"btn_tickets", "ShopWindow", ERedType::None, 0, 0, EShopType::Ticket}};

bool IsOpen(const Side& side) {
  return (!side.unlock || UnlockManager::GetIsUnlockById(side.unlock)) &&
         (!side.activity || ActivityModule::ActivityIsOpen(side.activity)) &&
         (side.shop == EShopType::None || !ShopModule::GetGoodsList(side.shop).empty());
}
}  // namespace

// The way to an activity that runs now.
class ActivityEnterView final : public Component {
 public:
  void Show(const ActivityCfg* row) {
    _activity = row->ID;
    imgIcon->SetSprite(row->Icon);
    imgIcon->object->SetName(fmt::format("enter_{}", row->ID));  // its window returns there
    textName->object->SetActive(row->IfEnterShowName);
    textName->SetText(Util::GetLocalize(row->Name));
    redView->Show(static_cast<ERedType>(row->RedType));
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

// The ways to everything around the level. One is there as soon as the player has come so far.
class LevelSides final : public Component {
 public:
  void OnCreated() override {
    for (const Side& side : SIDES)
      object->FindBelow(side.button)->Get<Button>()->clicked.Add(life, [this, &side] { Go(side); });
  }
  void OnEnabled() override {
    GlobalEvent::AddEvent<EGameEvent::RedUpdate>(active, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::LanguageChange>(active, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::LimitGainChange>(active, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::VIPLevelUp>(active, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::OfflineReward>(active, [this] { ShowGathered(); });
    GlobalEvent::AddEvent<EGameEvent::ActivityChange>(active, [this] {
      Refresh();
      OpenActivities();
    });
    Refresh();
    OpenActivities();
    Start(active, TellTime());
  }

  FIELDS_OF(Component, offlineFigure, activityEnterTemp, goGainWorks, textGathered, textVipLevel)

 private:
  // For how long the patrol has been out.
  void ShowGathered() { textGathered->SetText(TimeHelper::SecondsToHM(OfflineRewardModule::Instance().Gathered())); }
  Task<> TellTime() {
    while (true) {
      ShowGathered();
      co_await UnscaledSeconds(10);
    }
  }
  void Go(const Side& side) {
    if (side.shop != EShopType::None)
      GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Shop, static_cast<int>(side.shop));
    else if (side.red == ERedType::RANKING)
      Start(active, OpenRanking());
    else
      UIManager::OpenWindowWithOrder(side.window, EWindowLayer::Popup);
  }
  static Task<> OpenRanking() {
    if (!RankingModule::IsAsleep()) co_await UIWaitingPop::Show([] { return RankingModule::Instance().Initialized(); });
    UIManager::OpenPop<UIRanking>();  // it tells what it could not find out
  }

  void Refresh() {
    for (const Side& side : SIDES) {
      Object* button = object->FindBelow(side.button);
      const bool isSeen = !RedManager::Instance().GetDailyCheckRed(side.red);  // enough of it for today
      const bool isRed = button->Find("red")->Get<RedTipsView>()->Show(isSeen ? ERedType::None : side.red);
      button->SetActive(IsOpen(side));
      button->Find("icon")->Get<Clips>()->Keep(isRed ? "wobble" : "");
    }
    goGainWorks->SetActive(LimitGainModule::Instance().CheckInWork());
    textVipLevel->SetText(fmt::format("VIP {}", VIPModule::Instance().CurLevel()));
    std::vector<const ActivityCfg*> rows;
    for (int id : ActivityModule::GetOpenActivity())
      if (const ActivityCfg* row = ActivityConfig::Get(id); row->ShowInCollect && HasOffer(id)) rows.push_back(row);
    // The left side is theirs. Those that find no room there stand on the other one.
    const std::size_t left = std::min(rows.size(), RoomBeside(activityEnterTemp.front()->object));
    ShowRows(activityEnterTemp.front(), std::span(rows).first(left));
    ShowRows(activityEnterTemp.back(), std::span(rows).subspan(left));
    FitSides();
    offlineFigure->Keep(RedManager::Instance().GetRed(ERedType::OFFLINEREWARD) ? "low" : "3");
  }

  // They are as large as the longer side has room for.
  void FitSides() {
    constexpr std::ptrdiff_t LARGE = 5;
    const bool isLong = std::ranges::any_of(activityEnterTemp, [](const auto& way) {
      return std::ranges::count_if(way->object->Parent()->Children(), &Object::IsActiveSelf) > LARGE;
    });
    for (const auto& way : activityEnterTemp) way->object->Parent()->scale = glm::vec2(isLong ? .82f : 1);
  }

  // How many more fit below each other with those that are always there.
  static std::size_t RoomBeside(const Object* sample) {
    constexpr std::size_t HIGHEST = 7;
    const auto others = std::ranges::count_if(sample->Parent()->Children(), [](const Object* way) {
      return way->IsActiveSelf() && !way->Get<ActivityEnterView>();
    });
    return HIGHEST - std::min(HIGHEST, static_cast<std::size_t>(others));
  }

  // Limited gifts are there only as long as one of them can be had.
  static bool HasOffer(int activity) {
    return activity != ActivityModule::LIMIT_GIFT || !ActivityModule::Instance().RunningOffers().empty();
  }

  // Those that come by themselves: one when the player comes back, the other after each level he wins.
  static void OpenActivities() {
    constexpr int FIRST_LESSON = 10;
    const auto push = [](std::string_view window, int index, bool isDue) {
      if (isDue && !UIManager::HasPushPop(window) && !UIManager::IsOpen(window))
        UIManager::PushPop(window, index, true, {});
      return isDue;
    };
    if (GuideModule::Instance().IsStartGuide()) return;
    static bool wasWelcomed = false;  // since the program started
    wasWelcomed |= push("UIFirstRechargePop", 1,
                        !wasWelcomed && GuideModule::Instance().IfGuideIsComplete(FIRST_LESSON) &&
                            ActivityModule::ActivityIsOpen(ActivityModule::FIRST_RECHARGE));
    push("UISaveSoldierPop", 2,
         ActivityModule::ActivityIsOpen(ActivityModule::SAVE_SOLDIER) &&
             LevelModule::Instance().IsWon(
                 ActivityModule::Instance().GetActivityData(ActivityModule::SAVE_SOLDIER).Progress));
  }

  Bound<Clips> offlineFigure;
  Bound<Object> goGainWorks;
  Bound<Text> textGathered, textVipLevel;
  std::vector<Bound<ActivityEnterView>> activityEnterTemp;  // one on each side
};
EXPORT_CLASS(LevelSides)
