#include "framework/ADManager.h"

#include "config/Shop.h"
#include "engine/Log.h"
#include "framework/GameEvents.h"
#include "framework/SdkManager.h"
#include "framework/Util.h"
#include "player/ShopModule.h"
#include "player/TimesModule.h"

void ADManager::ShowRewardAd(int id, Answer success, Answer failed) {
  auto refuse = [&] {
    if (failed) failed();
  };
  const RewardedVideoCfg* row = RewardedVideoConfig::Get(id);
  if (!row || row->isOpen == 0) {
    Log::Error("ad id:{0} is not open", id);
    return refuse();
  }
  if (row->limit > 0 && TimesModule::GetTimes(row->limit) <= 0) {
    Util::FloatTips("Common_Tip_UseUp");
    return refuse();
  }
  if (ShopModule::Instance().InNoAD()) return OnShowAdSuccess(*row, false, success);
  SdkManager::Instance().ShowVideo(row->node, [row, success = std::move(success), failed = std::move(failed)](bool ok) {
    if (ok) return OnShowAdSuccess(*row, true, success);
    Util::FloatTips("common_ad_failed");
    if (failed) failed();
  });
}

void ADManager::OnShowAdSuccess(const RewardedVideoCfg& row, bool addCount, const Answer& success) {
  if (row.limit > 0) TimesModule::UseTimes(row.limit);
  if (addCount) Instance()._accAdCount.Add(1);
  if (success) success();
  GlobalEvent::DispatchEvent<EGameEvent::AdWatched>();
}
