#include "battle/towers/ActorTower.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BuffBase.h"
#include "battle/core/PlayerSide.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/TowerStates.h"
#include "config/ConstValue.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Clips.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/Geometry.h"

namespace {
constexpr float CHECK_INTERVAL = .2f;
constexpr float AIM = .98480775f;  // cosine of the 10 degrees within which it shoots
}  // namespace

void ActorTower::OnInit() {
  ActorBuilding::OnInit();
  _atkActorTypes = {EActorType::Enemy};
  if (goRange) _rangeScale = goRange->scale.x;
  if (tsGun) _gunPos = object->ToLocal(tsGun->WorldPosition());
}

void ActorTower::ShowBuilding(int id, int insID, int offset, int rotType) {
  ActorBuilding::ShowBuilding(id, insID, offset, rotType);
  const TowerInfoCfg* row = TowerInfoConfig::Get(TowerID());
  if (!row) return Log::Error("tower {0} has no kind {1}", id, TowerID());
  _target = {};
  _twin = {};
  _checkTargetTime = 0;
  _targetTypes = 0;
  for (EEnemyType type : row->TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
  UpdateQuality();
  BattleManager::Player().EquipTower(*this, *row);
  CreateStateMachine();
  CreateSkills();
  CreateBuffs();
  SetStar(0);
  SetRange();
  ShowRange(false);
  BattleEvent::DispatchEvent<EBattleEvent::CreateTower>(*this);
}

void ActorTower::Hide() {
  _machine.ForceOutAll();
  ActorBuilding::Hide();
}

void ActorTower::ShowSkin(std::string_view name) {
  _skin = name;
  ShowPlate(0);
}

void ActorTower::ShowPlate(int better) {
  if (Clips* body = object->GetBelow<Clips>())
    body->SetSkin(fmt::format("{}_{}", _skin, std::clamp(Quality() + better, 1, 5) - 1));
}

void ActorTower::UpdateQuality() {
  ShowSkin("skin");
  const int key = TowerID() * 100 + Quality();
  const TowerMergeCfg* row = TowerMergeConfig::Get(key);
  if (!row) return;
  if (row->MergeAttributeType.size() != row->MergeAttributePower.size())
    return Log::Error("------tower merge config error:{0}", key);
  _attr.AddAttr(row->MergeAttributeType, row->MergeAttributePower, EAttrFrom::Merge);
}

void ActorTower::CreateStateMachine() { _machine.Begin<TowerStateIdle, TowerStateAtk>(*this); }

void ActorTower::CreateSkills() {
  for (int skill : TowerInfoConfig::Get(TowerID())->Skills) AddSkill(skill);
}
void ActorTower::CreateBuffs() {
  for (int buff : TowerInfoConfig::Get(TowerID())->Buffs) AddBuff(buff);
}

// Stars teach the kind a trick each; what it knows already stays as it is.
void ActorTower::SetStar(int star) {
  _star = star;
  const TowerInfoCfg* row = TowerInfoConfig::Get(TowerID());
  if (!row) return;
  for (int i = 0; i < std::min(star, static_cast<int>(row->StarUpBuff.size())); ++i) {
    const int buff = row->StarUpBuff[static_cast<std::size_t>(i)];
    if (buff <= 0 || GetBuff(buff)) continue;
    AddBuff(buff);
    GlobalEvent::DispatchEvent<EGameEvent::BattleAddStarBuff>(buff);
  }
}

BuffBase* ActorTower::AddBuff(int id, DamageData* hit, float seconds) {
  BuffBase* buff = ActorBuilding::AddBuff(id, hit, seconds);
  if (const RandBuffCfg* card = buff ? RandBuffConfig::Get(id) : nullptr; card && card->Star > 0)
    SetStar(_star + card->Star);
  return buff;
}

// ---- the fight

void ActorTower::OnUpdate() {
  if (IsLock()) return;
  _machine.Update();
  LookAtTarget();
}

bool ActorTower::CanDoSkill() const {
  return _selectState == EBuildingSelectState::None && InBattle() && ActorBuilding::CanDoSkill() && !IsLock();
}

void ActorTower::CheckTarget() {
  _target = BattleManager::Actors().enemies.Aim(_target.Get(), WorldPos(), _atkRange, _targetTypes);
}

void ActorTower::LookAtTarget() {
  const ActorEnemyBase* target = _target.Get();
  if (!target) return;
  _dirTarget = target->BodyPos() - WorldPos() - _gunPos;
  _dir += (_dirTarget - _dir) * .1f;
  Turn();
  if (!target->IsAlive() || glm::distance(target->WorldPos(), WorldPos()) > _atkRange) _target = {};
}

void ActorTower::Turn() {
  if (tsGun) tsGun->rotation = Degrees(_dir);
}

ActorBase* ActorTower::GetTarget() {
  if (GameTime::Now() >= _checkTargetTime) {
    _checkTargetTime = GameTime::Now() + CHECK_INTERVAL;
    CheckTarget();
  }
  ActorEnemyBase* target = _target.Get();
  if (!target || !target->IsAlive()) return nullptr;
  if (!_mustAim) return target;
  _dirTarget = target->BodyPos() - WorldPos() - _gunPos;
  const float lengths = glm::length(_dir) * glm::length(_dirTarget);
  return lengths < 1e-15f || glm::dot(_dir, _dirTarget) > AIM * lengths ? target : nullptr;
}

void ActorTower::LookAtHole() {
  if (!InBattle()) return;
  const glm::vec2 dir = Util::ManualNormalize2(BattleManager::Map().GetNearHole(WorldPos()) - WorldPos(), .5f);
  if (dir == glm::vec2{0, 0}) return;
  _dir = dir;
  Turn();
}

void ActorTower::LookNowhere() {
  constexpr float LEANING = 45;
  _dir = Direction(LEANING);
  Turn();
}

void ActorTower::Attack(const DamageData& hit) {
  _machine.ForceOutAll();
  _machine.Goto(ETowerState::Atk, &hit);
}

void ActorTower::DoAttack(const DamageData& hit) {
  if (hit.BulletID > 0)
    DoShoot(hit);
  else if (ActorEnemyBase* target = _target.Get())
    target->OnHurt(hit);
}

void ActorTower::ShowShoot(const DamageData& hit, glm::vec2 at) {
  const BulletCfg* row = BulletConfig::Get(hit.BulletID);
  if (!row) return;
  PlayWorldEffect(row->Shoot, at, {.isRepeat = true, .interval = 0, .rotation = Degrees(_dir) - 90});
  PlayAudio(row->ShootSound);
}

void ActorTower::DoShoot(DamageData hit) {
  constexpr float FAN = 15;      // degrees between two bullets
  constexpr float APART = .45f;  // units at the target, at most: or two would pass him on either side
  const float step = std::min(FAN, glm::degrees(APART / glm::length(_dirTarget)));
  Fire(hit, Degrees(_dir) - step * static_cast<float>(GetAttrInt(EAttr::Bullet)) / 2, step);
}

void ActorTower::Fire(DamageData hit, float first, float step) {
  const glm::vec2 start = ShootPos();
  const int more = GetAttrInt(EAttr::Bullet);
  ShowShoot(hit, start);
  if (more > 0) hit.TargetID = 0;
  hit.Pass = GetAttrInt(EAttr::Pass);
  hit.Ref = GetAttrInt(EAttr::Refraction);
  for (int i = 0; i <= more; ++i)
    BattleManager::AddBullet(hit.BulletID, start, Direction(first + step * static_cast<float>(i)), hit);
}

void ActorTower::OnTargetHurt(const DamageData& hit) {
  ActorBuilding::OnTargetHurt(hit);
  BattleModule::Instance().RecordDamage(TowerID(), hit.Damage + hit.DamageExtra);
}

void ActorTower::OnAttrChange() {
  ActorBuilding::OnAttrChange();
  SetRange();
}

void ActorTower::ClearCD() {
  for (SkillBase* skill : GetAllSkills()) skill->ClearCD();
}

void ActorTower::SetDefaultState() {
  _machine.ForceOutAll();
  _machine.Goto(ETowerState::Idle);
  ShowUpgrade(false);
  ShowRange(false);
}

// ---- the board

void ActorTower::SetRange() {
  _atkRange = GetAttr(EAttr::AtkRange);
  if (goRange) goRange->scale = glm::vec2(_atkRange * _rangeScale);
}

void ActorTower::SetSquareRange() {
  if (goRange) goRange->size = glm::vec2((2 * static_cast<float>(GetAttrInt(EAttr::CircleRange)) + 1) * GRID_SIZE);
}

void ActorTower::ShowRange(bool show) {
  if (!goRange) return;
  if (show && !goRange->IsActiveSelf()) Tween::Fade(goRange, 1).From(0).For(.15f).Unscaled();
  goRange->SetActive(show);
}

void ActorTower::OnMoveAnimComplete() {
  PlaySetEffect();
  LookAtHole();
}

// ---- in the player's hand

const BuildingCfg* ActorTower::MergedWith(const ActorTower& other) const {
  const bool isPair = this != &other && IsShown() && other.IsShown() && CfgID() == other.CfgID();
  if (!isPair || IsLock() || other.IsLock()) return nullptr;
  const TowerMergeCfg* merge = TowerMergeConfig::Get(TowerID() * 100 + Quality() + 1);
  return merge ? BuildingConfig::Get(TowerBuilding(merge->Type, merge->Level)) : nullptr;
}

bool ActorTower::CanSwitch(int idFrom, int idTo) {
  const BuildingCfg *from = BuildingConfig::Get(idFrom), *to = BuildingConfig::Get(idTo);
  return from && to && (from->BindID == TRAP) == (to->BindID == TRAP) && from->Shape == to->Shape;
}

ActorTower* ActorTower::FindUnder(float reach) const {
  for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    if (building == this || building->BuildingType() != EBuildingType::Tower) continue;
    if (building->InBattle() ? building->ContainsIndex(_trial.offsetIndex)
                             : glm::distance(building->WorldPos(), _curPos) < reach * object->scale.x)
      return static_cast<ActorTower*>(building);
  }
  return nullptr;
}

