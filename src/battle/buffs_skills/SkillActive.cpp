#include "battle/buffs_skills/SkillActive.h"

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/PlayerSide.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorWall.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "config/Progress.h"
#include "engine/Clips.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"

void SkillActive::Init(ActorBase& actor) {
  SkillBase::Init(actor);
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList()) {
    if (std::count(row.Skills.begin(), row.Skills.end(), ID()) == 0) continue;
    for (EEnemyType type : row.TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
    break;
  }
  BattleManager::Player().EquipSkill(*this);
  const float* left = BattleModule::Instance().Data()->ActiveSkillCD.Find(ID());
  _cdTime = left ? *left : 0;
  BattleEvent::AddEvent<EBattleEvent::DoSkillActive>(life, [this](int skill) {
    if (skill != ID()) return;
    DoSkill();
    GlobalEvent::DispatchEvent<EGameEvent::BattleBuildingOperate>(EBuildingOperate::Cancel);
  });
  GlobalEvent::AddEvent<EGameEvent::BattleState>(life, [this] { ShowPlace(false); });
}

void SkillActive::OnAttrChange() {
  SkillBase::OnAttrChange();
  _duration = std::max(.1f, GetAttr(EAttr::Duration));
}

void SkillActive::Update() {
  if (_cdTime <= 0) return;
  _cdTime = std::max(0.f, _cdTime - GameTime::Delta());
  BattleModule::Instance().SetSkillCD(ID(), _cdTime);
}

void SkillActive::DoSkill() {
  SkillBase::DoSkill();
  PlayAudio(Cfg().Audio);
  BattleModule::Instance().SetSkillCD(ID(), _cdTime);
}

void SkillActive::Release() {
  if (const auto& mark = BattleRoot::Instance().skillRange) mark->SetActive(false);
  HideEffect();
  SkillBase::Release();
}

ActorHome& SkillActive::Home() const { return *static_cast<ActorHome*>(_actor); }
glm::vec2 SkillActive::Centre() { return BattleManager::Map().ViewRect().Centre(); }

// ---- hits

DamageData SkillActive::CreateNoTargetDamage() {
  DamageData hit{.AttackID = _actor->InsID(), .SkillID = ID(), .BulletID = Cfg().Bullet, .Pos = _actor->WorldPos()};
  const float damage = GetAttr(EAttr::Atk) + GetAttr(EAttr::SecondsDamage);
  hit.Damage = std::floor(std::max(1.f, damage * static_cast<float>(Cfg().Ratio) * .01f));
  BattleEvent::DispatchEvent<EBattleEvent::OnCreateDamage>(hit);
  return hit;
}

std::optional<DamageData> SkillActive::CreateDamage() {
  DamageData hit = CreateNoTargetDamage();
  hit.Pos = Centre();
  hit.TargetTypes = _actor->TargetTypes();
  RollCritical(hit);
  return hit;
}

float SkillActive::GetCri() const {
  const float odds = GetAttr(EAttr::CriOdds);
  return odds > 0 && odds * 10000 > static_cast<float>(Random::Rules().Int(0, 10000)) ? GetAttr(EAttr::CriDamage) : 0;
}

void SkillActive::Strike(float range) {
  const DamageData hit = *CreateDamage();
  const float share = std::max(0.f, GetAttr(EAttr::DamageByMaxHp, true, true));
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(Centre(), range, _targetTypes)) {
    DamageData own = hit;
    own.Damage += ShareOf(enemy->GetHpMax(), share);
    enemy->OnHurt(std::move(own));
  }
}

// ---- what is seen

void SkillActive::ShowPlace(bool isHeld) {
  const auto& mark = BattleRoot::Instance().skillRange;
  const float radius = GetAttr(EAttr::Radius);
  if (!mark || radius <= 0) return;
  mark->SetActive(isHeld);
  mark->position = Centre();
  mark->scale = glm::vec2(radius);
}

Object* SkillActive::ShowEffect(float scale, int loop) {
  HideEffect();
  if (Cfg().Effect.empty()) return nullptr;
  Object* effect = ObjectPool::Get(Cfg().Effect, BattleRoot::Instance().EffectRoot, scale);
  if (effect) effect->position = Centre();
  _eff = effect;
  if (effect && loop) _loop = PlayLoop(loop);
  return effect;
}

void SkillActive::HideEffect() {
  ObjectPool::Release(_eff.Get());
  _eff = {};
  StopLoop(_loop);
}

void SkillActive::HideWhenBuilding() {
  GlobalEvent::AddEvent<EGameEvent::BattleState>(life, [this] {
    if (BattleManager::State() == EBattleState::Building) HideEffect();
  });
}

EXPORT_SKILL(SkillActive)

