#include "player/PurchaseModule.h"

#include "config/Shop.h"
#include "framework/TimeHelper.h"

static constexpr int DAY = TimeHelper::DAY;
static constexpr int FOR_GOOD = 1000 * DAY;  // a pass without an end

// A time without ads ends at midnight.
void PurchaseModule::Init() {
  AddListener<EGameEvent::DayChange>([] { GlobalEvent::DispatchEvent<EGameEvent::NoAdChange>(); });
}

ShopGoodsData& PurchaseModule::Record(int id) {
  ShopGoodsData& record = _dicGoodsData.Edit()[id];
  record.ID = id;
  return record;
}

void PurchaseModule::ExtendCard(const GoodsCfg& row) {
  std::int64_t& end = Record(row.ID).EndTime;
  if (row.Day < 0) {
    end = TimeHelper::NextMidnight() + FOR_GOOD;
    _noADEndTimeStamp.Set(-1);
  } else {
    end = (end < TimeHelper::Now() ? TimeHelper::NextMidnight() : end) + std::int64_t{row.Day} * DAY;
  }
  for (std::size_t i = 0; i < std::min(row.GainType.size(), row.GainValue.size()); ++i) {
    if (row.GainType[i] == EShopGainType::NoAdForever) _noADEndTimeStamp.Set(-1);
    if (row.GainType[i] == EShopGainType::NoAdInDay) AddNoAdDays(row.GainValue[i]);
  }
  GlobalEvent::DispatchEvent<EGameEvent::NoAdChange>();
}

std::int64_t PurchaseModule::SecondsLeft(int id) const {
  const std::int64_t end = GetGoodsData(id).EndTime;
  const GoodsCfg* row = GoodsConfig::Get(id);
  return row && row->Day < 0 && end > 0 ? FOR_GOOD : end - TimeHelper::Now();
}

int PurchaseModule::GetGainValue(EShopGainType type) const {
  int sum = _dicGain.GetValue(static_cast<int>(type));
  for (const auto& [id, data] : _dicGoodsData.Get()) {
    const GoodsCfg* row = SecondsLeft(id) > 0 ? GoodsConfig::Get(id) : nullptr;
    for (std::size_t i = 0; row && i < std::min(row->GainType.size(), row->GainValue.size()); ++i)
      if (row->GainType[i] == type) sum += row->GainValue[i];
  }
  return sum;
}

void PurchaseModule::AddGain(std::span<const int> types, std::span<const int> values) {
  for (std::size_t i = 0; i < std::min(types.size(), values.size()); ++i) {
    switch (static_cast<EShopGainType>(types[i])) {
      case EShopGainType::NoAdInDay: AddNoAdDays(values[i]); break;
      case EShopGainType::NoAdForever: _noADEndTimeStamp.Set(-1); break;
      case EShopGainType::NoInterstitialAdForever: _noInterstitialADEndTimeStamp.Set(-1); break;
      case EShopGainType::CleanTimes:
      case EShopGainType::ChallengeTimes:
      case EShopGainType::StaminaMax:
      case EShopGainType::OfflineMaxHours:
        _dicGain.SetValue(types[i], _dicGain.GetValue(types[i]) + values[i]);
        continue;
      default: continue;
    }
    GlobalEvent::DispatchEvent<EGameEvent::NoAdChange>();
  }
}

bool PurchaseModule::InNoAD() const { return InNoADForever() || _noADEndTimeStamp.Get() > TimeHelper::GetTimeStamp(); }

void PurchaseModule::AddNoAdDays(int days) {
  if (InNoADForever()) return;
  const double from = InNoAD() ? _noADEndTimeStamp.Get() : TimeHelper::GetZeroTimeStamp();
  _noADEndTimeStamp.Set(from + static_cast<double>(days) * DAY);
}

EXPORT_MODULE(PurchaseModule)
