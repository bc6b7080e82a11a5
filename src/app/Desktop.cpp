#include "app/Desktop.h"

#include <ctime>

#include "engine/Device.h"
#include "engine/Random.h"
#include "engine/Store.h"
#include "engine/TextLayout.h"
#include "framework/GameEvents.h"
#include "framework/SdkManager.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/Popups.h"
#include "player/RankingModule.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/actions/Support.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/StandIn.h"
#include "services/panel/KVHinit.h"
#include "services/strategy/KVOPStrategy.h"
#include "ui/menus/PhoneCards.h"

class UIAdCard;
class UIMainWindow;
class UIStoreCard;

namespace {
// In front of everything, the tutorial included.
template <class Card, class... A>
void ShowCard(A&&... args) {
  constexpr int ABOVE_ALL = 3000;
  UIManager::OpenWindowWithOrder(detail::NameOf<Card>(), EWindowLayer::Guide, ABOVE_ALL,
                                 WindowArgs::Of(std::forward<A>(args)...));
}

void ShowText(std::string_view title, std::string text) {
  UIManager::OpenPop<UIMessageBox>(MessageBoxData{
      .TextTitle = Util::GetLocalize(title), .TextContent = std::move(text), .TextOk = Util::GetLocalize("btn_ok")});
}

// Whoever is not content comes through another door than who needs help.
void ShowSupport(const std::string& question) {
  const bool isCriticism = question.find(SdkManager::CRITICISM) != question.npos;
  const std::string tags = fmt::to_string(fmt::join(Korvo::KVOAIHelpMgr::Tags(), ", "));
  ShowText("setting_support", Util::GetLocalize(isCriticism ? "support_card_criticism" : "support_card_content") +
                                  "\n\n" + Util::GetLocalize("support_card_tags", WithoutMarkup(tags)));
}

// The store's list: whatever the strategy tells it of.
std::vector<AchievementData> Achievements() {
  using enum Korvo::EEventPlatform;
  const std::vector<Korvo::StandIn::Achievement> known = Korvo::StandIn::Achievements();
  std::vector<AchievementData> all;
  for (const Korvo::KVOAdjustModel& rule : Korvo::KVOPStrategy::Instance().GetEventList()) {
    if (rule.PLATFORM != EnumName(unlock) && rule.PLATFORM != EnumName(increment)) continue;
    const int goal = Korvo::KVOPGSMgr::GetGoal(rule.ID);
    AchievementData data{.name = Util::GetLocalize(rule.TOKEN),
                         .content = goal ? Util::GetLocalize("achievement_kills", Extend::ToShort(goal))
                                         : Util::GetLocalize("achievement_chapter"),
                         .goal = goal};
    for (const Korvo::StandIn::Achievement& one : known)
      if (one.id == rule.TOKEN) {
        data.steps = one.steps;
        data.isReached = one.isReached;
      }
    all.push_back(std::move(data));
  }
  return all;
}

void ShowPage(int code, const std::string& msg) {
  switch (code) {
    case Korvo::CODE_TERMS: return ShowText("setting_terms", Util::GetLocalize("terms_content"));
    case Korvo::CODE_PRIVACY:
      return ShowText("setting_privacy",
                      Util::GetLocalize(RankingModule::IsAsleep() ? "privacy_content" : "privacy_ranking"));
    case Korvo::CODE_SUPPORT: return ShowSupport(msg);
    case Korvo::CODE_ACHIEVEMENTS: return UIManager::OpenPop<UIAchievementsPop>(Achievements());
  }
}

// What the phone says by itself comes one after the other, in the menu and once the player has closed what lies above
// it: it would hide the way out of that. The menu itself opens some windows a moment after it is there.
Task<> Say(PhoneNoticeData notice) {
  constexpr float MOMENT = 1;
  static int next = 0, shown = 0;
  const auto isMyTurn = [number = next] {
    return number == shown && UIManager::IsOpen<UIMainWindow>() && !Scene::Find("UILoading") &&
           !UIManager::IsOpen<UIPhoneNotice>() && !UIManager::HasPops() && !UIManager::HasNextPop();
  };
  ++next;
  do {
    co_await Until(isMyTurn);
    co_await UnscaledSeconds(MOMENT);
  } while (!isMyTurn());
  ++shown;
  ShowCard<UIPhoneNotice>(notice);
}

// Made once and then the same for ever. The same seed makes the same one.
std::string UserId() {
  constexpr const char* KEY = "Desktop.UserId";
  std::string id = GameStore().GetString(KEY, "");
  if (!id.empty()) return id;
  Random random(Random::Looks().State());
  for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", random.Next());
  GameStore().SetString(KEY, id);
  return id;
}
}  // namespace

void ConnectDesktop() {
  Korvo::StandIn& phone = Korvo::StandIn::Instance();
  const auto showAd = [](bool hasReward) {
    return [hasReward](const std::string&, std::function<void(bool)> answer) {
      ShowCard<UIAdCard>(std::move(answer), hasReward);
    };
  };
  phone.showVideo = showAd(true);
  phone.showInterstitial = showAd(false);
  phone.sell = [](int product, std::function<void(Korvo::EPaid)> answer) {
    const std::function<void(bool)> hear = [answer = std::move(answer)](bool isPaid) {
      answer(isPaid ? Korvo::EPaid::Yes : Korvo::EPaid::Cancelled);
    };
    ShowCard<UIStoreCard>(hear, product);
  };
  phone.openPage = ShowPage;
  phone.toast = Korvo::KVHinit::ShowUI;
  phone.package = SdkManager::BundleId;
  phone.userId = UserId();
  phone.language = Device::Language();
  if (phone.language.empty()) phone.language = "en-US";
  phone.clock = TimeHelper::Now;
  phone.notify = [](const Korvo::StandIn::Notice& notice) {
    Start(Life::Forever(), Say({"icon/castle", WithoutMarkup(notice.title), WithoutMarkup(notice.content),
                                [notice] { Korvo::StandIn::Instance().Open(notice); }}));
  };
  phone.stepsOf = [](const std::string& id) {
    for (const Korvo::KVOAdjustModel& rule : Korvo::KVOPStrategy::Instance().GetEventList())
      if (rule.TOKEN == id) return Korvo::KVOPGSMgr::GetGoal(rule.ID);
    return 0;
  };
  phone.hasReached = [](const std::string& id) {
    Start(Life::Forever(), Say({"icon/trophy", Util::GetLocalize("achievement_reached"), Util::GetLocalize(id),
                                [] { ShowPage(Korvo::CODE_ACHIEVEMENTS, {}); }}));
  };

  static bool isAway;
  isAway = false;
  const auto leave = [] {
    isAway = true;
    Korvo::Channel::Raise(Korvo::CODE_PAUSE);
  };
  GlobalEvent::AddEvent<EGameEvent::AppPause>(Life::Forever(), leave);
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(Life::Forever(), leave);
  GlobalEvent::AddEvent<EGameEvent::AppFocus>(Life::Forever(), [] {
    if (std::exchange(isAway, false)) Korvo::Channel::Raise(Korvo::CODE_RESUME);
  });
}
