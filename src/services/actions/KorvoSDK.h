#pragma once
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/Singleton.h"
#include "services/actions/KVOPSItem.h"
#include "services/actions/Links.h"
#include "services/device/Accounts.h"
#include "services/device/Archive.h"
#include "services/device/Device.h"
#include "services/profile/Identity.h"

namespace Korvo {
// The services around the game: ads, analytics, the store, help, the device. What each base answers stands in its own
// header. What is asked for leaves as a numbered command to the native side (native/Codes.h), which answers by a text
// or calls back later.
class KorvoSDK final : public MonoSingleton<KorvoSDK>,
                       public DeviceQueries,
                       public Archive,
                       public Accounts,
                       public Identity,
                       public Links {
 public:
  using onBoolCallback = std::function<void(bool)>;

  // From here on KVUCallback hears the native side. Call it once, after its first listeners are there.
  static void Init(const std::string& cloudKeys);

  // ---- the channel: see native/Channel.h
  static std::string Invoke(int code, const std::string& msg = {}, const std::string& msg2 = {});
  static void PlatformCallBack(const std::string& msg);
  static Signal<int, const std::string&>& CallBack();

  // ---- ads, each for a place of the game, if the strategy has one for it. Each is answered once: whether it was seen
  // to its end.
  static void AdVideoShow(const std::string& node, onBoolCallback answer);
  static bool AdNgsShow(const std::string& node, onBoolCallback answer);
  static void AdBannerShow(const std::string& node, bool isBottom);
  static void AdBannerHide();
  static void AdStartLoadADS();

  // ---- what the strategy offers and asks
  static std::vector<KVOPSItem> OPSPopMainList(const std::string& params = {});  // one after the other, in the menu
  static std::optional<KVOPSItem> OPSGetItem(const std::string& node);
  static std::string OPStrategyVersion();
  static int GetLVMode(int level);
  static void OPSSetUserProperty(const std::string& name, int value);
  static void SetTagByActionBuy(const std::string& item);
  static void SetTagByActionShowOver(const std::string& item);

  // ---- the clock: see time/KVUTime.h
  static std::int64_t UTGetUtcTime();  // 0 while it is unknown
  static std::int64_t UTGetLocalTime();
  static void UTSetTimeState(bool isDebug);

  // ---- help
  static void AIHelpOpenRPA(const std::string& entry);
  static void AIHelpLanguage(const std::string& language);

  // ---- the store
  static bool BuyProduct(int product);  // false if there is no store
  static void RestorePurchases();       // answers again what was paid and not finished
  static void FinishPurchase(const std::string& receipt);

  void OnCreated() override;
  void OnFrame() override;

 private:
  static void ActivateStrategy();
  bool _isFirstMainList = true;
};
}  // namespace Korvo
