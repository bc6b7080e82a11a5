#include "battle/buffs_skills/SkillTower.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/TowerViews.h"
#include "engine/ObjectPool.h"
#include "framework/Chance.h"
#include "framework/EffectManager.h"

// Skills that gather for a while and then let go at once.
namespace {
// Shows on the tower how far it is.
class Gauge {
 public:
  void Show(const SkillBase& skill) {
    Hide();
    if (!skill.Cfg().Effect.empty()) _view = ObjectPool::Get<ChargeView>(skill.Cfg().Effect, skill.GetActor()->object);
    Progress(0);
  }
  void Hide() {
    if (_view) ObjectPool::Release(_view->object);
    _view = {};
  }
  void Progress(float share) {
    if (_view) _view->Progress(share);
  }

 private:
  Ref<ChargeView> _view;
};

bool Counts(const SkillCfg& row, int skill) { return std::count(row.Args.begin(), row.Args.end(), skill) > 0; }
}  // namespace

// A shot after so many hits (Count) of the skills in Args, of which one counts in a cool-down.
class SkillTowerDJ_1 final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    _max = GetAttrInt(EAttr::Count);
    _gauge.Show(*this);
    BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [this](DamageData& hit) {
      if (_cdTime <= 0 && _max > 0 && hit.AttackID == _actor->InsID() && Counts(Cfg(), hit.SkillID)) Charge();
    });
  }
  void Update() override { _cdTime -= GameTime::Delta(); }
  void Release() override {
    _gauge.Hide();
    SkillTower::Release();
  }

 private:
  void Charge() {
    _cdTime = _cdMax;
    ++_count;
    _gauge.Progress(static_cast<float>(_count) / static_cast<float>(_max));
    if (_count < _max) return;
    _count = 0;
    std::optional<DamageData> hit = CreateDamage();
    if (!hit) return;
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(*hit);
    BattleManager::AddBullet(hit->BulletID, _actor->HeadPos(), {0, 0}, *hit);
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(*hit);
  }

  int _count = 0, _max = 0;
  Gauge _gauge;
};
EXPORT_SKILL(SkillTowerDJ_1)

// After so many casts (Count) of the skills in Args, by whomever, it strikes Bullet + 1 enemies wherever they are.
class SkillTowerDJ_2 final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    _max = GetAttrInt(EAttr::Count);
    BattleEvent::AddEvent<EBattleEvent::DoSkill>(life, [this](DamageData& hit) {
      if (_max < 1 || !Counts(Cfg(), hit.SkillID) || ++_count < _max) return;
      _count = 0;
      Start(life, Strike());
    });
  }
  void Update() override {}

 private:
  Task<> Strike() {
    std::optional<DamageData> hit = CreateDamage();
    if (!hit) co_return;
    PlayWorldEffect("eff_djt_tishi", _actor->WorldPos());
    co_await Seconds(.8);
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(*hit);
    std::vector<Ref<ActorEnemyBase>> enemies;
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(_actor->TargetTypes()))
      enemies.emplace_back(enemy);
    int left = GetAttrInt(EAttr::Bullet);
    for (const Ref<ActorEnemyBase>& enemy : Util::RandList(enemies)) {
      if (!enemy || !enemy->IsAlive()) continue;
      hit->TargetID = enemy->InsID();
      BattleManager::AddBullet(hit->BulletID, enemy->HeadPos(), {0, 0}, *hit);
      if (--left < 0) break;
      co_await Seconds(.1);
    }
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(*hit);
  }

  int _count = 0, _max = 0;
};
EXPORT_SKILL(SkillTowerDJ_2)

