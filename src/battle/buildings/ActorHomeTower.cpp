#include "battle/buildings/ActorHomeTower.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleLook.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "battle/towers/TowerStates.h"
#include "config/Skills.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

namespace {
constexpr float CHECK_INTERVAL = .2f;
constexpr float BARREL_INTERVAL = .2f;
}  // namespace

void ActorHomeTower::BindHome(ActorBase& home, int skill) {
  _actorHome = &home;
  Show(home.CfgID(), home.InsID(), {0, 0});
  _targetTypes = home.TargetTypes();
  _target = {};
  _checkTargetTime = 0;
  UpdateAttribute(home.Attr());
  CreateStateMachine();
  if (skill > 0) AddSkill(skill);
}

void ActorHomeTower::UpdateAttribute(const Attribute& attr) {
  _attr = attr;
  OnAttrChange();
}

void ActorHomeTower::Hide() {
  _machine.ForceOutAll();
  EndLife();
}

void ActorHomeTower::CreateStateMachine() { _machine.Begin<TowerStateIdle, TowerStateAtk>(*this); }

// ---- the fight

void ActorHomeTower::OnUpdate() {
  if (!IsShown()) return;
  _machine.Update();
  CheckTarget();
  LookAtTarget();
}

void ActorHomeTower::CheckTarget() {
  if (GameTime::Now() < _checkTargetTime) return;
  _checkTargetTime = GameTime::Now() + CHECK_INTERVAL;
  _target = BattleManager::Actors().enemies.Aim(_target.Get(), _actorHome->WorldPos(), GetAttr(EAttr::AtkRange),
                                                _targetTypes);
}

ActorBase* ActorHomeTower::GetTarget() {
  ActorEnemyBase* target = _target.Get();
  return target && target->IsAlive() ? target : nullptr;
}

void ActorHomeTower::Turn(Object& barrel) {
  constexpr float SHARE = .3f, SHARE_AT_REST = .1f;  // of the way, each frame
  constexpr float AT_REST = 180;                     // it looks out over the wall
  const ActorBase* target = GetTarget();
  if (target) _dir = target->BodyPos() - WorldPos();
  const float way = std::remainder((target ? 90 + Degrees(_dir) : AT_REST) - barrel.rotation, 360.f);
  barrel.rotation += way * (target ? SHARE : SHARE_AT_REST);
}

void ActorHomeTower::Attack(const DamageData& hit) {
  _machine.ForceOutAll();
  _machine.Goto(ETowerState::Atk, &hit);
}

void ActorHomeTower::DoAttack(const DamageData& hit) { Shoot(hit, ShootPos()); }

void ActorHomeTower::Shoot(const DamageData& hit, glm::vec2 from) {
  if (const BulletCfg* row = BulletConfig::Get(hit.BulletID)) {
    PlayWorldEffect(row->Shoot, from, {.isRepeat = false, .order = 3});
    PlayAudio(row->ShootSound);
  }
  BattleManager::AddBullet(hit.BulletID, from, _dir, hit);
}

// ---- several barrels

void ActorHomeTowerDouble::DoAttack(const DamageData& hit) { Start(life, Volley(hit)); }

Task<> ActorHomeTowerDouble::Volley(DamageData hit) {
  for (std::size_t i = 0; i < shoots.size(); ++i) {
    Shoot(hit, shoots[i]->WorldPosition());
    co_await Seconds(BARREL_INTERVAL);
  }
}

void ActorHomeTowerDouble::Scan(glm::vec2 dir, float targetDist, float range, float speed) {
  Log::Info("ActorHomeTowerDouble.Scan, dir: {0} {1} range: {2} speed: {3}", dir.x, dir.y, range, speed);
  _targetDir = dir;
  _scanTargetDist = targetDist;
  _scanRange = range;
  _scanSpeed = speed;
  _curScanDist = 0;
  _isScanning = true;
  StopSkills(_scan);
  GlobalEvent::AddEvent<EGameEvent::BattleState>(_scan, [this] {
    const EBattleState state = BattleManager::State();
    if (state == EBattleState::Settle || state == EBattleState::Building) StopScan();
  });
  UpdateScan();
}

void ActorHomeTowerDouble::UpdateScan() {
  const glm::vec2 across{-_targetDir.y, _targetDir.x};
  const glm::vec2 way = _targetDir * _scanTargetDist - across * (_scanRange - _curScanDist);
  _scanPoint = shootPosMiddle->WorldPosition() + way;
  _dir = way;
  tsGun->rotation = 90 + Degrees(way);
}

void ActorHomeTowerDouble::StopScan() {
  if (!std::exchange(_isScanning, false)) return;
  _scan.End();
  Log::Info("ActorHomeTowerDouble.StopScan");
}

void ActorHomeTowerDouble::LookAtTarget() {
  if (!_isScanning) return Turn(*tsGun);
  _curScanDist = std::min(_curScanDist + GameTime::Delta() * _scanSpeed, 2 * _scanRange);
  UpdateScan();
  if (_curScanDist >= 2 * _scanRange) StopScan();
}

void ActorHomeTowerDouble::Hide() {
  StopScan();
  ActorHomeTower::Hide();
}

EXPORT_CLASS(ActorHomeTower)
EXPORT_CLASS(ActorHomeTowerDouble)
