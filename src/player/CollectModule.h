#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct HeroData {
  int ID = 0;  // RoleCfg
  int Level = 1, Step = 1;
  bool IsUnlock = false;
  FIELDS(ID, Level, Step, IsUnlock)
};

// The heroes: who has joined, and their levels, which cost props.
class CollectModule final : public DataBase<CollectModule> {
 public:
  using Attributes = OrderedMap<EAttr, float>;

  void Init() override;

  std::vector<const HeroData*> HeroList() const;
  const HeroData* GetHeroData(int id) const { return _heroDic.GetValue(id).get(); }  // nullptr without a row
  std::vector<int> GetUnlockHero() const;                                            // who has joined
  bool IsHeroUnlock(int id) const;
  void UnlockHero(int id);

  // How many levels the player can pay now; without isMax only whether he can pay the next, 0 or 1.
  int GetHeroUpLevel(const HeroData& hero, bool isMax, int ignoreCostType = 0) const;
  OrderedMap<int, int> GetRoleUpLevelCost(const HeroData& hero) const;  // empty at the highest level
  void UpLevelHero(int id);

  static Attributes GetHeroAttr(const HeroData& hero) { return CalcHeroAttr(hero.ID, hero.Level); }
  static Attributes CalcHeroAttr(int id, int level);

 private:
  void CheckRed();

  SerializeDictionary<int, std::shared_ptr<HeroData>> _heroDic{"CollectModule.HeroDic"};
};
