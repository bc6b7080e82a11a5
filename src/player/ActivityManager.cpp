#include "player/ActivityManager.h"

#include "config/Activities.h"
#include "config/Shop.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "player/ActivityModule.h"
#include "player/PurchaseModule.h"
#include "player/ShopModule.h"

class UILimitGiftPop;

void ActivityManager::Init() {
  AddListener<EGameEvent::BattleSettle>([](EBattleType type, int level, bool isWin) {
    if (type == EBattleType::Main) OfferLimitedGift(level, isWin);
  });
}

// At most one after a battle, the one with the highest id.
void ActivityManager::OfferLimitedGift(int level, bool isWin) {
  ActivityModule& module = ActivityModule::Instance();
  std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::LIMIT_GIFT);
  std::sort(gifts.rbegin(), gifts.rend());
  for (int gift : gifts) {
    const ActivityGiftCfg& row = *ActivityGiftConfig::Get(gift);
    const auto trigger = isWin ? EActivityGiftTriggerType::LevelPass : EActivityGiftTriggerType::LevelFailed;
    if (row.TriggerType != trigger || !std::count(row.TriggerValue.begin(), row.TriggerValue.end(), level) ||
        module.GetGiftStatus(gift, true) != ERewardStatus::CanGet || module.GetActivityGiftData(gift).BuyCount > 0)
      continue;
    module.OfferUntilMidnight(gift);
    return UIManager::PushPop<UILimitGiftPop>(5, true, gift);
  }
}

// Shown from the last day of the goods on that it goes with, and if they were never bought.
bool ActivityManager::CheckDownGift(float posY) {
  CloseDownGift();
  const ActivityCfg* row = ActivityConfig::Get(ActivityModule::DOWN_GIFT);
  const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::DOWN_GIFT);
  if (!row || gifts.empty()) return false;
  const GoodsCfg* goods = GoodsConfig::Get(ActivityGiftConfig::Get(gifts.front())->GoodsID);
  if (!goods || !ShopModule::IsOffered(*goods)) return false;
  if (PurchaseModule::Instance().SecondsLeft(goods->ID) >= TimeHelper::DAY) return false;
  UIManager::OpenWindowWithOrder(row->Window, EWindowLayer::Popup, UIManager::TOP, WindowArgs::Of(posY));
  return true;
}

void ActivityManager::CloseDownGift() {
  if (const ActivityCfg* row = ActivityConfig::Get(ActivityModule::DOWN_GIFT)) UIManager::CloseWindow(row->Window);
}

EXPORT_MODULE(ActivityManager)
