#include "player/ADManager.h"

#include "config/ConstValue.h"
#include "config/Shop.h"
#include "engine/Log.h"
#include "framework/DelayTimer.h"
#include "framework/GameEvents.h"
#include "framework/SdkManager.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/PurchaseModule.h"
#include "player/TimesModule.h"
#include "services/actions/FullScreenAds.h"
#include "services/actions/KVUIAdLoading.h"
#include "services/actions/KorvoSDK.h"

using Korvo::KorvoSDK;

class AdLoadingPop;
class UIUseNoAdCardPop;

namespace {
constexpr int CARD = 7;

Korvo::KVUIAdLoading* Loading() {  // while it covers the game
  const WindowBase* window = UIManager::GetOpenedWindow("AdLoadingPop");
  return window ? window->object->GetBelow<Korvo::KVUIAdLoading>() : nullptr;
}
}  // namespace

ADManager::ADManager() {
  SdkManager::Instance();  // the services have begun
  GlobalEvent::AddEvent<EGameEvent::WindowClose>(_life, [](std::string_view name) {
    if (name == "UIUseNoAdCardPop") GiveUp();  // also if it was never seen
  });
  Korvo::FullScreenAds::Instance().cover = [](bool isWaiting) {
    if (isWaiting) return ShowAdLoading();
    if (Korvo::KVUIAdLoading* loading = Loading()) return loading->ShowUI();
    UIManager::CloseWindow<AdLoadingPop>();
  };
}

void ADManager::ShowRewardAd(int id, Answer success, Answer failed) {
  const RewardedVideoCfg* row = RewardedVideoConfig::Get(id);
  const bool isOpen = row && row->isOpen != 0,
             isLeft = isOpen && (row->limit <= 0 || TimesModule::GetTimes(row->limit) > 0);
  if (!isOpen) Log::Error("ad id:{0} is not {1}", id, row ? "open" : "exist");
  if (isOpen && !isLeft) {
    Log::Info("ad id:{0} is times limit", id);
    Util::FloatTips("Common_Tip_UseUp");
  }
  if (!isLeft) {
    if (failed) failed();
    return;
  }
  const Request ad{row, std::move(success), std::move(failed)};
  if (PurchaseModule::Instance().InNoAD() || !CheckNoAdCard()) return Show(ad);
  GiveUp();
  UIManager::OpenPop<UIUseNoAdCardPop>();
  Instance()._request = ad;
}

Reply<bool> ADManager::GiveForAd(int id, std::function<bool()> give) {
  const Reply<bool> given;
  ShowRewardAd(
      id, [given, give = std::move(give)] { given.Set(give()); }, [given] { given.Set(false); });
  return given;
}

void ADManager::Show(const Request& ad) {
  if (PurchaseModule::Instance().InNoAD()) {
    Log::Info("======use month card no ad limit");
    return OnShowAdSuccess(ad, false);
  }
  Log::Info("开始看广告");
  KorvoSDK::AdVideoShow(ad.row->node, [ad](bool isWatched) { OnShowAdComplete(ad, isWatched); });
}

// ---- the choice

void ADManager::SetBattleTickets(BattleTickets tickets) { Instance()._battle = std::move(tickets); }
int ADManager::BattleCards() { return Instance()._battle.count ? Instance()._battle.count() : 0; }
int ADManager::BagCards() { return static_cast<int>(BagModule::Instance().GetPropNum(CARD)); }

ADManager::Request ADManager::TakeRequest() { return std::exchange(Instance()._request, {}); }

void ADManager::DoShowAd() {
  if (const Request ad = TakeRequest(); ad.row) Show(ad);
}

void ADManager::UseNoAdCard() {
  if (!CheckNoAdCard()) {
    Log::Error("use no ad card error!!!");
    return GiveUp();
  }
  const Request ad = TakeRequest();
  if (!ad.row) return;
  if (BattleCards() && Instance()._battle.use()) {
    Log::Info("use battle no ad card");
  } else {
    Log::Info("use normal no ad card");
    BagModule::Instance().UseProp(CARD, 1);
  }
  OnShowAdSuccess(ad, false);
}

void ADManager::GiveUp() {
  if (const Request ad = TakeRequest(); ad.failed) ad.failed();
}

// ---- the end

void ADManager::OnShowAdComplete(const Request& ad, bool isWatched) {
  Log::Info("show ads result:{0}", isWatched ? "Success" : "Failed");
  UIManager::CloseWindow<AdLoadingPop>();
  if (isWatched) return OnShowAdSuccess(ad, true);
  Util::FloatTips("common_ad_failed");
  if (ad.failed) ad.failed();
}

void ADManager::OnShowAdSuccess(const Request& ad, bool addCount) {
  if (ad.row->limit > 0) TimesModule::UseTimes(ad.row->limit);
  if (addCount) Instance()._accAdCount.Add(1);
  if (ad.success) ad.success();
  GlobalEvent::DispatchEvent<EGameEvent::AdWatched>(ad.row->id);
}

Reply<bool> ADManager::ShowInterstitialAd(const std::string& node) {
  constexpr float PATIENCE = 15;
  const PurchaseModule& bought = PurchaseModule::Instance();
  const Reply<bool> over;
  if (bought.InNoAD() || bought.InNoInterstitialADForever())
    over.Set(false);
  else
    KorvoSDK::AdNgsShow(node, [over](bool isSeen) { over.Set(isSeen); });
  if (!over.IsSet()) DelayTimer::Add(Instance()._life, PATIENCE, true, [over] { over.Set(false); });
  return over;
}

void ADManager::ShowAdLoading() {
  if (Korvo::KVUIAdLoading* loading = Loading()) return loading->ShowUI(true, true);
  UIManager::OpenWindow<AdLoadingPop>(EWindowLayer::Float);
}
