#include "player/BagModule.h"

#include <limits>

#include "config/Props.h"
#include "framework/EventByName.h"
#include "framework/UIManager.h"

BagModule::Costs BagModule::ToCosts(std::span<const int> ids, std::span<const int> counts) {
  Costs costs;
  for (std::size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) costs[ids[i]] += counts[i];
  return costs;
}

void BagModule::Init() { Log::Info("BagModule.Init"); }

double BagModule::GetPropNum(int id) const {
  return id == COIN ? _coin.Get() : id == DIAMOND ? _diamond.Get() : _dicProp.GetValue(id);
}

bool BagModule::IsEnough(const Costs& costs) const {
  return std::all_of(costs.begin(), costs.end(),
                     [this](const auto& cost) { return IsEnough(cost.first, cost.second); });
}

bool BagModule::GetPropIsEnough(const Costs& costs) const {
  for (const auto& [id, count] : costs)
    if (!IsEnough(id, count)) Log::Error("材料id为：{0}不足", id);
  return IsEnough(costs);
}

// ---- changes

void BagModule::AddProp(int id, int count) {
  SetProp(id, count, true);
  GlobalEvent::DispatchEvent<EGameEvent::PropChange>(std::span(&id, 1));
}

void BagModule::UseProp(int id, int count) {
  SetProp(id, count, false);
  GlobalEvent::DispatchEvent<EGameEvent::PropChange>(std::span(&id, 1));
}

bool BagModule::UseProp(const Costs& costs) {
  if (!IsEnough(costs)) return false;
  std::vector<int> changed;
  for (const auto& [id, count] : costs) {
    SetProp(id, count, false);
    changed.push_back(id);
  }
  GlobalEvent::DispatchEvent<EGameEvent::PropChange>(changed);
  return true;
}

void BagModule::SetProp(int id, int count, bool isAdd) {
  const PropCfg* row = PropConfig::Get(id);
  if (!row) return Log::Error("没有id为：{0}的道具", id);
  if (count < 0) return Log::Error("添加道具的数量是负的");
  const ERewardType type = row->RewardType;
  if (type == ERewardType::Hero) return Log::Error("hero {0} is nothing to hold; he comes as a reward", row->ItemID);
  if (type == ERewardType::Coin || type == ERewardType::Diamond) {
    SerializeDouble& wallet = type == ERewardType::Coin ? _coin : _diamond;
    wallet.Set(isAdd ? wallet.Get() + count : std::max(0., wallet.Get() - count));
  } else {
    const std::int64_t held = _dicProp.GetValue(id), most = std::numeric_limits<int>::max();
    _dicProp.SetValue(id, static_cast<int>(std::clamp<std::int64_t>(isAdd ? held + count : held - count, 0, most)));
    if (isAdd || (type != ERewardType::HeroChip && type != ERewardType::Tower)) return;
    _useChipNum.Add(count);
    GlobalEvent::DispatchEvent<EGameEvent::PassportUseChip>();
  }
}

BagModule::Payable BagModule::GetPayable(std::span<const Costs> prices, int ignored) const {
  Payable result;
  Costs sum;
  for (const Costs& price : prices) {
    for (const auto& [id, count] : price)
      if (id != ignored) sum[id] += count;
    if (!IsEnough(sum)) break;
    ++result.count;
    result.costs = sum;
  }
  return result;
}

// ---- when something is missing

const ExchangeCfg* BagModule::GetExchangeCfgByTarget(int id) {
  for (const ExchangeCfg& row : ExchangeConfig::GetList())
    if (row.ToType == id) return &row;
  return nullptr;
}

std::vector<int> BagModule::GetWayByPropID(int id) {
  std::vector<int> ways;
  for (const GetWayCfg& row : GetWayConfig::GetList())
    if (std::count(row.PropID.begin(), row.PropID.end(), id)) ways.push_back(row.ID);
  return ways;
}

void BagModule::GotoWay(int getWayID) {
  const GetWayCfg* row = GetWayConfig::Get(getWayID);
  if (!row) return;
  for (int layer : row->CloseLayer) {
    if (layer == -1)
      UIManager::CloseAll();
    else if (layer >= 0)
      UIManager::CloseAllByLayer(static_cast<EWindowLayer>(layer));
  }
  if (const EventByName* event = EventByName::Find(row->EventType, row->Args.size()))
    event->dispatch(row->Args);
  else if (!row->EventType.empty())
    Log::Error("way {0} leads nowhere: {1}", getWayID, std::string(row->EventType));
  else if (!row->Window.empty())
    UIManager::OpenWindowWithOrder(row->Window, EWindowLayer::Popup, UIManager::TOP, WindowArgs::Of(row->Args));
}

EXPORT_MODULE(BagModule)
