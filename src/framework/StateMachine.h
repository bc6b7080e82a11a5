#pragma once
#include <cassert>
#include <memory>
#include <string>
#include <vector>

// What an actor does until something else is asked of it. Each kind of actor has an enum of its states, in which 0 is
// None, and may hand something to the state that is entered:
//
//   struct HeroOrder { glm::vec2 to; const DamageData* hit = nullptr; };
//   class HeroStateMove final : public StateBase<EHeroState, HeroOrder> { ... };
//
// Hooks may go to another state and remove states at any time.
struct NoOrder {};
template <class E, class Order = NoOrder>
class StateMachine;

template <class E, class Order = NoOrder>
class StateBase {
 public:
  StateBase(E self, E next) : _state(self), _nextState(next) {}
  virtual ~StateBase() = default;

  E State() const { return _state; }
  bool InUse() const { return _inUse; }  // from entered to left
  const std::string& AnimName() const { return _animName; }
  virtual void SetAnimName(std::string animName) { _animName = std::move(animName); }
  void SetNext(E next) { _nextState = next; }
  void GotoNext(const Order& order = {}) { _machine->Goto(_nextState, order); }

 protected:
  virtual void OnEnter(const Order&) {}
  virtual void OnOut() {}
  virtual void OnUpdate() {}

 private:
  friend class StateMachine<E, Order>;
  const E _state;
  E _nextState;
  StateMachine<E, Order>* _machine = nullptr;
  bool _inUse = false, _isRegistered = false;
  std::string _animName;
};

template <class E, class Order>
class StateMachine {
 public:
  using StateType = StateBase<E, Order>;

  // The states of an actor who begins a new life: made the first time, all of them left, the first one entered. Each is
  // made with the actor and whatever else is handed over.
  template <class... States, class... A>
  void Begin(A&&... with) {
    if (_states.empty())
      (AddState(std::make_unique<States>(with...)), ...);
    else
      ForceOutAll();
    Goto(_states.front()->_state);
  }
  void AddState(std::unique_ptr<StateType> state) {
    assert(!GetState(state->State()));
    state->_machine = this;
    state->_isRegistered = true;
    _states.push_back(std::move(state));
  }
  // It can no longer be entered; if it is current, it stays so until another one is.
  void RemoveState(E type) {
    if (StateType* state = GetState(type)) state->_isRegistered = false;
  }
  StateType* GetState(E type) const {
    for (const auto& state : _states)
      if (state->_isRegistered && state->_state == type) return state.get();
    return nullptr;
  }
  std::vector<StateType*> AllState() const {  // that can be entered, in the order in which they were added
    std::vector<StateType*> all;
    for (const auto& state : _states)
      if (state->_isRegistered) all.push_back(state.get());
    return all;
  }
  E CurState() const { return _curState ? _curState->_state : E{}; }

  // Ignored for the current state and for one that nobody added.
  void Goto(E type, const Order& order = {}) {
    if (!_curState || _curState->_state != type) ForceGoto(type, order);
  }
  // Leaves and enters the current state anew.
  void ForceGoto(E type, const Order& order = {}) {
    StateType* next = GetState(type);
    if (!next) return;
    if (_curState) Leave(*_curState);
    _curState = next;
    next->_inUse = true;
    next->OnEnter(order);
  }
  // Leaves all states, also those that were never entered, so that the actor can be used again.
  void ForceOutAll() {
    for (std::size_t i = 0, n = _states.size(); i < n; ++i)
      if (_states[i]->_isRegistered) Leave(*_states[i]);
    _curState = nullptr;
  }
  void SetNext(E target, E next) {
    if (StateType* state = GetState(target)) state->SetNext(next);
  }
  void Update() {
    if (_curState) _curState->OnUpdate();
  }

 private:
  static void Leave(StateType& state) {
    state._inUse = false;
    state.OnOut();
  }

  StateType* _curState = nullptr;
  std::vector<std::unique_ptr<StateType>> _states;  // removed ones as well: their own function may be running
};