// ---- Comet: a strike every second, all around the middle.
class SkillZDZY final : public SkillActive {
 public:
  using SkillActive::SkillActive;
  void Init(ActorBase& actor) override {
    SkillActive::Init(actor);
    HideWhenBuilding();
  }
  void DoSkill() override {
    SkillActive::DoSkill();
    Object* effect = ShowEffect(GetAttr(EAttr::Radius));
    if (!effect) return;
    Clips* clips = effect->GetBelow<Clips>();
    if (clips) clips->speed = STRIKES / _duration;
    _cast.End();
    Start(_cast, DoCast(clips ? (clips->Length("in") - STRIKES) / clips->speed : 0));
  }
  void Release() override {
    _cast.End();
    SkillActive::Release();
  }

 private:
  static constexpr float STRIKES = 3;  // seconds of the clip; then the last blast fades
  static constexpr int BLAST_SOUND = 10101;
  Task<> DoCast(float fade) {
    // It strikes on after the last enemy, but nobody sees it then.
    const auto play = [](int sound) {
      if (BattleManager::InFight()) PlayAudio(sound);
    };
    for (float time = 0; time < _duration; ++time) {
      if (time > 0) play(Cfg().Audio);  // the next one falls
      co_await Seconds(1);
      play(BLAST_SOUND);
      Strike(GetAttr(EAttr::Radius));
    }
    co_await Seconds(fade);
    Log::Info("结束了");
    HideEffect();
  }
  Life _cast;
};
EXPORT_SKILL(SkillZDZY)

// ---- Snowfall: a strike every second over the whole view.
class SkillBSZL final : public SkillActive {
 public:
  using SkillActive::SkillActive;
  void Init(ActorBase& actor) override {
    SkillActive::Init(actor);
    HideWhenBuilding();
  }
  void DoSkill() override {
    SkillActive::DoSkill();
    if (!ShowEffect(1, WIND_SOUND)) return;
    _castTime = _duration;
    _damageTime = 0;
  }
  void Update() override {
    SkillActive::Update();
    if (_castTime <= 0) return;
    _castTime -= GameTime::Delta();
    if (_castTime < 0) return HideEffect();
    _damageTime += GameTime::Delta();
    if (_damageTime <= 1) return;
    _damageTime = 0;
    Strike(GetAttr(EAttr::AtkRange));
  }

 private:
  static constexpr int WIND_SOUND = 13112;
  float _castTime = 0, _damageTime = 0;
};
EXPORT_SKILL(SkillBSZL)

// ---- Rampart: a wall in the middle, or on the nearest road if nobody comes by there.
class SkillJGJQ final : public SkillActive {
 public:
  using SkillActive::SkillActive;
  void DoSkill() override {
    SkillActive::DoSkill();
    constexpr int FAR = 5;  // cells
    const BattleMap& map = BattleManager::Map();
    const int middle = GetGridIndexByPos(Centre());
    const int road = map.GetNearRoad(middle, 1) < 0 ? map.GetNearRoad(middle, FAR) : -1;
    ActorWall* wall = BattleManager::CreateWall(road < 0 ? Centre() : GetGridPos(road));
    if (!wall) return;
    DamageData end = *CreateDamage();
    end.Damage = _actor->Hp();
    end.TargetID = wall->InsID();
    wall->InitDataWall(GetAttr(EAttr::Hp), std::ceil(GetAttr(EAttr::Duration)), end);  // it falls after whole seconds
  }
};
EXPORT_SKILL(SkillJGJQ)

// ---- Sanctuary: nothing hurts the home, and it heals a share of its health at once and every second.
class SkillSSFY final : public SkillActive {
 public:
  using SkillActive::SkillActive;
  void DoSkill() override {
    Log::Info("神圣防御");
    SkillActive::DoSkill();
    if (Object* effect = ShowEffect(1)) effect->position = Home().WorldPos();
    Home().SetInvincible(true);
    _isTrigger = true;
    _time = 0;
    RecoveryHp();
  }
  void Update() override {
    SkillActive::Update();
    if (!_isTrigger) return;
    const float before = std::exchange(_time, _time + GameTime::Delta());
    if (std::floor(_time) > std::floor(before)) RecoveryHp();
    if (_time < std::floor(_duration)) return;
    End();
    HideEffect();
  }
  void Release() override {
    if (_isTrigger) End();
    SkillActive::Release();
  }

 private:
  void RecoveryHp() {
    const double full = Home().GetHpMax();
    Home().SetHp(std::min(full, Home().Hp() + ShareOf(full, GetAttr(EAttr::Heal))));
  }
  void End() {
    _isTrigger = false;
    Home().SetInvincible(false);
  }

  bool _isTrigger = false;
  float _time = 0;
};
EXPORT_SKILL(SkillSSFY)
