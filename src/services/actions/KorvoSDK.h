#pragma once
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/Singleton.h"
#include "services/actions/FullScreenAd.h"
#include "services/device/Accounts.h"
#include "services/device/Archive.h"
#include "services/device/Device.h"
#include "services/profile/Identity.h"

namespace Korvo {
// Something to ask or to offer the player when the main menu opens.
struct KVOPSItem {
  OrderedMap<std::string, std::string> infos;
  std::function<void()> action;

  const OrderedMap<std::string, std::string>& GetInfos() const { return infos; }
  void ActionClick() const {
    if (action) action();
  }
};

// The services around the game: ads, analytics, the store, help, the device. What each base answers stands in its own
// header. What is asked for leaves as a numbered command to the native side (native/Codes.h), which answers by a text
// or calls back later.
class KorvoSDK final : public MonoSingleton<KorvoSDK>,
                       public DeviceQueries,
                       public Archive,
                       public Accounts,
                       public Identity {
 public:
  using onBoolCallback = std::function<void(bool)>;

  KorvoSDK();
  // From here on KVUCallback hears the native side. Call it once, after its first listeners are there.
  static void Init(const std::string& cloudKeys);

  // ---- the channel: see native/Channel.h
  static std::string Invoke(int code, const std::string& msg = {}, const std::string& msg2 = {});
  static void PlatformCallBack(const std::string& msg);
  static Signal<int, const std::string&>& CallBack();

  // ---- ads, each for a place of the game. Those that cover the screen answer once whether they were seen to the end.
  static void AdVideoShow(const std::string& node, onBoolCallback answer);
  static void AdNgsShow(const std::string& node, onBoolCallback answer);
  static void AdBannerShow(const std::string& node, bool isBottom);
  static void AdStartLoadADS();  // again and again: the native side begins once

  // ---- the clock: see time/KVUTime.h
  static std::int64_t UTGetUtcTime();  // 0 while it is unknown
  static std::int64_t UTGetLocalTime();
  static void UTSetTimeState(bool isDebug);

  // ---- pages and prompts
  static void OPOpenTerms();
  static void OPOpenPrivacy();
  static void OPRateInGame();
  static std::vector<KVOPSItem> OPSPopMainList();  // one after the other, as the main menu opens
  static void AIHelpOpenRPA(const std::string& entry);
  static void AIHelpLanguage(const std::string& language);

  // ---- achievements
  static bool PGSIsSignIn();
  static void PGSSignIn(onBoolCallback answer);
  static void PGSShowAchievements();
  static void PGSSetAchievement(const std::string& type, int increment);  // adds to what was counted so far
  static int PGSGetAchievement(const std::string& type);

  // ---- the store
  static bool BuyProduct(int product);  // false if there is no store
  static void RestorePurchases();       // answers again what was paid and not finished
  static void FinishPurchase(const std::string& receipt);

  void OnCreated() override;
  void OnFrame() override;

  std::vector<KVOPSItem> mainList;  // what OPSPopMainList offers

 private:
  FullScreenAd _video, _interstitial;
};
}  // namespace Korvo
