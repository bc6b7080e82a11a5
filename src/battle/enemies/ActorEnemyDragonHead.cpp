#include <glm/geometric.hpp>

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffDuration.h"
#include "battle/enemies/ActorEnemyDragon.h"
#include "battle/enemies/EnemyStates.h"
#include "config/ConstValue.h"
#include "config/Skills.h"
#include "engine/Time.h"

namespace {
constexpr int PUSH = 5010101;     // refused near the home
constexpr float AT_HOLE = .01f;   // shares of the road: who is not further is not out yet ...
constexpr float AT_HOME = .999f;  // ... and who is has arrived
constexpr std::size_t MOST_CLACKS = 8;

class DragonState : public EnemyState {
 public:
  DragonState(ActorEnemyDragonHead& dragon, EEnemyState self, EEnemyState next)
      : EnemyState(dragon, self, next, "daiji"), _dragon(dragon) {}

 protected:
  void OnEnter(const EnemyOrder&) override { _dragon.PlayAnim(AnimName(), true); }
  bool CloseGap() {
    if (!_dragon.CheckBack()) return false;
    _dragon.Goto(EEnemyState::Back);
    return true;
  }
  ActorEnemyDragonHead& _dragon;
};

// Along the road, with all his balls behind him.
class DragonStateMove final : public DragonState {
 public:
  explicit DragonStateMove(ActorEnemyDragonHead& dragon) : DragonState(dragon, EEnemyState::Move, EEnemyState::Idle) {}

 protected:
  void OnUpdate() override {
    if (CloseGap()) return;
    const float way = _dragon.MoveSpeed() * GameTime::Delta();
    _dragon.SetProgress(_dragon.Progress() + way / _dragon.PathLength(), false);
    if (_dragon.Progress() > AT_HOME) GotoNext();
  }
};

// At the home: only here his skills count down.
class DragonStateIdle final : public DragonState {
 public:
  explicit DragonStateIdle(ActorEnemyDragonHead& dragon) : DragonState(dragon, EEnemyState::Idle, EEnemyState::None) {}

 protected:
  void OnUpdate() override { CloseGap(); }
};

// Back until the line is whole again.
class DragonStateBack final : public DragonState {
 public:
  explicit DragonStateBack(ActorEnemyDragonHead& dragon) : DragonState(dragon, EEnemyState::Back, EEnemyState::Move) {}

 protected:
  void OnEnter(const EnemyOrder& order) override {
    DragonState::OnEnter(order);
    _isSent = order.backSpeed > 0;
    _backTo = _isSent ? order.backTo : _dragon.GetBackTo();
    _backSpeed = _isSent ? order.backSpeed : ConstValue::DragonBackSpeed;
  }
  void OnUpdate() override {
    // Who was sent back goes at least as far as that.
    if (_dragon.CheckBack()) _backTo = _isSent ? std::min(_backTo, _dragon.GetBackTo()) : _dragon.GetBackTo();
    if (!_dragon.DoBack(_backTo, _backSpeed * GameTime::Delta())) return;
    if (!_isSent) Start(_dragon.life, _dragon.Meet());
    GotoNext();
  }

 private:
  float _backTo = 0, _backSpeed = 0;
  bool _isSent = false;
};

// The place towards `to` after a step.
float Towards(float from, float to, float step) {
  return from < to ? std::min(from + step, to) : std::max(from - step, to);
}
}  // namespace

void ActorEnemyDragonHead::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _listBody.clear();
  hasMore = _rages = false;
  _held.clear();
  ActorEnemyDragon::Show(cfgID, insID, pos, rot);
  CheckBuff();
}

void ActorEnemyDragonHead::CreateStateMachine() {
  if (_machine.GetState(EEnemyState::Move)) {
    _machine.ForceOutAll();
  } else {
    _machine.AddState(std::make_unique<EnemyStateAtk>(*this));
    _machine.AddState(std::make_unique<DragonStateIdle>(*this));
    _machine.AddState(std::make_unique<EnemyStateDead>(*this));
    _machine.AddState(std::make_unique<DragonStateMove>(*this));
    _machine.AddState(std::make_unique<DragonStateBack>(*this));
  }
  _machine.Goto(EEnemyState::Move);
}

// Near the home he feels the fire, and his row says what that does to him.
void ActorEnemyDragonHead::OnUpdate() {
  _machine.Update();
  ActorEnemyDragon::OnUpdate();
  // What lies behind his face tells no health.
  constexpr float FACE = .5f;
  const glm::vec2 face = object->position + glm::vec2{0, .13f};
  for (const auto& body : _listBody)
    if (body) body->HpBarScale = glm::distance(body->HeadPos(), face) < FACE ? 0.f : 1.f;
  const bool isNear = PathLength() * (1 - Progress()) < ConstValue::DragonInvalidDistance;
  for (int buff : Cfg().Buffs)
    if (const bool has = GetBuff(buff); isNear && !has)
      AddBuff(buff);
    else if (!isNear && has)
      RemoveBuff(buff);
}

ActorBase* ActorEnemyDragonHead::GetTarget() { return BattleManager::Home(); }

// ---- the line

void ActorEnemyDragonHead::AddBody(ActorEnemyDragon& body) {
  body.SetHead(this);
  body.SetNoControl(_rages);
  _listBody.emplace_back(&body);
}

bool ActorEnemyDragonHead::IsClean() const {
  return std::none_of(_listBody.begin(), _listBody.end(), [](const auto& body) { return body && body->Hp() > 0; });
}

double ActorEnemyDragonHead::GetLeftHP() const {
  double sum = 0;
  for (const auto& body : _listBody)
    if (body) sum += body->Hp();
  return sum;
}

