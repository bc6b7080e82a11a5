#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/buffs_skills/Pace.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffDuration.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/Clips.h"
#include "engine/Object.h"

// Buffs that push, hold, hide or change their actor.

// ---- pushed: `Back` units within a fifth of a second. Only those who walk can be.

class BuffBack : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    LastFor(DURATION);
  }
  float Lasts() const override { return DURATION; }
  void Work(DamageData* hit) override {
    const glm::vec2 way = Way(hit);
    const float length = glm::length(way);
    _speed = length > 1e-5f ? way / length * GetAttr(EAttr::Back) / DURATION : glm::vec2{0, 0};
  }
  void Update() override {
    if (_speed != glm::vec2{0, 0}) GetActor()->SetPos(GetActor()->WorldPos() + _speed * GameTime::Delta());
  }

 protected:
  // Against where it goes.
  virtual glm::vec2 Way(const DamageData*) const {
    if (const auto* enemy = dynamic_cast<const ActorEnemyBase*>(GetActor())) return -enemy->MoveDir();
    return GetActor()->ActorType() == EActorType::TowerSummon ? -GetActor()->CurDir() : glm::vec2{0, 0};
  }

 private:
  static constexpr float DURATION = .2f;
  glm::vec2 _speed{0, 0};
};
EXPORT_BUFF(BuffBack)

class BuffBackOffAttacker final : public BuffBack {
 public:
  using BuffBack::BuffBack;

 protected:
  glm::vec2 Way(const DamageData* hit) const override {
    const ActorBase* attacker = hit ? BattleManager::GetActor(hit->AttackID) : nullptr;
    const EActorType own = GetActor()->ActorType();
    const bool walks = own == EActorType::Enemy || own == EActorType::TowerSummon;
    return attacker && walks ? GetActor()->WorldPos() - attacker->WorldPos() : glm::vec2{0, 0};
  }
};
EXPORT_BUFF(BuffBackOffAttacker)

// ---- held

// Who rages goes on at what is left of his speed.
class BuffGiddy final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  float Lasts() const override { return GetAttr(EAttr::GiddyDuration); }
  void Work(DamageData*) override { GetActor()->AddAnimSpeed(life, -1); }

 protected:
  void CreateEffect() override { ShowEffect(GetActor()->head, GetActor()->BuffScale); }
};
EXPORT_BUFF(BuffGiddy)

// A net on an enemy: it stays where it is, and who flies comes down to the ground.
class BuffWang : public BuffBase {
 public:
  using BuffBase::BuffBase;
  bool IsReady(const DamageData*) const override { return IsEnemy(); }
  float Lasts() const override { return GetAttr(EAttr::StopMoveDuration); }
  void Work(DamageData*) override {
    PlayAudio(EAudio::Net);
    Enemy().StopMove(life);
    Enemy().ChangeEnemyType(EEnemyType::Ground);
    if (Enemy().CheckHasAnim(EnemyAnim())) Enemy().PlayAnim(EnemyAnim(), true);
  }
  void Release() override {
    BuffBase::Release();
    if (!IsEnemy() || IsInAnother()) return;
    Enemy().ChangeEnemyType(Enemy().Cfg().Type);
    if (Enemy().IsShown() && Enemy().CheckHasAnim(EnemyAnim())) Enemy().PlayStateAnim();
  }

 protected:
  bool IsEnemy() const { return GetActor()->ActorType() == EActorType::Enemy; }
  ActorEnemyBase& Enemy() const { return *static_cast<ActorEnemyBase*>(GetActor()); }
  void CreateEffect() override {
    if (IsEnemy()) ShowEffect(GetActor()->body, 1);
    if (Clips* net = Effect() ? Effect()->GetBelow<Clips>() : nullptr) net->Play(NetAnim());
  }
  virtual std::string_view NetAnim() const { return "wang"; }
  virtual std::string_view EnemyAnim() const { return "daiji_zuabu"; }

 private:
  bool IsInAnother() const {
    const auto all = GetActor()->GetAllBuff();
    return std::any_of(all.begin(), all.end(), [this](const auto& buff) {
      return buff.get() != this && dynamic_cast<const BuffWang*>(buff.get());
    });
  }
};
EXPORT_BUFF(BuffWang)

// One under current.
class BuffDianWang final : public BuffWang {
 public:
  using BuffWang::BuffWang;
  void Work(DamageData* hit) override {
    BuffWang::Work(hit);
    _pace.Set(GetAttr(EAttr::AtkSpeed));
    _hit = {.AttackID = hit ? hit->AttackID : 0, .Damage = GetAttr(EAttr::Atk)};
    if (const ActorBase* attacker = BattleManager::GetActor(_hit.AttackID))
      _hit.Damage += ShareOf(attacker->GetDamage(), GetAttr(EAttr::AtkBonus));
    _hit.Damage += ShareOf(Enemy().GetHpMax(), GetAttr(EAttr::DamageByMaxHp));
  }
  void Update() override {
    if (_pace.IsTime()) Enemy().OnHurt(_hit);
  }

