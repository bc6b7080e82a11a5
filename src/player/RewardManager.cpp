#include "player/RewardManager.h"

#include "config/Props.h"
#include "framework/Chance.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"

class RewardsShowPop;

namespace {
const PropCfg* RowOf(const RewardShow& reward, ERewardType type) {
  const PropCfg* row = PropConfig::Get(reward.ID);
  return row && row->RewardType == type ? row : nullptr;
}

// What is drawn comes last, and boxes that are drawn stay closed.
std::vector<RewardShow> OpenBoxes(const std::vector<RewardShow>& rewards) {
  std::vector<RewardShow> opened, drawn;
  for (const RewardShow& reward : rewards) {
    const PropCfg* box = RowOf(reward, ERewardType::Box);
    if (!box) opened.push_back(reward);
    for (int i = 0; box && i < reward.Num; ++i)
      for (const RewardShow& draw : RewardManager::GetBoxReward(box->ItemID)) drawn.push_back(draw);
  }
  opened.insert(opened.end(), drawn.begin(), drawn.end());
  return opened;
}

// Of a hero whom the player does not have the first copy stays.
std::vector<RewardShow> ExchangeHeroes(const std::vector<RewardShow>& rewards) {
  std::vector<RewardShow> exchanged, paid;
  std::vector<int> newHeroes;
  for (RewardShow reward : rewards) {
    if (const PropCfg* hero = RowOf(reward, ERewardType::Hero)) {
      int surplus = reward.Num;
      if (surplus > 0 && !CollectModule::Instance().IsHeroUnlock(hero->ItemID) &&
          !std::count(newHeroes.begin(), newHeroes.end(), hero->ItemID)) {
        newHeroes.push_back(hero->ItemID);
        --surplus;
      }
      if (surplus > 0) paid.push_back({hero->ExchangeID, hero->ExchangeNum * surplus});
      reward.Num -= surplus;
      if (reward.Num <= 0) continue;
    }
    exchanged.push_back(reward);
  }
  exchanged.insert(exchanged.end(), paid.begin(), paid.end());
  return exchanged;
}

struct Given {
  std::vector<RewardShow> rewards, bonus;
};
Given Give(const std::vector<RewardShow>& rewards, bool ignoreVIP) {
  Given given{.rewards = MergeRewardShow(ExchangeHeroes(OpenBoxes(rewards)))};
  if (!ignoreVIP) GlobalEvent::DispatchEvent<EGameEvent::RewardBonus>(given.rewards, given.bonus);
  for (const RewardShow& line : given.rewards)
    if (const PropCfg* hero = RowOf(line, ERewardType::Hero))
      CollectModule::Instance().UnlockHero(hero->ItemID);
    else
      BagModule::Instance().AddProp(line.ID, line.Num);
  for (const RewardShow& line : given.bonus) BagModule::Instance().AddProp(line.ID, line.Num);
  return given;
}
}  // namespace

std::vector<RewardShow> RewardManager::GetReward(const std::vector<RewardShow>& rewards, bool isShow, bool ignoreVIP) {
  const auto [given, bonus] = Give(rewards, ignoreVIP);
  if (isShow) ShowReward(given, bonus);
  return given;
}

void RewardManager::GetRewardShownLater(const std::vector<RewardShow>& rewards) {
  const auto [given, bonus] = Give(rewards, false);
  UIManager::PushPop<RewardsShowPop>(0, true, given, bonus);
}

void RewardManager::Exchange(int exchangeID, int exchangeTimes) {
  const ExchangeCfg* row = ExchangeConfig::Get(exchangeID);
  BagModule& bag = BagModule::Instance();
  if (!row || exchangeTimes <= 0 || !bag.IsEnough(row->FromType, exchangeTimes * double(row->FromValue))) return;
  bag.UseProp(row->FromType, exchangeTimes * row->FromValue);
  GetReward({{row->ToType, exchangeTimes * row->ToValue}});
}

void RewardManager::ShowReward(const std::vector<RewardShow>& rewards, const std::vector<RewardShow>& vipRewards) {
  constexpr int NEXT = 100;  // before all else that waits
  if (UIManager::IsOpen<RewardsShowPop>())
    UIManager::PushPop<RewardsShowPop>(NEXT, false, rewards, vipRewards);
  else
    UIManager::OpenPop<RewardsShowPop>(rewards, vipRewards);
}

std::vector<RewardShow> RewardManager::GetBoxReward(int boxId, int favoured, int bonusWeight) {
  const RewardBoxCfg* box = RewardBoxConfig::Get(boxId);
  if (!box) return {};
  if (bonusWeight)
    Log::Info("ShopModule.GetAdjustedBoxReward: Processing box ID {0} with weight adjustment: ({1}, {2})", boxId,
              favoured, bonusWeight);
  std::vector<RewardShow> candidates;
  std::vector<int> weights;
  for (std::size_t i = 0; i < std::min({box->Ids.size(), box->probability.size(), box->rewardnum.size()}); ++i) {
    if (!GetPropIsUnlock(box->Ids[i])) continue;
    candidates.push_back({box->Ids[i], box->rewardnum[i]});
    weights.push_back(box->probability[i]);
    if (!bonusWeight || box->Ids[i] != favoured) continue;
    weights.back() += bonusWeight;
    Log::Info("ShopModule.GetAdjustedBoxReward: Prop ID {0} adjusted probability: {1} -> {2}", favoured,
              box->probability[i], weights.back());
  }
  if (candidates.empty()) {
    if (bonusWeight) Log::Error("ShopModule.GetAdjustedBoxReward: No unlocked items found for box ID {0}", boxId);
    return {};
  }
  const RewardShow drawn = candidates[static_cast<std::size_t>(Util::RandByWeight(weights))];
  if (bonusWeight) Log::Info("ShopModule.GetAdjustedBoxReward: Selected prop ID {0} with num {1}", drawn.ID, drawn.Num);
  return {drawn};
}

bool RewardManager::GetPropIsUnlock(int propId) {
  const PropCfg* row = PropConfig::Get(propId);
  if (row && row->RewardType == ERewardType::HeroChip) {
    const auto hero = CollectModule::Instance().GetHeroData(row->ItemID);
    return hero && hero->IsUnlock;
  }
  return !row || row->RewardType != ERewardType::Tower || TowerModule::Instance().IsTowerUnlock(row->ItemID);
}