bool ActorEnemyDragonHead::CanCreateBody() const {
  return std::all_of(_listBody.begin(), _listBody.end(),
                     [](const auto& body) { return !body || body->Progress() > AT_HOLE; });
}

// One behind the other. Who has just come out of the hole runs after those before him.
void ActorEnemyDragonHead::SetProgress(float share, bool onlySelf) {
  ActorEnemyDragon::SetProgress(share, onlySelf);
  if (onlySelf) return;
  const float run = ConstValue::DragonBackSpeed * GameTime::Delta();
  float place = Progress() - UseProgress();
  for (const auto& body : _listBody) {
    if (!body) continue;
    if (place <= body->Progress() + run) body->hasJoined = true;
    body->SetProgress(body->hasJoined ? place : body->Progress() + run, false);
    place = body->Progress() - body->UseProgress();
  }
}

void ActorEnemyDragonHead::GotoBack(float share, float speed) {
  _machine.ForceGoto(EEnemyState::Back, {.backTo = std::min(share, Progress()), .backSpeed = speed});
}

// He is so long that many hold him at once, and together they would stop him for good: all of a kind count as one.
std::shared_ptr<Life> ActorEnemyDragonHead::Hold(float share) {
  std::weak_ptr<Life>& kind = _held[share];
  std::shared_ptr<Life> held = kind.lock();
  if (!held) kind = held = ActorEnemyBase::Hold(share);
  return held;
}

bool ActorEnemyDragonHead::CheckBack() {
  bool isShorter = false;
  for (std::size_t i = _listBody.size(); i-- > 0;) {
    if (_listBody[i] && _listBody[i]->Hp() > 0) continue;
    _listBody.erase(_listBody.begin() + static_cast<std::ptrdiff_t>(i));
    _gap = i;
    isShorter = true;
  }
  return isShorter && (hasMore || !_listBody.empty());
}

// The last one of the line stays where it is, and those before it come back to it. Without anybody in line he goes to
// meet those who still come.
float ActorEnemyDragonHead::GetBackTo() const {
  float place = -1;
  for (std::size_t i = _listBody.size(); i-- > 0;)
    if (const ActorEnemyDragon* body = _listBody[i].Get(); body && body->hasJoined && body->Progress() > AT_HOLE)
      place = place < 0 ? body->Progress() : place + body->UseProgress();
  return place < 0 ? 0 : std::min(place + UseProgress(), 1.f);
}

bool ActorEnemyDragonHead::DoBack(float backTo, float step) {
  const auto move = [step](ActorEnemyDragon& piece, float to) {
    if (piece.Progress() == to) return true;
    piece.SetProgress(Towards(piece.Progress(), to, step), true);
    return false;
  };
  bool isInPlace = move(*this, backTo);
  float place = std::max(0.f, backTo - UseProgress());
  for (const auto& body : _listBody) {
    if (!body) continue;
    isInPlace = (move(*body.Get(), place) || !body->hasJoined) && isInPlace;
    place = std::max(0.f, place - body->UseProgress());
  }
  return isInPlace;
}

// From the gap to the head each ball bumps into the one before it.
Task<> ActorEnemyDragonHead::Meet() {
  PlayAudio(EAudio::Clack);
  for (std::size_t at = _gap, n = 0; at-- > 0 && n < MOST_CLACKS; ++n) {
    if (at < _listBody.size() && _listBody[at]) _listBody[at]->Clack();
    co_await Seconds(.03);
  }
}

// ---- his rage

BuffBase* ActorEnemyDragonHead::AddBuff(int id, DamageData* hit, float seconds) {
  if (id == PUSH && PathLength() * (1 - Progress()) < ConstValue::DragonInvalidDistance) return nullptr;
  // A ball may become a sheep, but he is a boss.
  if (const BuffCfg* row = BuffConfig::Get(id); row && row->EffectType == EBuffEffectType::Palsy) return nullptr;
  const int insID = InsID();
  BuffBase* buff = ActorEnemyBase::AddBuff(id, hit, seconds);
  if (InsID() != insID) return nullptr;
  CheckBuff();
  return buff;
}

void ActorEnemyDragonHead::RemoveBuff(int id) {
  const int insID = InsID();
  ActorEnemyBase::RemoveBuff(id);
  if (InsID() == insID) CheckBuff();
}

void ActorEnemyDragonHead::CheckBuff() {
  bool rages = false, hurries = false;
  for (const auto& buff : GetAllBuff()) {
    rages = rages || dynamic_cast<const BuffIgnoreControl*>(buff.get());
    const auto* speed = dynamic_cast<const BuffSpeed*>(buff.get());
    hurries = hurries || (speed && speed->IsSpeedUp());
  }
  const std::string walk = std::string(rages ? "baozou" : "daiji") + (hurries ? "2" : rages ? "1" : "");
  const std::string strike = std::string(rages ? "baozou_attack" : "attack") + (hurries ? "2" : "1");
  if (_machine.GetState(EEnemyState::Atk)->AnimName() != strike || _rages != rages) {
    for (EEnemyState state : {EEnemyState::Idle, EEnemyState::Move, EEnemyState::Back})
      _machine.GetState(state)->SetAnimName(walk);
    _machine.GetState(EEnemyState::Atk)->SetAnimName(strike);
    PlayStateAnim();
  }
  if (steam) steam->SetActive(rages);
  if (std::exchange(_rages, rages) == rages) return;
  for (const auto& body : _listBody)
    if (body) body->SetNoControl(rages);
}

EXPORT_CLASS(ActorEnemyDragonHead)