ActorTower* ActorTower::FindTwin() const {
  ActorTower* twin = FindUnder(ConstValue::CenterOffset);
  return twin && MergedWith(*twin) ? twin : nullptr;
}

ActorTower* ActorTower::FindOther() const {
  ActorTower* other = FindUnder(ConstValue::CenterSwitch);
  const GuideCfg* step = BattleManager::GuideStep();
  const bool canTrade = other && !other->IsLock() && !other->InStorage() && !InStorage() &&
                        (InBattle() || other->InBattle()) && CanSwitch(CfgID(), other->CfgID());
  return canTrade && !(step && step->GuideType == EGuideType::Move) ? other : nullptr;
}

bool ActorTower::CanPutDown() const { return ActorBuilding::CanPutDown() || FindTwin() || FindOther(); }

bool ActorTower::CheckShapeValid(const Shape& shape, int offset) const {
  bool isValid = true;
  ForEachCell(shape, offset, [&](int cell, int code) {
    isValid = isValid && (code <= GRID_OPEN_END || BattleManager::Map().CheckIndexValid(cell));
  });
  // The tutorial names the cells where it wants one, as in "grid_47".
  if (const GuideCfg* step = BattleManager::GuideStep(); step && step->GuideType == EGuideType::Move)
    for (const std::string& path : step->MovePath)
      isValid = isValid && _trial.cells.Contains(std::atoi(path.substr(path.find('_') + 1).c_str()));
  return isValid;
}

