#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffDuration.h"
#include "battle/core/SkillBase.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyDragon.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "engine/Clips.h"
#include "engine/ObjectPool.h"

// The home's rage after a revival: nothing hurts it, a blast strikes everybody, and some of its numbers stay for good.
class BuffHomeInvincible final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData*) override {
    GetActor()->AddAttr(ActorHome::KeptOf(Attr()));
    Start(life, Blast());
  }
  void Release() override {
    ObjectPool::Release(_effPower.Get());
    BuffDuration::Release();
  }

 protected:
  void RegisterEvent() override {
    BuffDuration::RegisterEvent();
    BattleEvent::AddEvent<EBattleEvent::OnHurt>(life, [this](DamageData& hit) {
      if (hit.TargetID != GetActor()->InsID()) return;
      hit.DamageType = EDamageType::Miss;
      hit.Damage = hit.DamageExtra = 0;
    });
  }
  void CreateEffect() override {
    ShowEffect(GetActor()->body, 1);
    if (Clips* clips = Effect() ? Effect()->GetBelow<Clips>() : nullptr) {
      clips->Play("chuchuang");
      clips->Then("daiji", true);
    }
    _effPower = GetActor()->HangEffect("eff_zt_kuangbao", GetActor()->body);
  }

 private:
  // A dragon backs off a good way, towards the beginning of his road.
  static void SendBack(const DragonLevelCfg& level) {
    constexpr float STEP = 5 * ActorEnemyDragon::Space;
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
      if (auto* head = dynamic_cast<ActorEnemyDragonHead*>(enemy))
        head->GotoBack(head->UseProgress() + STEP * static_cast<float>(level.ReviveBack) / head->PathLength(),
                       ConstValue::DragonBackSpeedRevive);
  }

  Task<> Blast() {
    if (const BattleData* run = BattleModule::Instance().Data(); run->Type == EBattleType::Dragon) {
      if (const DragonLevelCfg* level = DragonLevelConfig::Get(run->Level)) SendBack(*level);
      co_return;
    }
    const Camera& camera = *BattleRoot::Instance().sceneCamera;
    PlayWorldEffect("eff_hedantexiao", BattleManager::Map().ViewRect().Centre(),
                    {.duration = 2, .scale = camera.halfHeight * .125f});
    co_await Seconds(1);
    const BattleData& run = *BattleModule::Instance().Data();
    const LevelCfg* level = LevelConfig::Get(run.Level);
    const bool isWave = level && run.Wave >= 1 && run.Wave <= static_cast<int>(level->WaveID.size());
    if (const WaveCfg* wave = isWave ? WaveConfig::Get(level->WaveID[static_cast<std::size_t>(run.Wave) - 1]) : nullptr)
      DoHurtToAllEnemy(wave->ReviveAttack);
  }

  // reviveAttack: percent more.
  void DoHurtToAllEnemy(int reviveAttack) {
    const double damage = GetAttr(EAttr::Atk) * (100. + reviveAttack) / 100;
    const float share = GetAttr(EAttr::DamageByMaxHp);
    DamageData hit{.AttackID = GetActor()->InsID()};
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) {
      for (SkillBase* skill : enemy->GetAllSkills())
        skill->RemoveAttr(EAttr::SummonNumber);  // and leaves nobody behind
      hit.Damage = damage + ShareOf(enemy->GetHpMax(), share);
      enemy->OnHurt(hit);
    }
  }

  Ref<Object> _effPower;
};
EXPORT_BUFF(BuffHomeInvincible)
