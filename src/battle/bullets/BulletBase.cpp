#include "battle/bullets/BulletBase.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"
#include "framework/Geometry.h"

void BulletBase::OnCreated() { _collider = object->Get<Collider>(); }

void BulletBase::Show(int cfgID, glm::vec2 start, glm::vec2 dir, const DamageData& hit) {
  _cfg = BulletConfig::Get(cfgID);
  _damage = hit;
  _damage.BulletID = cfgID;
  _isShow = true;
  _listHit.clear();
  _felt.clear();
  _curPos = object->position = start;
  _dir = dir;
  SetRot(dir);
  const float length = glm::length(dir);
  _speed = length > 1e-5f ? dir / length * static_cast<float>(_cfg->Speed) * .01f : glm::vec2{0, 0};
  _target = BattleManager::GetActor(_damage.TargetID);
  SetContact(!_target);
  if (!goSkins.empty()) ShowQuality();
  OnShow();
  if (!_isShow) return;
  object->SetActive(true);
  PlayAudio(_cfg->FlySound);
}

void BulletBase::ShowQuality() {
  const ActorBase* attacker = Attacker();
  int quality = 1;
  if (const auto* tower = dynamic_cast<const ActorTower*>(attacker)) quality = tower->Quality();
  if (const auto* unit = dynamic_cast<const ActorTowerSummonBase*>(attacker)) quality = unit->Quality();
  for (std::size_t i = 0; i < goSkins.size(); ++i) goSkins[i]->SetActive(static_cast<int>(i) == quality - 1);
}

void BulletBase::Hide() {
  if (!std::exchange(_isShow, false)) return;
  BattleEvent::DispatchEvent<EBattleEvent::OnBulletHide>(_damage);
  ObjectPool::Release(object);
}

void BulletBase::OnFrame() {
  if (GameTime::Delta() <= 0) return;
  if (_target && _target->IsAway()) _target = {};  // he may come back anywhere
  OnUpdate();
  if (_isShow) CheckOut();
}

void BulletBase::OnUpdate() {
  ActorBase* target = _target.Get();
  if (target && target->IsAlive()) {
    if (glm::dot(target->BodyPos() - _curPos, _dir) < 0) return DoDamage(*target);
  } else {
    SetContact(true);
  }
  _dir = _speed * GameTime::Delta();  // straight on, so it points there already
  object->position = _curPos += _dir;
}

// Who stands at the edge reaches over it, and so does his muzzle.
bool BulletBase::IsOut() const {
  constexpr float REACH = 1.5f;
  return glm::distance(BattleRoot::ClampPos(_curPos), _curPos) > REACH;
}
void BulletBase::CheckOut() {
  if (IsOut()) OnTouchSide();
}

void BulletBase::OnTouchSide() {
  ShowHit(_curPos);
  Hide();
}

// ---- hits

void BulletBase::OnTouch(Collider&, Collider& other) {
  if (auto* actor = _isShow ? other.object->GetAbove<ActorBase>() : nullptr) OnHit(*actor);
}
void BulletBase::OnPart(Collider&, Collider& other) {
  if (auto* actor = _isShow ? other.object->GetAbove<ActorBase>() : nullptr) OnOut(*actor);
}

void BulletBase::OnHit(ActorBase& actor) {
  auto* enemy = dynamic_cast<ActorEnemyBase*>(&actor);
  if (!enemy || !enemy->CanHit(_damage.TargetTypes) || !Feels(*enemy)) return;
  _damage.TargetID = enemy->InsID();
  _damage.Pos = enemy->BodyPos();
  DoDamage(*enemy);
}

bool BulletBase::Feels(const ActorEnemyBase& enemy) {
  constexpr double PASS = .3;  // seconds from piece to piece, at most
  if (!enemy.HasPieces()) return true;
  const int whole = enemy.Whole()->InsID();
  const double now = GameTime::Now();
  for (auto& [id, last] : _felt)
    if (id == whole) return std::exchange(last, now) + PASS < now;
  _felt.emplace_back(whole, now);
  return true;
}

