#include "battle/board/BattleMap.h"
#include "battle/core/BattleLook.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Clips.h"
#include "engine/Random.h"
#include "engine/Tween.h"

// Buffs that put others on the board, or somebody elsewhere.
namespace {
constexpr float ROUND = .2f;  // seconds between two of a row
glm::vec2 Beside(const ActorBase& actor) { return actor.WorldPos() + glm::vec2{Random::Rules().Float(-.15f, .15f), 0}; }
}  // namespace

// The units of its row for a tower, SummonNumber times.
class BuffSummon final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override { Start(life, DoSummon()); }

 private:
  Task<> DoSummon() {
    for (int left = GetAttrInt(EAttr::SummonNumber); left > 0; --left) {
      for (int unit : Cfg().Args) BattleManager::CreateSummon(unit, GetActor()->InsID(), Beside(*GetActor()));
      co_await Seconds(ROUND);
    }
  }
};
EXPORT_BUFF(BuffSummon)

// Every CoolDown seconds an enemy stands still for Duration seconds and calls those of its row, SummonNumber times.
class BuffSummonInTime final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnAttrChange() override {
    _standing.End();
    _inTime = false;
    _time = GetAttr(EAttr::CoolDown);
  }
  void Update() override {
    _time -= GameTime::Delta();
    if (_time >= 0) return;
    if (_inTime) return OnAttrChange();
    if (_triggerTimes < 1) return;  // the last ones are still coming
    _inTime = true;
    _time = GetAttr(EAttr::Duration);
    GetActor()->Freeze(_standing);
    Start(life, DoSummon());
  }
  void Release() override {
    _standing.End();
    BuffBase::Release();
  }

 private:
  Task<> DoSummon() {
    --_triggerTimes;
    for (int left = GetAttrInt(EAttr::SummonNumber); left > 0; --left) {
      for (int enemy : Cfg().Args) BattleManager::CreateEnemy(enemy, Beside(*GetActor()), {.ID = enemy});
      co_await Seconds(ROUND);
    }
    if (_triggerTimes < 1) End();
  }

  float _time = 0;
  bool _inTime = false;
  Life _standing;
};
EXPORT_BUFF(BuffSummonInTime)

// Sends an enemy back to the beginning of its road. Args: 0, and a pause in milliseconds. Bosses stay, and so do those
// who know no road.
class BuffTransport final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Update() override { _remainingCd = std::max(0.f, _remainingCd - GameTime::Delta()); }
  bool IsReady(const DamageData*) const override { return _remainingCd <= 0; }
  void Work(DamageData* hit) override {
    auto* enemy = dynamic_cast<ActorEnemyBase*>(Subject(hit));
    const std::vector<int>& args = Cfg().Args;
    if (!enemy || !enemy->IsAlive() || enemy->EnemyQuality() == EEnemyQuality::Boss) return;
    if (enemy->IsRaid() || enemy->CreateInfo().Line < 0 || (!args.empty() && args[0] != 0)) return;
    Start(enemy->life, TransportTarget(enemy, Cfg().Effect));
    if (args.size() > 1) _remainingCd = static_cast<float>(args[1]) * .001f;
  }

 protected:
  void CreateEffect() override {}

 private:
  // Itself, or the other side of the hit.
  ActorBase* Subject(const DamageData* hit) const {
    if (Cfg().TargetType == EBuffTargetType::Self) return GetActor();
    if (Cfg().TargetType != EBuffTargetType::Target || !hit) return nullptr;
    return BattleManager::GetActor(hit->AttackID == GetActor()->InsID() ? hit->TargetID : hit->AttackID);
  }

  // It ends with the enemy, and the portal by itself.
  static Task<> TransportTarget(ActorEnemyBase* enemy, std::string effect) {
    constexpr float DOOR = .233f, STEP = .5f;
    const Ref<Object> portal = PlayWorldEffect(effect, enemy->WorldPos(), {.duration = 2});
    const auto play = [=](std::string_view clip, bool isLoop) {
      if (Clips* clips = portal ? portal->GetBelow<Clips>() : nullptr) clips->Play(clip, isLoop);
    };
    const auto resize = [=](float share) {
      const float size = enemy->FullSize() * share;
      enemy->object->scale = {std::copysign(size, enemy->object->scale.x), size};
    };
    play("kai", false);
    PlayAudio(EAudio::Portal);
    co_await Seconds(DOOR);
    play("daiji", true);
    co_await Tween::Value(enemy->life, 1, 0, resize).For(STEP).Ease(EEase::InQuad);
    play("guan", false);
    co_await Seconds(DOOR);

    Life between;
    enemy->GoAway(between);  // for a moment, in which whatever flies after him loses him
    const auto& roads = BattleManager::Map().RoadPath();
    const auto line = static_cast<std::size_t>(enemy->CreateInfo().Line);
    if (line < roads.size() && roads[line].Count() > 1) {
      const glm::vec2 start = GetGridPos(roads[line][1]);
      enemy->SetPos(start);
      enemy->SetPath(BattleManager::Map().GetEnemyPath(start, true), true);
      if (portal) portal->position = start;
    }
    play("kai", false);
    co_await Seconds(GameTime::FRAME);
    between.End();
    co_await Seconds(DOOR);
    play("daiji", true);
    co_await Tween::Value(enemy->life, 0, 1, resize).For(STEP).Ease(EEase::OutQuad);
    play("guan", false);
    const glm::vec2 pos = enemy->WorldPos();
    Log::Info("BuffTransport.TransportTarget, enemy: {0} pos: {1}, {2}", enemy->InsID(), pos.x, pos.y);
  }

  float _remainingCd = 0;
};
EXPORT_BUFF(BuffTransport)
