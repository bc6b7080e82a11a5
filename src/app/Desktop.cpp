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
#include "services/actions/KVOPGSMgr.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/StandIn.h"
#include "services/panel/KVHinit.h"

class UIAdCard;
class UIStoreCard;

namespace {
// In front of everything, the tutorial included.
template <class Card, class... A>
void ShowCard(A&&... args) {
  constexpr int ABOVE_ALL = 3000;
  UIManager::OpenWindowWithOrder(detail::NameOf<Card>(), EWindowLayer::Guide, ABOVE_ALL,
                                 WindowArgs::Of(std::forward<A>(args)...));
}

void ShowPage(int code) {
  const auto show = [](std::string_view title, const std::string& content) {
    UIManager::OpenPop<UIMessageBox>(MessageBoxData{
        .TextTitle = Util::GetLocalize(title), .TextContent = content, .TextOk = Util::GetLocalize("btn_ok")});
  };
  switch (code) {
    case Korvo::CODE_TERMS: return show("setting_terms", Util::GetLocalize("terms_content"));
    case Korvo::CODE_PRIVACY: return show("setting_privacy", Util::GetLocalize("privacy_content"));
    case Korvo::CODE_SUPPORT: return show("setting_support", Util::GetLocalize("support_card_content"));
    case Korvo::CODE_ACHIEVEMENTS:
      return show("setting_achievements",
                  Util::GetLocalize("achievement_kills", Korvo::KVOPGSMgr::GetAchievementTotal("mainKills")));
  }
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
  phone.showVideo = [](const std::string&, std::function<void(bool)> answer) { ShowCard<UIAdCard>(std::move(answer)); };
  phone.showInterstitial = phone.showVideo;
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
    ShowCard<UIMessageBox>(MessageBoxData{
        .TextTitle = WithoutMarkup(notice.title),
        .TextContent = WithoutMarkup(notice.content),
        .TextOk = Util::GetLocalize("btn_ok"),
        .CallbackOk = [id = notice.id] { Korvo::Channel::Raise(Korvo::CODE_PUSH_TAPPED, std::to_string(id)); }});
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