void BulletBase::DoDamage(ActorBase& target) {
  const int insID = target.InsID();
  if (std::find(_listHit.begin(), _listHit.end(), insID) != _listHit.end()) return;
  _listHit.push_back(insID);
  _target = {};
  target.OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
  SetContact(true);
  if (--_damage.Pass < 0) Hide();
}

void BulletBase::HurtArea(glm::vec2 centre, float radius, int targetTypes, bool useBodyPos) {
  const DamageData hit = _damage;
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(centre, radius, targetTypes, useBodyPos))
    enemy->OnHurt(hit);
}

void BulletBase::ShowHit(glm::vec2 at, float scale) {
  const int order = BlowOrder();
  PlayWorldEffect(_cfg->Hit, at, {.isRepeat = true, .order = order, .interval = 0, .scale = scale});
  PlayAudio(_cfg->HitSound);
}

ActorBase* BulletBase::Attacker() const { return BattleManager::GetActor(_damage.AttackID); }

const SkillBase* BulletBase::Skill() const {
  ActorBase* attacker = Attacker();
  return attacker ? attacker->GetSkill(_damage.SkillID) : nullptr;
}
float BulletBase::SkillRadius() const { return Skill() ? Skill()->GetAttr(EAttr::Radius) : 1; }

// ---- flight

void BulletBase::MoveTo(glm::vec2 pos) {
  _dir = pos - _curPos;
  _curPos = object->position = pos;
  SetRot(_dir);
}

void BulletBase::SetRot(glm::vec2 dir) { object->rotation = Degrees(dir) - 90; }

void BulletBase::SetContact(bool on) {
  if (_collider && _collider->IsEnabled() != on) _collider->SetEnabled(on);
}

void Arc::Begin(glm::vec2 from, glm::vec2 over, glm::vec2 to, float speed) {
  _from = from, _over = over, _to = to;
  _time = 0;
  _duration = speed > 0 ? Util::BezierLength(from, over, to, 30) / speed : 0;
}
void Arc::BeginHigh(glm::vec2 from, glm::vec2 to, float height, float speed) {
  Begin(from, (from + to) / 2.f + glm::vec2{0, height * glm::distance(from, to)}, to, speed);
}
glm::vec2 Arc::Step(float seconds) {
  _time += seconds;
  return IsOver() ? _to : Util::BezierPoint(_time / _duration, _from, _over, _to);
}

// ---- beams and areas

void BulletStrike::OnShow() {
  SetContact(false);
  object->rotation = 0;
  _time = 0;
  _isHit = false;
}

void BulletStrike::OnUpdate() {
  _time += GameTime::Delta();
  if (_time > HitTime && !std::exchange(_isHit, true)) Strike();
  if (_time > Duration) Hide();
}

void BulletNormalBase::OnShow() {
  _hideTime = static_cast<float>(_cfg->AnimPlayTime) * .001f;
  _actor = Attacker();
  if (const SkillBase* skill = Skill())
    if (const float duration = skill->GetAttr(EAttr::Duration); duration > 0) _hideTime = duration;
  SetContact(true);
}

void BulletNormalBase::OnUpdate() {
  if (_actor)
    Move();
  else
    BulletBase::OnUpdate();
  if (!_isShow || _hideTime <= 0) return;
  _hideTime -= GameTime::Delta();
  if (_hideTime <= 0) Hide();
}

void BulletNormalBase::Move() {
  _curPos += _speed * GameTime::Delta();
  const ActorBase* target = _target.Get();
  if (!target || !target->IsAlive()) {
    object->position = _curPos;
    return;
  }
  _dir = target->WorldPos() - _actor->ShootPos();
  SetRot(_dir);
  const float share = std::clamp(GameTime::Delta() * static_cast<float>(_cfg->Speed) * .01f, 0.f, 1.f);
  object->position += (target->WorldPos() - object->position) * share;
}

void BulletNormalBase::OnHit(ActorBase& actor) {
  if (!actor.IsCanAtk() || !CheckActorType(actor.ActorType())) return;
  if (const auto* enemy = dynamic_cast<const ActorEnemyBase*>(&actor); enemy && !Feels(*enemy)) return;
  _damage.TargetID = actor.InsID();
  actor.OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
  if (_hideTime == 0 && --_damage.Pass < 0) Hide();
}

EXPORT_CLASS(BulletBase)
