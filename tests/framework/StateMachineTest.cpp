#include "framework/StateMachine.h"

#include <gtest/gtest.h>

namespace {
enum class EMood { None, Idle, Walk, Fight };
struct Order {
  int to = 0;
};

class StateMachineTest : public testing::Test {
 protected:
  struct Mood : StateBase<EMood, Order> {
    Mood(EMood self, EMood next, std::string& log) : StateBase(self, next), log(log) {}
    void OnEnter(const Order& order) override { log += fmt::format("+{}:{} ", int(State()), order.to); }
    void OnOut() override { log += fmt::format("-{} ", int(State())); }
    void OnUpdate() override {
      if (onUpdate) onUpdate();
    }
    std::string& log;
    std::function<void()> onUpdate;
  };
  StateMachineTest() {
    machine.AddState(std::make_unique<Mood>(EMood::Idle, EMood::Walk, log));
    machine.AddState(std::make_unique<Mood>(EMood::Walk, EMood::Walk, log));
  }
  std::string Log() { return std::exchange(log, {}); }

  std::string log;
  StateMachine<EMood, Order> machine;
};

TEST_F(StateMachineTest, GoesFromStateToState) {
  EXPECT_EQ(machine.CurState(), EMood::None);
  machine.Update();
  machine.Goto(EMood::Idle, {3});
  machine.Goto(EMood::Idle);
  machine.Goto(EMood::Fight);
  machine.ForceGoto(EMood::Fight);
  EXPECT_EQ(Log(), "+1:3 ") << "the current state and an unknown one change nothing";
  EXPECT_TRUE(machine.GetState(EMood::Idle)->InUse());
  machine.ForceGoto(EMood::Idle, {4});
  EXPECT_EQ(Log(), "-1 +1:4 ");
  machine.GetState(EMood::Idle)->GotoNext({5});
  machine.GetState(EMood::Walk)->GotoNext();
  EXPECT_EQ(Log(), "-1 +2:5 ");
  machine.SetNext(EMood::Walk, EMood::Idle);
  machine.GetState(EMood::Walk)->GotoNext();
  EXPECT_EQ(machine.CurState(), EMood::Idle);
  Log();
  machine.ForceOutAll();
  EXPECT_EQ(Log(), "-1 -2 ");
  EXPECT_EQ(machine.CurState(), EMood::None);
}

TEST_F(StateMachineTest, AStateMayRemoveItselfWhileItRuns) {
  auto* idle = static_cast<Mood*>(machine.GetState(EMood::Idle));
  idle->onUpdate = [&] {
    machine.RemoveState(EMood::Idle);
    idle->GotoNext();
  };
  machine.Goto(EMood::Idle);
  machine.Update();
  machine.Goto(EMood::Idle);
  EXPECT_EQ(Log(), "+1:0 -1 +2:0 ");
  EXPECT_EQ(machine.GetState(EMood::Idle), nullptr);
  EXPECT_EQ(machine.AllState(), std::vector{machine.GetState(EMood::Walk)});
}
}  // namespace
