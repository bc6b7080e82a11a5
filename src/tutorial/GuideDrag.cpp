#include "tutorial/GuideDrag.h"

#include <glm/common.hpp>

#include "battle/buildings/ActorBuilding.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "config/ConstValue.h"
#include "engine/Line.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"

GuideDrag::GuideDrag(ActorBuilding& building, Object* slot, std::span<Object* const> cells, Object* marks)
    : _building(&building), _slot(slot), _to(cells.back()->WorldPosition()) {
  constexpr double PAUSE = .5;  // the player looks at what he has just done
  _start = GameTime::UnscaledNow() + PAUSE;
  for (const Object* cell : cells)
    _marks.push_back({EffectManager::GetEffect("eff_grid_select", marks), cell->WorldPosition()});
  const Object* look = building.object->Find("base");
  if (!look) return;
  _ghost = look->Clone(BattleRoot::Instance().EffectRoot);
  _ghost->sorting = building.object->sorting;
  _ghost->order = BoardOrder::HELD;
}

GuideDrag::~GuideDrag() {
  for (const Mark& mark : _marks) EffectManager::FreeEffect(mark.effect.Get());
  if (_ghost) _ghost->Destroy();
}

glm::vec2 GuideDrag::From() const { return _slot ? _slot->WorldPosition() : _building->WorldPos(); }

void GuideDrag::Repeat() { _start = GameTime::UnscaledNow(); }

// The hand goes where the finger has to: what is dragged floats above it. Once the player drags himself, it goes.
void GuideDrag::Show(Object& hand, Trail& line) const {
  constexpr float TIME = 1.8f, PRESS = .25f, ARRIVE = 1.3f, LEAVE = 1.6f;
  const auto time = static_cast<float>(std::fmod(std::max(0., GameTime::UnscaledNow() - _start), TIME));
  const float way = Ease(EEase::InOutQuad, std::clamp((time - PRESS) / (ARRIVE - PRESS), 0.f, 1.f));
  const float lift = std::min(1.f, way * 3);
  const float alpha = _building->IsHeld() ? 0 : std::min({1.f, time / PRESS, (TIME - time) / (TIME - LEAVE)});
  const glm::vec2 finger = glm::mix(From(), _to - ConstValue::BuildingDragOffset, way);
  hand.SetWorldPosition(BattleRoot::ToInterface(finger));
  hand.alpha = alpha;
  if (time < PRESS) line.Clear();  // it has jumped back
  if (_ghost) {
    _ghost->SetWorldPosition(finger + ConstValue::BuildingDragOffset * lift);
    _ghost->alpha = alpha * .7f * lift;
  }

  const glm::vec2 size = (BattleRoot::ToInterface({1, 1}) - BattleRoot::ToInterface({0, 0})) / 100.f;
  for (const Mark& mark : _marks)
    if (mark.effect) {
      mark.effect->SetWorldPosition(BattleRoot::ToInterface(mark.cell));
      mark.effect->scale = size;
    }
}
