#include "battle/field/AreaBase.h"

#include "battle/enemies/ActorEnemyBase.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"

void AreaBase::Show(glm::vec2 pos, const DamageData& hit) {
  _damage = hit;
  _inside.clear();
  object->position = pos;
  object->scale = glm::vec2(1 + hit.Attr->GetAttr(EAttr::Radius));
  _duration = hit.Attr->GetAttr(EAttr::Duration);
  _interval = _time = 1 / hit.Attr->GetAttr(EAttr::AtkSpeed);  // without a pace it only hurts who enters
  object->SetActive(true);
}

void AreaBase::Hide() {
  _inside.clear();
  ObjectPool::Release(object);
}

void AreaBase::OnFrame() {
  if (_duration <= 0 || GameTime::Delta() <= 0) return;
  _duration -= GameTime::Delta();
  if (_duration < 0) return Hide();
  _time -= GameTime::Delta();
  if (_time >= 0) return;
  _time = _interval;
  DoDamage();
}

void AreaBase::DoDamage() {
  ActorList<ActorEnemyBase> enemies;  // those inside may leave while others are hurt
  for (const auto& enemy : _inside)
    if (enemy) enemies.Add(*enemy.Get());
  for (ActorEnemyBase* enemy : enemies)
    if (enemy->IsAlive()) enemy->OnHurt(_damage);
}

ActorEnemyBase* AreaBase::GetActor(int insID) const {
  for (const auto& enemy : _inside)
    if (enemy && enemy->InsID() == insID) return enemy.Get();
  return nullptr;
}
void AreaBase::RemoveActor(int insID) { std::erase(_inside, Ref(GetActor(insID))); }

void AreaBase::OnActorEnter(ActorEnemyBase& enemy) {
  if (enemy.IsAlive()) enemy.OnHurt(_damage);
}

void AreaBase::OnTouch(Collider&, Collider& other) {
  auto* enemy = other.object->GetAbove<ActorEnemyBase>();
  if (!enemy || enemy->IsPiece() || std::count(_inside.begin(), _inside.end(), Ref(enemy)) > 0) return;
  _inside.push_back(enemy);
  OnActorEnter(*enemy);
}

void AreaBase::OnPart(Collider&, Collider& other) {
  auto* enemy = other.object->GetAbove<ActorEnemyBase>();
  if (enemy && std::erase(_inside, Ref(enemy)) > 0) OnActorExit(*enemy);
}

EXPORT_CLASS(AreaBase)
