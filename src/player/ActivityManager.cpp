#include "player/ActivityManager.h"

#include "config/Activities.h"
#include "config/Shop.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "player/ActivityModule.h"
#include "player/LevelModule.h"
#include "player/PurchaseModule.h"

class UILimitGiftPop;

void ActivityManager::Init() {
  AddListener<EGameEvent::BattleSettle>([](EBattleType type, int level, bool isWin) {
    if (type == EBattleType::Main) OfferLimitedGift(level, isWin);
  });
}

// "1|1;1" with "9|3;5": level 9 is won, or both 3 and 5 are. There is no other condition than 1.
bool ActivityManager::ActivityIsOpen(int activity) {
  const ActivityCfg* row = ActivityConfig::Get(activity);
  if (!row || !ActivityModule::Instance().IfActivityOpen(activity)) return false;
  const auto types = SplitText(row->OpenType, '|'), values = SplitText(row->OpenValue, '|');
  if (types.size() != values.size()) return false;
  for (std::size_t i = 0; i < types.size(); ++i) {
    const std::vector<int> kinds = ReadNumbers(types[i]), levels = ReadNumbers(values[i]);
    if (!kinds.empty() && kinds.size() == levels.size() &&
        std::all_of(kinds.begin(), kinds.end(), [](int kind) { return kind == 1; }) &&
        std::all_of(levels.begin(), levels.end(), [](int level) { return LevelModule::Instance().IsWon(level); }))
      return true;
  }
  return false;
}

std::vector<int> ActivityManager::GetOpenActivity() {
  std::vector<int> open;
  for (const ActivityCfg& row : ActivityConfig::GetList())
    if (ActivityIsOpen(row.ID)) open.push_back(row.ID);
  return open;
}

std::vector<int> ActivityManager::GetActivityGift(int activity, bool ignoreOpen, int page) {
  std::vector<int> gifts;
  if (!ignoreOpen && !ActivityIsOpen(activity)) return gifts;
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
    if (row.Type == activity && (page < 1 || row.Page == page)) gifts.push_back(row.ID);
  return gifts;
}

// At most one after a battle, the one with the highest id.
void ActivityManager::OfferLimitedGift(int level, bool isWin) {
  ActivityModule& module = ActivityModule::Instance();
  std::vector<int> gifts = GetActivityGift(ActivityModule::LIMIT_GIFT);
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

// Shown from the last day of the goods on that it goes with, and if they were never bought. Nobody is offered Tickets
// who never sees an ad.
bool ActivityManager::CheckDownGift(float posY) {
  CloseDownGift();
  const ActivityCfg* row = ActivityConfig::Get(ActivityModule::DOWN_GIFT);
  const std::vector<int> gifts = GetActivityGift(ActivityModule::DOWN_GIFT);
  if (!row || gifts.empty()) return false;
  const PurchaseModule& bought = PurchaseModule::Instance();
  const GoodsCfg* goods = GoodsConfig::Get(ActivityGiftConfig::Get(gifts.front())->GoodsID);
  if (!goods || (goods->ShopType == EShopType::Ticket && bought.InNoADForever())) return false;
  const std::int64_t end = bought.GetGoodsData(goods->ID).EndTime;
  if (static_cast<double>(end) - TimeHelper::GetTimeStamp() >= 86400) return false;
  UIManager::OpenWindowWithOrder(row->Window, EWindowLayer::Popup, UIManager::TOP, WindowArgs::Of(posY));
  return true;
}

void ActivityManager::CloseDownGift() {
  if (const ActivityCfg* row = ActivityConfig::Get(ActivityModule::DOWN_GIFT)) UIManager::CloseWindow(row->Window);
}

EXPORT_MODULE(ActivityManager)