// Over its twin both show the plate that they would share, with one stud more.
void ActorTower::ShowMerged(ActorTower* twin) {
  if (twin == _twin.Get()) return;
  if (ActorTower* before = _twin.Get()) before->ShowPlate(0);
  if (twin) twin->ShowPlate(1);
  ShowPlate(twin ? 1 : 0);
  _twin = twin;
}

void ActorTower::CheckValid() {
  ActorBuilding::CheckValid();
  ShowMerged(SelectState() == EBuildingSelectState::Move ? FindTwin() : nullptr);
  const bool show = SelectState() != EBuildingSelectState::None && !_trial.cells.Empty();
  ShowRange(show);
  if (show && goRange) goRange->SetWorldPosition(_trial.Centre());
}

void ActorTower::Select(EBuildingSelectState state) {
  ActorBuilding::Select(state);
  for (std::size_t i = GetAllBuff().size(); i-- > 0;)
    if (i < GetAllBuff().size()) GetAllBuff()[i]->OnActorStateChange(state);
}

void ActorTower::ShowUpgrade(bool show) {
  if (goUpgrade) goUpgrade->SetActive(show);
}

void ActorTower::PlayMerge() {
  PlayAnim("merge", false, false);
  AddAnim("daiji", true, 0);
  // Its new stud joins the others on the plate, at their right end.
  const float last = static_cast<float>(Quality() - 1) / 2;
  const glm::vec2 place = glm::vec2{13.2f * last, 1.15f * last * last - 29.2f} * (GRID_SIZE / 100) - glm::vec2{0, .1f};
  PlayWorldEffect("eff_stud", WorldPos() + place * object->scale, {.duration = .6f, .unscaled = true});
}

EXPORT_CLASS(ActorTower)
