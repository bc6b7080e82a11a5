#include "ui/battle/ActorBars.h"

#include "battle/core/BattleRoot.h"
#include "config/ConstValue.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/UIManager.h"
#include "player/LevelModule.h"

void ActorBar::Show(const ActorBase& actor) {
  _actor = &actor;
  object->scale = glm::vec2(actor.HpBarScale);
  object->SetActive(true);
  Follow(actor);
}

void ActorBar::OnLateFrame() {
  const ActorBase* actor = _actor.Get();
  if (!actor || !actor->IsShown()) return Hide();
  UpdateHp(*actor);
  Follow(*actor);
}

void ActorBar::Follow(const ActorBase& actor) {
  object->SetWorldPosition(UIManager::UICamera().ToWorld(BattleRoot::WorldPosToScreen(Place(actor))));
}

// ---- with a rest that drains

void HpBarView::Show(const ActorBase& actor) {
  // It appears with the first hit, which shall be seen as well.
  SetValue(1);
  previous->SetValue(1);
  _hpBuffer = _time = 0;
  UpdateHp(actor);
  ActorBar::Show(actor);
}

void HpBarView::UpdateHp(const ActorBase& actor) {
  constexpr float STEP_TIME = .2f, STEP = .1f;
  const float share = actor.HpPercent();
  if (std::abs(share - value) > .0001f) {
    _hpBuffer += value - share;
    SetValue(share);
  }
  _time += GameTime::UnscaledDelta();
  if (_time >= STEP_TIME) {
    _time = 0;
    const bool isDraining = previous->value > value && _hpBuffer > 0;
    previous->SetValue(isDraining ? previous->value - STEP * _hpBuffer : value);
    if (!isDraining) _hpBuffer = 0;
  }
  previous->object->SetActive(previous->value > value);
}
EXPORT_CLASS(HpBarView)

void HpHomeBarView::UpdateHp(const ActorBase& actor) {
  HpBarView::UpdateHp(actor);
  if (std::abs(actor.ShieldPercent() - shield->value) > .0001f) shield->SetValue(actor.ShieldPercent());
}

glm::vec2 HpHomeBarView::Place(const ActorBase& actor) const {
  constexpr glm::vec2 BELOW{.08f, -.85f};
  return actor.WorldPos() + BELOW;
}
EXPORT_CLASS(HpHomeBarView)

// ---- bosses

void BossBarView::Show(const ActorBase& actor) {
  const float level = static_cast<float>(LevelModule::Instance().CurrLevel());
  const double one = std::ceil(level / static_cast<float>(std::max(1, ConstValue::BossHpLevelFactor))) * 1000;
  _segments = std::max(1, static_cast<int>(std::ceil(actor.GetHpMax() / std::max(1000., one))));
  _left = -1;
  UpdateHp(actor);
  ActorBar::Show(actor);
}

void BossBarView::UpdateHp(const ActorBase& actor) {
  constexpr const char* TONES[] = {"battle/bar_red", "battle/bar_orange"};  // the last one is red
  const float health = std::clamp(actor.HpPercent(), 0.f, 1.f) * static_cast<float>(_segments);
  const int left = static_cast<int>(std::ceil(health));
  SetValue(left ? health - static_cast<float>(left - 1) : 0);
  if (std::exchange(_left, left) == left) return;
  textSegments->SetText(fmt::format("x{}", left));
  imgNext->object->SetActive(left > 1);
  if (!left) return;
  fill->Get<Image>()->SetSprite(TONES[(left - 1) % 2]);
  imgNext->SetSprite(TONES[left % 2]);
}
EXPORT_CLASS(BossBarView)
