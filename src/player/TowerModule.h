#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct TowerUpLevelCfg;

struct TowerData {
  int TowerId = 0;  // TowerInfoCfg
  int Level = 1;
  bool Unlock = false;
  int Quality = 0;
  ETowerType TowerType{};
  FIELDS(TowerId, Level, Unlock, Quality, TowerType)
};

// The kinds of towers and the skills of the home: which ones the player has, and their levels, which cost props.
class TowerModule final : public DataBase<TowerModule> {
 public:
  using Attributes = OrderedMap<EAttr, float>;

  void Init() override;

  std::vector<const TowerData*> TowerList() const;
  const TowerData* GetTowerDataByConfigID(int id) const;  // nullptr without a row
  bool IsTowerUnlock(int id) const;
  void UnlockTower(int id);

  // How many levels the player can pay now; without isMax only whether he can pay the next, 0 or 1.
  int GetTowerUpLevel(const TowerData& tower, bool isMax) const;
  void UpLevelTower(int id, bool isMax);
  static const TowerUpLevelCfg* GetTowerUpLevelCfg(const TowerData& tower);  // the next level; nullptr at the highest
  bool GetTowerUpRed() const;                                                // some tower can grow

  // What the kind has at its level. Levels raise only attributes that the kind has by itself.
  static Attributes GetTowerAttr(const TowerData& tower);
  static OrderedMap<int, int> GetStarBuff(int id);  // the buff that comes with a star

 private:
  TowerData* Edit(int id);

  SerializeList<std::shared_ptr<TowerData>> _towerList{"TowerModule.TowerList"};
};
