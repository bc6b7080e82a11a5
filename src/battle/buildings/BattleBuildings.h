#pragma once
#include "battle/board/BattleMap.h"
#include "battle/board/MapData.h"
#include "battle/core/BattleManager.h"
#include "engine/OrderedMap.h"

class ActorBuilding;
class ActorHole;
class ActorHome;
class ActorTower;
struct BattleData;

// What stands on the board, on the standby bar and in the storage slot: builds it from the run, deals offers, merges,
// and reads the board anew after each change.
class BattleBuildings {
 public:
  BattleBuildings() = default;  // none
  explicit BattleBuildings(const Life& battle);

  const BattleMap& Map() const { return _map; }
  void UpdateMap(int ignore = 0);  // after a change; a building in the player's hand does not count

  ActorHome* Home() const { return _home; }
  bool LoadMap();  // all that the run has on the board; false without a home
  // On the board, or in the storage slot. nullptr, and a line in the log, without its row or template.
  ActorBuilding* CreateBuilding(const BattleBuildingData& data, bool inStorage = false);
  void DeleteBuilding(int insID);
  void SaveBoard(BattleData& run) const;
  void SaveChanges();  // of this building phase

  // ---- offers. index -1: after the last one of the bar.
  ActorBuilding* CreateStandbyBuilding(int id, int index, bool recommend = false);
  void ShowOffers();  // of the run, in place of those on the bar
  void ClearStandby();
  void CreateStorage();  // what the run keeps there
  void ClearStorage();

  // ---- merges
  bool MergeTower(int from, int to, int standbyIndex = -1);
  std::vector<int> GetMergeTower(int insID) const;  // with whom it can merge
  int mergeCount = 0;                               // in this building phase

  // ---- holes at the ends of the roads, by road; there while the fight runs
  void CreateHole();
  void ClearHole();
  const OrderedMap<int, ActorHole*>& Holes() const { return _holes; }

  // ---- towers on cells
  ActorTower* GetTower(int cell) const;
  bool CanClearAreaTower(const CellList& cells) const;     // none of them is locked
  void ClearAreaTower(const CellList& cells, int ignore);  // back to the standby bar
  void SetTowerDefaultState();                             // at ease, as the building phase begins and ends
  void ShowMarks();                                        // that the player sees while he builds
  void ClearCD();                                          // as a fight begins

  // A tap on the board during the fight shows how far a building reaches, the next one hides that.
  void OnClick(ActorBuilding* building);

  void Clear();

 private:
  std::span<ActorBuilding* const> All() const;
  void OnStorageChange(int insID);
  void OnTowerMerge(glm::vec2 pos);
  template <class F>
  ActorBuilding* Create(int id, F place);

  bool _isThere = false;  // in a battle
  BattleMap _map;
  bool _isChanged = false;
  int _soundCount = 0;    // of merges in quick succession
  double _soundTime = 0;  // the next one is not heard before that
  ActorHome* _home = nullptr;
  Ref<ActorBuilding> _clickBuilding;
  OrderedMap<int, ActorHole*> _holes;
};