 protected:
  std::string_view NetAnim() const override { return "wang_daidian"; }
  std::string_view EnemyAnim() const override { return "daiji_zuabu2"; }

 private:
  DamageData _hit;
  Pace _pace;
};
EXPORT_BUFF(BuffDianWang)

// ---- changed

// Into the harmless creature of its row, which knows no skills.
class BuffChangeYang final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData*) override {
    GetActor()->HideLook(life);
    GetActor()->StopSkills(life);
    ShowEffect(GetActor()->body, 1);
    _state = EEnemyState::None;
    PlayWorldEffect("eff_yun", GetActor()->BodyPos());
    PlayAudio(EAudio::Bleat);
  }
  void AddAgain(const DamageData*) override {}  // or several towers would keep him so for good
  void Update() override {
    const auto* enemy = dynamic_cast<const ActorEnemyBase*>(GetActor());
    if (!enemy || !Effect() || enemy->State() == _state) return;
    _state = enemy->State();
    if (Clips* creature = Effect()->GetBelow<Clips>())
      creature->Play(_state == EEnemyState::Move ? "walk" : "daiji", true);
  }
  void Release() override {
    BuffDuration::Release();
    if (GetActor()->IsShown()) PlayWorldEffect("eff_yun", GetActor()->BodyPos());
  }

 protected:
  void CreateEffect() override {}

 private:
  EEnemyState _state{};
};
EXPORT_BUFF(BuffChangeYang)

// Into somebody else, who takes its place: an enemy with what it came with and the health it has left, or a unit of
// the same tower. Args: who.
class BuffChange final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    if (Cfg().Args.size() != 1) return;
    const int id = Cfg().Args[0];
    ActorBase& actor = *GetActor();
    if (const auto* enemy = dynamic_cast<const ActorEnemyBase*>(&actor)) {
      CreateMonsterInfo info = enemy->CreateInfo();
      info.ID = id;
      info.InitHp = enemy->Hp();
      if (enemy->Hp() <= 0) info.Exp = 0;  // who falls has paid already
      BattleManager::CreateEnemy(id, enemy->WorldPos(), info);
    } else if (const auto* unit = dynamic_cast<const ActorTowerSummonBase*>(&actor); unit && unit->Parent()) {
      BattleManager::CreateSummon(id, unit->Parent()->InsID(), unit->WorldPos());
    }
    if (!IsOver() && actor.Hp() > 0) BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(actor.InsID());
  }
};
EXPORT_BUFF(BuffChange)

// ---- gone for a moment

// When it is hit an enemy dives, and comes up again further on its road: at the point `Grid` from there.
class BuffFlashInTime final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnTrigger(DamageData* hit) override {
    if (!hit || (!_inTime && WholeSeconds() <= _cdTime)) return;
    hit->Damage = 0;
    hit->DamageType = EDamageType::NotWork;
    if (std::exchange(_inTime, true)) return;
    _durationTime = GetAttr(EAttr::Duration);
    GetActor()->GoAway(_away);
    PlayFlash();
  }
  void Update() override {
    if (!_inTime) return;
    _durationTime -= GameTime::Delta();
    if (_durationTime >= 0) return;
    _inTime = false;
    _cdTime = WholeSeconds() + GetAttr(EAttr::CoolDown);
    _away.End();
    ComeUp();
    PlayFlash();
    if (--_triggerTimes < 1) End();
  }
  void Release() override {
    _away.End();
    BuffBase::Release();
  }

 protected:
  void CreateEffect() override {}

 private:
  void ComeUp() {
    auto* enemy = dynamic_cast<ActorEnemyBase*>(GetActor());
    if (!enemy) return;
    const std::vector<glm::vec2> path = BattleManager::Map().GetEnemyPath(enemy->WorldPos(), true);
    const int point = GetAttrInt(EAttr::Grid);
    if (point < 0 || point >= static_cast<int>(path.size())) return;
    enemy->SetPos(path[static_cast<std::size_t>(point)]);
    enemy->SetPath(BattleManager::Map().GetEnemyPath(enemy->WorldPos(), true), true);
  }
  void PlayFlash() { PlayWorldEffect(Cfg().Effect, GetActor()->BodyPos()); }

  double _cdTime = -1;
  float _durationTime = 0;
  bool _inTime = false;
  Life _away;
};
EXPORT_BUFF(BuffFlashInTime)
