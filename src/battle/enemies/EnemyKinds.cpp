#include "battle/enemies/ActorEnemyFlame.h"
#include "battle/enemies/EnemyStates.h"

EXPORT_CLASS(ActorEnemyFlame)

// One of several forms that follow each other and share one health. Its row's Args name its clips: to attack, to walk,
// to rest and to come to be; without any it grows like others and leaves no puff.
class ActorEnemyChange final : public ActorEnemyBase {
 public:
  void Show(int cfgID, int insID, glm::vec2 pos, float rot) override {
    ActorEnemyBase::Show(cfgID, insID, pos, rot);
    double all = 0;
    for (int form : Cfg().ChangeOrder)
      if (const MonsterCfg* row = MonsterConfig::Get(form)) all += row->HP;
    if (all > 0) _hp = _hpMax = _initMaxHp = all;
  }
  void SetPath(std::span<const glm::vec2> path, bool forceMove) override {
    if (std::exchange(_isNew, false)) return _machine.ForceGoto(EEnemyState::Create);
    ActorEnemyBase::SetPath(path, forceMove);
  }

 protected:
  void CreateStateMachine() override {
    _machine.Begin<EnemyStateIdle, EnemyStateMove, EnemyStateDead, EnemyStateAtk, EnemyStateGiddy, EnemyStateCreate>(
        *this);
    constexpr EEnemyState NAMED[] = {EEnemyState::Atk, EEnemyState::Move, EEnemyState::Idle, EEnemyState::Create};
    constexpr std::string_view USUAL[] = {"attack", "walk", "daiji", ""};
    const std::vector<std::string> names = SplitText(Cfg().Args, '|');
    for (std::size_t i = 0; i < std::size(NAMED); ++i)
      _machine.GetState(NAMED[i])->SetAnimName(i < names.size() ? names[i] : std::string(USUAL[i]));
    _isNew = names.size() > 3;
    _growTime = Cfg().Args.empty() ? 1 : 0;
    _machine.ForceGoto(EEnemyState::Idle);
  }
  void PlayDeathEffect() override {
    if (!Cfg().Args.empty()) ActorEnemyBase::PlayDeathEffect();
  }

 private:
  bool _isNew = false;
};
EXPORT_CLASS(ActorEnemyChange)
