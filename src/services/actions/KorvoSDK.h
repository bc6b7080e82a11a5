#pragma once
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/Singleton.h"
#include "services/actions/AdUnits.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/actions/KVOPSItem.h"
#include "services/actions/KVOPushMgr.h"
#include "services/actions/Links.h"
#include "services/actions/Startup.h"
#include "services/actions/Support.h"
#include "services/device/Accounts.h"
#include "services/device/Archive.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/profile/Identity.h"
#include "services/strategy/KVOPSUserPortrait.h"

namespace Korvo {
// The services around the game: ads, analytics, the store, help, the device. What each base answers stands in its own
// header. What is asked for leaves as a numbered command to the native side (native/Codes.h), which answers by a text
// or calls back later.
class KorvoSDK final : public MonoSingleton<KorvoSDK>,
                       public DeviceQueries,
                       public Archive,
                       public Accounts,
                       public Identity,
                       public AdUnits,
                       public Links,
                       public Support {
 public:
  using onBoolCallback = std::function<void(bool)>;

  // From here on KVUCallback hears the native side. Call it once, after its first listeners are there. Values with
  // these names, parted by commas, belong into the player's account.
  static void Init(std::string cloudKeys);
  // Once, when he was asked all that is asked at the start, or after 20 seconds.
  static void AddPermissionListener(onCallback heard) { Startup::AddPermissionListener(std::move(heard)); }

  // ---- the channel: see native/Channel.h
  static std::string Invoke(int code, const std::string& msg = {}, const std::string& msg2 = {});
  static void PlatformCallBack(const std::string& msg);
  static Signal<int, const std::string&>& CallBack();

  // ---- ads, each for a place of the game, if the strategy has one for it. Each is answered once: whether it was seen
  // to its end.
  static void AdVideoShow(const std::string& node, onBoolCallback answer);
  static void AdVideoShow(const std::string& node, KVOPSItem::onAdCallback answer);  // and why not
  static bool AdNgsShow(const std::string& node, onBoolCallback answer);
  static void AdBannerShow(const std::string& node, bool isBottom);
  static void AdBannerHide();
  static void AdNativeShow(const std::string& node, int width, int height, int x, int y);
  static void AdNativeHide();
  static bool AdIsVideo(const std::string& node) { return Channel::Ask(CODE_HAS_VIDEO, node); }
  static bool AdIsBanner();
  static int AdGetBannerHeight();
  static void AdExitShow() { Invoke(CODE_EXIT_AD); }
  static void AdOpenDebugger() { Invoke(CODE_AD_DEBUGGER); }
  static void AdOpenAudioActive();   // the game may be heard again, as after each ad
  static void AdCloseAudioActive();  // an ad will be
  static void AdStartLoadADS();
  static void IapLoadReview();  // some stores want to prepare before they ask how he likes the game

  // ---- what the strategy offers and asks
  static constexpr const char* MAIN_LIST = "main";
  static std::vector<KVOPSItem> OPSPopMainList(const std::string& params = {});  // one after the other, in the menu
  static std::optional<KVOPSItem> OPSGetItem(const std::string& node);
  static std::optional<KVOPSItem> OPSGetItem_Test(const std::string& node, const std::string& id);  // just this one
  static std::string OPStrategyVersion();
  // What a condition may ask, such as "u_lv_max".
  static int GetParameterPortraitByInt(const std::string& key) {
    return KVOPSUserPortrait::Instance().GetUserPortraitByInt(key);
  }
  static float GetParameterPortraitByFloat(const std::string& key) {
    return KVOPSUserPortrait::Instance().GetUserPortraitByFloat(key);
  }
  static std::string GetParameterPortraitByString(const std::string& key) {
    return KVOPSUserPortrait::Instance().GetUserPortraitByStr(key).value_or("");
  }
  // And change, such as "{u_pass_state=1},{u_tag_list+=vip}".
  static void SetUserPortrait(const std::string& action) {
    KVOPSUserPortrait::Instance().SetUserPortraitByFormat(action);
  }
  static int GetLVMode(int level);
  static void OPSSetUserProperty(const std::string& name, int value);
  static void SetTagByActionBuy(const std::string& item);
  static void SetTagByActionShowOver(const std::string& item);

  // For the analytics service of the device's maker.
  static void GAFrebaseEvent(const std::string& event);

  // ---- the clock: see time/KVUTime.h
  static std::int64_t UTGetUtcTime();  // 0 while it is unknown
  static std::int64_t UTGetLocalTime();
  static void UTSetTimeState(bool isDebug);

  // ---- in front of all windows. Whoever starts the game says where that is, and what opens rooms above this one.
  inline static std::function<Object*()> front;
  inline static std::function<void()> openPanel;
  inline static std::function<void(const std::string& text)> showHint;
  // The device calls this when a tester wants to look behind the scenes.
  static void KestroOpenGM() {
    if (openPanel) openPanel();
  }
  // Some words that rise and fade.
  static void KestroHint(const std::string& text) {
    if (showHint) showHint(text);
  }
  // Keeps fingers off until the device is done, with an hourglass or without. A minute is enough for any.
  static void KestroLoading(bool isShown, bool isPlain = false);
  static bool KestroIsLoading();
  static Task<> CloseAdLoading();  // in a second
  // The same for ads, which the game covers itself.
  static void KestroVideoLoading(bool isShown);
  static void KestroNgsLoading(bool isShown) { KestroVideoLoading(isShown); }
  static bool KestroIsAdLoading();

  // ---- achievements and notifications: see KVOPGSMgr.h and KVOPushMgr.h
  static bool PGSIsSignIn() { return KVOPGSMgr::IsSignIn(); }
  static void PGSSignIn(onBoolCallback answer) { KVOPGSMgr::SignIn(std::move(answer)); }
  static void PGSShowAchievements(onBoolCallback answer) { KVOPGSMgr::ShowAchievements(std::move(answer)); }
  static void PGSUnlock(const std::string& id, onBoolCallback answer) { KVOPGSMgr::Unlock(id, std::move(answer)); }
  static void PGSIncrement(const std::string& id, int steps, onBoolCallback answer) {
    KVOPGSMgr::Increment(id, steps, std::move(answer));
  }
  static void PGSOmissionAchievement() { KVOPGSMgr::OmissionAchievement(); }
  static void PGSSetAchievement(const std::string& count, int more) { KVOPGSMgr::SetAchievementTotal(count, more); }
  static void PushCheckNotific(onBoolCallback answer) { KVOPushMgr::Instance().CheckPermission(std::move(answer)); }
  static void PushRequestPermission(std::function<void(const std::string&)> answer) {
    KVOPushMgr::Instance().RequestPermission(std::move(answer));
  }
  static void PushSend(const std::string& node, std::int64_t start = 0, std::int64_t interval = 0) {
    KVOPushMgr::Instance().send(node, start, interval);
  }
  static void PushCancel(const std::string& node) { KVOPushMgr::Instance().cancelNodeByGroup(node); }
  static void PushRemoveAll() { KVOPushMgr::Instance().cancelAll(); }
  static std::string PushClickNode() { return KVOPushMgr::Instance().PushClickNode(); }
  static void PushClickEvent(std::function<void(const std::string&)> heard) {
    KVOPushMgr::Instance().clicked = std::move(heard);
  }
  static void PushGotoNotification() { Invoke(CODE_PUSH_SETTINGS); }
  static bool PushIsBatieryOp() { return Channel::Ask(CODE_BATTERY); }
  static void PushGotoBatieryOp() { Invoke(CODE_BATTERY_SETTINGS); }

  // ---- the store
  static bool BuyProduct(int product);  // false if there is no store
  static void RestorePurchases();       // answers again what was paid and not finished
  static void FinishPurchase(const std::string& receipt);

  void OnCreated() override;
  void OnFrame() override;

 private:
  static void ActivateStrategy();
  bool _isFirstMainList = true, _isActive = false;
};
}  // namespace Korvo
