#pragma once
#include "battle/board/Shape.h"
#include "battle/core/ActorBase.h"
#include "battle/core/BattleLook.h"
#include "config/Towers.h"

class Collider;

enum class EBuildingSelectState { None = 0, Select = 1, Move = 2 };
// How a building gets to its cells: at once, straight, or flying in on a curve.
enum class EBuildingMove { None = 0, Straight = 1, Curve = 2 };

// Whatever stands on cells: towers, road pieces, the home, a rally flag.
//
// It is in exactly one of three places: on the board (InBattle), on the standby bar, or in the storage slot; only on
// the board does it cover cells. Whoever moves one calls BattleManager::UpdateMap afterwards.
//
// What the player holds, or turns until it fits, still belongs where he took it: only Trial() follows his finger until
// he puts it down. So a kill, a wave that starts or a battle that ends never finds a building in between.
class ActorBuilding : public ActorBase {
 public:
  Maybe<Object> goLock, goTrail;
  FIELDS_OF(ActorBase, goLock, goTrail)

  bool Recommend = false;   // an offer that would help now
  bool WasOnBoard = false;  // or in the slot: it lies on the tray, but is more than an offer

  // In place of Show: takes the row and stands on the board, or nowhere yet if offset is -1.
  virtual void ShowBuilding(int id, int insID, int offset, int rotType);
  void OnInit() override;
  void Hide() override;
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
  bool InBattle() const { return OffsetIndex() >= 0; }

  // Puts it there without asking; an anchor too near the edge moves inwards.
  void ChangeGridIndex(int offset, int rotType, EBuildingMove move = EBuildingMove::None);
  // The same for a place that the rules allow: a building that cannot be turned stays as it is.
  void SetDefaultGridIndex(int offset, int rotType, EBuildingMove move);
  // To that slot of the bar, or to one near by. Back to its cells during a fight, when there is no bar, and while the
  // tutorial has something moved.
  void BackToStandby(int slot = -1);
  void SetInStorage(bool inStorage);

  // ---- in the player's hand
  const BuildingPlace& Trial() const { return _trial; }  // where it would stand
  bool IsHeld() const { return _prePos || _selectState != EBuildingSelectState::None; }
  bool CanBePlaced() const;        // an offer that fits somewhere
  virtual void SetDefaultIndex();  // tapped on the bar: takes the best free place
  void Move(glm::vec2 offset) override;
  virtual void TakeTrial();  // put down where it may stand
  virtual void Rot();        // another way round: a quarter turn on its cells
  virtual void Save();       // the player is content with the place
  virtual void Select(EBuildingSelectState state);
  EBuildingSelectState SelectState() const { return _selectState; }
  virtual bool CheckShapeValid(const Shape& shape, int offset) const;
  bool IsValid() const { return _isValid; }  // Trial() is a place for it
  void SetIsLock(bool isLock);
  bool IsLock() const { return _isLock; }  // cannot be moved or fight until an ad opens it
  void SetSelectable(bool canSelect);
  void SetTouchSize(glm::vec2 size);  // in units of the world; {0, 0}: as its template says

  // ---- rally flag, range, look
  virtual void SetFlag(int flag) { _flagIndex = flag; }
  int FlagIndex() const { return _flagIndex; }
  virtual void ShowFlag(bool) {}
  virtual void SetRange() {}
  virtual void ShowRange(bool) {}
  void ShowTrail(bool show);
  void SetDefaultSortOrder() { object->order = RestingOrder(); }
  void Shake() const;  // a tower: look here, or no

 protected:
  // It arrived at its cells.
  virtual void OnMoveAnimComplete() { PlaySetEffect(); }
  void PlaySetEffect();
  virtual void LookNowhere() {}  // it lies on the bar
  virtual std::int16_t RestingOrder() const { return BoardOrder::TOWER; }
  virtual bool CanPutDown() const;      // on Trial()
  virtual int GetDefaultIndex() const;  // the best free place, -1 for none
  virtual void CheckValid();            // and marks the cells of Trial()
  virtual glm::vec2 Lift() const;       // how it is raised while it is selected, as drawn
  void ShowLift();
  void UpdatePos(EBuildingMove move);  // shows it on Trial()

  const BuildingCfg* _buildingCfg = nullptr;
  BuildingPlace _place, _trial;
  int _flagIndex = 0, _standbyIndex = -1;
  bool _isValid = false, _isLock = false, _inStorage = false;
  EBuildingSelectState _selectState = EBuildingSelectState::None;
  Object* _tsBase = nullptr;  // lifted when it is selected

  virtual void SetStandbyIndex(int index);

 private:
  friend class BattleStandby;
  int AnchorIndex() const;  // the cell under its anchor where it is right now, -1 off the board
  void Leave();             // the bar or the storage slot
  void UpdateSortOrder();
  void CheckScale();  // smaller off the board

  glm::vec2 _basePos{0, 0};  // as drawn
  Collider* _collider = nullptr;
  glm::vec2 _touchSize{0, 0};  // as the template says
};
