#include <glm/geometric.hpp>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "engine/Line.h"

// The beam that the home's double cannon sweeps over the road: from between its barrels to where it looks.
class BulletHomeLaser final : public BulletBase {
 public:
  Bound<Line> laser;
  Bound<Object> endPoint;
  FIELDS_OF(BulletBase, laser, endPoint)

 protected:
  void OnShow() override {
    SetContact(true);
    Stretch();
  }
  void OnUpdate() override { Stretch(); }

 private:
  void Stretch() {
    const ActorHome* home = BattleManager::Buildings().Home();
    const ActorHomeTowerDouble* cannon = home ? home->DoubleTower() : nullptr;
    if (!cannon || !cannon->IsScanning()) return Hide();
    object->position = _curPos = cannon->shootPosMiddle->WorldPosition();
    const glm::vec2 way = cannon->ScanPoint() - _curPos;
    SetRot(way);
    if (_collider) {
      _collider->size.y = glm::length(way);
      _collider->offset.y = _collider->size.y / 2;
    }
    laser->SetPoints(std::array{_curPos, cannon->ScanPoint()});
    endPoint->SetWorldPosition(cannon->ScanPoint());
  }
};
EXPORT_CLASS(BulletHomeLaser)
