#include "player/AutoLearn.h"

#include <climits>

#include "config/Progress.h"
#include "config/Towers.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/TalentModule.h"
#include "player/TowerModule.h"

void AutoLearn() {
  BagModule& bag = BagModule::Instance();
  while (true) {
    int least = INT_MAX;
    std::function<void()> learn;
    const auto offer = [&](const BagModule::Costs& costs, std::function<void()> take) {
      const int* coins = costs.Find(BagModule::COIN);
      if (!bag.IsEnough(costs) || !coins || *coins >= least) return;
      least = *coins;
      learn = std::move(take);
    };
    for (const TowerData* tower : TowerModule::Instance().TowerList())
      if (const TowerUpLevelCfg* next = tower->Unlock ? TowerModule::GetTowerUpLevelCfg(*tower) : nullptr)
        offer(BagModule::ToCosts(next->NeedItemType, next->NeedItemNum),
              [id = tower->TowerId] { TowerModule::Instance().UpLevelTower(id, false); });
    CollectModule& heroes = CollectModule::Instance();
    for (int hero : heroes.GetUnlockHero())
      offer(heroes.GetRoleUpLevelCost(*heroes.GetHeroData(hero)), [&heroes, hero] { heroes.UpLevelHero(hero); });
    TalentModule& talents = TalentModule::Instance();
    if (const TalentCfg* next = TalentConfig::Get(talents.CurTalentId());
        talents.CanUnlock(talents.CurTalentId(), true))
      offer(BagModule::ToCosts(next->CostType, next->CostValue),
            [&talents] { talents.UnLock(talents.CurTalentId(), {}); });
    BaseCultivateModule& home = BaseCultivateModule::Instance();
    if (const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(home.GetNextLevel()); next && home.IsUnlocked())
      offer(BagModule::ToCosts(next->CostID, next->CostNum), [&home] { home.Upgrade(); });
    if (!learn) return;
    learn();
  }
}
