#include "player/AutoLearn.h"

#include <climits>

#include "config/Progress.h"
#include "config/Towers.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/TalentModule.h"
#include "player/TowerModule.h"

void AutoLearn() {
  BagModule& bag = BagModule::Instance();
  while (true) {
    int least = INT_MAX;
    std::function<void()> learn;
    const auto offer = [&](const std::vector<int>& props, const std::vector<int>& counts, std::function<void()> take) {
      const BagModule::Costs costs = BagModule::ToCosts(props, counts);
      const int* coins = costs.Find(BagModule::COIN);
      if (!bag.IsEnough(costs) || !coins || *coins >= least) return;
      least = *coins;
      learn = std::move(take);
    };
    for (const TowerData* tower : TowerModule::Instance().TowerList())
      if (const TowerUpLevelCfg* next = tower->Unlock ? TowerModule::GetTowerUpLevelCfg(*tower) : nullptr)
        offer(next->NeedItemType, next->NeedItemNum,
              [id = tower->TowerId] { TowerModule::Instance().UpLevelTower(id, false); });
    TalentModule& talents = TalentModule::Instance();
    if (const TalentCfg* next = TalentConfig::Get(talents.CurTalentId());
        talents.CanUnlock(talents.CurTalentId(), true))
      offer(next->CostType, next->CostValue, [&talents] { talents.UnLock(talents.CurTalentId(), {}); });
    BaseCultivateModule& home = BaseCultivateModule::Instance();
    if (const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(home.GetNextLevel()); next && home.IsUnlocked())
      offer(next->CostID, next->CostNum, [&home] { home.Upgrade(); });
    if (!learn) return;
    learn();
  }
}
