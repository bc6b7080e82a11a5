#pragma once
#include "battle/core/ActorBase.h"
#include "battle/core/Shape.h"
#include "config/Towers.h"

enum class EBuildingSelectState { None = 0, Select = 1, Move = 2 };
// How a building gets to its cells: at once, straight, or flying in on a curve.
enum class EBuildingMove { None = 0, Straight = 1, Curve = 2 };

// Whatever stands on cells: towers, road pieces, the home, a rally flag.
//
// It is in exactly one of three places: on the board (InBattle), on the standby bar, or in the storage slot; only on
// the board does it cover cells. Whoever moves one calls BattleManager::UpdateMap afterwards.
class ActorBuilding : public ActorBase {
 public:
  Maybe<Object> goLock, goTrail;
  FIELDS_OF(ActorBase, goLock, goTrail)

  // In place of Show: takes the row and stands on the board.
  virtual void ShowBuilding(int id, int insID, int offset, int rotType);
  void OnInit() override;
  glm::vec2 WorldPos() const override { return object->position; }

  const BuildingCfg& Cfg() const { return *_buildingCfg; }
  EBuildingType BuildingType() const { return _buildingCfg->BuildingType; }

  // ---- its place
  const BuildingPlace& Place() const { return _place; }
  int OffsetIndex() const { return _place.offsetIndex; }  // -1 off the board
  int RotType() const { return _place.rotType; }
  bool ContainsIndex(int cell) const { return _place.cells.Contains(cell); }
  int StandbyIndex() const { return _standbyIndex; }  // -1 off the bar
  bool InStandby() const { return _standbyIndex >= 0; }
  bool InStorage() const { return _inStorage; }
  bool InBattle() const { return OffsetIndex() >= 0 && !InStandby() && !_inStorage; }
  // The cell under its anchor where it is right now, -1 off the board.
  int AnchorIndex() const;

  // Puts it there without asking; an anchor too near the edge moves inwards.
  void ChangeGridIndex(int offset, int rotType, EBuildingMove move = EBuildingMove::None);
  // The same for a place that the rules allow: a building that cannot be turned stays as it is.
  virtual void SetDefaultGridIndex(int offset, int rotType, EBuildingMove move);
  virtual void SetStandbyIndex(int index);
  void SetInStorage(bool inStorage);

  // ---- in the player's hand
  virtual void SetDefaultIndex() {}            // tapped on the bar: takes the best free place
  virtual void Move(glm::vec2 offset);         // dragged, counted from where it was taken up
  virtual void StopDrag() {}                   // dropped
  virtual bool CheckTouch() { return false; }  // the drop was a merge or a swap
  virtual void BackToStandby() {}
  virtual void Rot();
  virtual void Save();  // the player is content with the place
  virtual void Select(EBuildingSelectState state);
  EBuildingSelectState SelectState() const { return _selectState; }
  virtual void CheckValid() {}
  virtual bool CheckShapeValid(const Shape& shape, int offset) const;
  bool IsValid() const { return _isValid; }
  void SetIsLock(bool isLock);
  bool IsLock() const { return _isLock; }  // an offer behind an ad

  // ---- rally flag, range, order
  virtual void SetFlag(int flag) { _flagIndex = flag; }
  int FlagIndex() const { return _flagIndex; }
  virtual void ShowFlag(bool) {}
  virtual void SetRange() {}
  virtual void ShowRange(bool) {}
  void ShowTrail(bool show);
  virtual void SetDefaultSortOrder() { object->order = -10; }

 protected:
  // It arrived at its cells.
  virtual void OnMoveAnimComplete() { PlaySetEffect(); }
  virtual void PlaySetEffect();
  virtual void UpdatePos(EBuildingMove move);
  void CheckScale();  // smaller off the board

  const BuildingCfg* _buildingCfg = nullptr;
  BuildingPlace _place;
  int _flagIndex = 0, _standbyIndex = -1, _originStandbyIndex = -1;
  bool _isValid = false, _isLock = false, _inStorage = false;
  EBuildingSelectState _selectState = EBuildingSelectState::None;
  std::optional<glm::vec2> _prePos;  // where a drag began
  Object* _tsBase = nullptr;         // lifted when it is selected
};