// Every CoolDown seconds a fan of as many beams as Bullet says, all around. A new wave does not hurry it.
class SkillTowerGL_1 final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    _cdTime = _cdMax;
    _gauge.Show(*this);
  }
  void OnAttrChange() override {
    SkillTower::OnAttrChange();
    _cdTime = _cdMax;
  }
  void ClearCD() override {}
  void Update() override {
    CountDown();
    _gauge.Progress(1 - CdPercent());
  }
  void DoSkill() override {
    _cdTime = _cdMax;
    DamageData hit = CreateNoTargetDamage();
    if (const int share = GetAttrInt(EAttr::DamageByMaxHp); share > 0)
      hit.Attr->AddAttr(EAttr::DamageByMaxHp, share, EAttrFrom::Buff);
    Start(life, Fan(hit));
  }
  void Release() override {
    _gauge.Hide();
    SkillTower::Release();
  }

 private:
  Task<> Fan(DamageData hit) {
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(hit);
    const glm::vec2 start = _actor->ShootPos();
    const int beams = GetAttrInt(EAttr::Bullet);
    const float first = Random::Rules().Float(-90, 90);
    for (int i = 0; i < beams; ++i) {
      const glm::vec2 way = Direction(first + static_cast<float>(i) * 360 / static_cast<float>(beams));
      BattleManager::AddBullet(hit.BulletID, start, way, hit);
      co_await NextFrame();
    }
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
  }

  Gauge _gauge;
};
EXPORT_SKILL(SkillTowerGL_1)

// Marks Bullet + 1 enemies, wherever they are, and then fires as many shots at each of them.
class SkillTowerWRJ_2 final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    _cdTime = _cdMax;
  }
  void Update() override { CountDown(); }
  void DoSkill() override {
    SkillBase::DoSkill();
    Start(life, Volley());
  }
  std::optional<DamageData> CreateDamage() override {
    DamageData hit = CreateNoTargetDamage();
    RollCritical(hit);
    return hit;
  }

 private:
  std::vector<DamageData> Aim(int count) {
    std::vector<DamageData> hits;
    const ActorList<ActorEnemyBase> enemies = BattleManager::Actors().enemies.Hittable(_actor->TargetTypes());
    const float share = GetAttr(EAttr::DamageByMaxHp, true, true);
    for (int i = 0; i < count && !enemies.Empty(); ++i) {
      const ActorEnemyBase* enemy = enemies[Random::Rules().Int(0, enemies.Count())];
      if (!enemy) continue;
      DamageData hit = *CreateDamage();
      hit.TargetID = enemy->InsID();
      hit.Pos = enemy->BodyPos();
      hit.Pass = GetAttrInt(EAttr::Pass);
      hit.Ref = GetAttrInt(EAttr::Refraction);
      if (share > 0) hit.Damage = ShareOf(enemy->GetHpMax(), share);
      hits.push_back(std::move(hit));
    }
    return hits;
  }

  void Mark(glm::vec2 pos) {
    constexpr float FLIGHT = .5f;
    const glm::vec2 start = Muzzle().WorldPosition();
    const Object* mark =
        EffectManager::PlaySceneFlyEffect("eff_wrj_miaozhun", BattleRoot::Instance().EffectRoot, start, pos,
                                          {.duration = FLIGHT, .ease = EEase::OutExpo, .stay = .5f});
    if (auto* line = mark ? mark->Get<EffectAimingLine>() : nullptr) {
      line->Origin = start;
      line->StartShrink(FLIGHT);
    }
  }

  const Object& Muzzle() const {
    const Object* muzzle = _actor->object->FindBelow("shoot2");
    return muzzle ? *muzzle : *_actor->object;
  }

  Task<> Volley() {
    const int count = GetAttrInt(EAttr::Bullet) + 1;
    std::vector<DamageData> hits = Aim(count);
    if (hits.empty()) co_return;
    for (DamageData& hit : hits) {
      BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(hit);
      Mark(hit.Pos);
    }
    co_await Seconds(.5);
    _actor->PlayAnim("jineng", false);
    _actor->AddAnim("daiji", true, 0);
    co_await Seconds(.5);
    const glm::vec2 start = Muzzle().WorldPosition();
    if (const BulletCfg* row = BulletConfig::Get(Cfg().Bullet)) {
      PlayWorldEffect(row->Shoot, start, {.isRepeat = true, .order = 3, .interval = .1f});
      PlayAudio(row->ShootSound);
    }
    for (DamageData& hit : hits) {
      if (const ActorBase* marked = BattleManager::GetActor(hit.TargetID)) hit.Pos = marked->WorldPos();  // by now
      for (int i = 0; i < count; ++i) BattleManager::AddBullet(hit.BulletID, start, hit.Pos - start, hit);
      BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
    }
  }
};
EXPORT_SKILL(SkillTowerWRJ_2)
