#pragma once
#include "battle/board/RoadPlacement.h"
#include "battle/buildings/ActorBuilding.h"

// A piece of road on offer. It never lies where the finger lets go, but joins an open end of a road in one of the ways
// that fit; turning it tries the next one. Once the player is content it is part of the road for good.
class ActorRoad final : public ActorBuilding {
 public:
  void SetDefaultIndex() override;
  void Select(EBuildingSelectState state) override;
  void Rot() override;
  void TakeTrial() override { SetDefaultIndex(); }
  void Save() override;
  bool CheckShapeValid(const Shape& shape, int offset) const override;
  bool MoreValidResult() const { return _listValidResult.size() > 1; }

 protected:
  std::int16_t RestingOrder() const override { return BoardOrder::ROAD; }
  void OnMoveAnimComplete() override {}
  glm::vec2 Lift() const override;  // leans to where the road grows

 private:
  void FindPlacements();
  void Use(const RoadPlacement& placement, EBuildingMove move);
  void WarnOfGate() const;  // the player may not see how close his road comes

  std::vector<RoadPlacement> _listValidResult;  // the best first
};
