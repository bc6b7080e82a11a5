#include "engine/Task.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "tests/support/ExpectLog.h"

namespace {
void Frames(int count) {
  for (int i = 0; i < count; ++i) {
    GameTime::Step();
    Tasks::StepFrame();
    Tasks::StepEndOfFrame();
  }
}
class TaskTest : public testing::Test {
 protected:
  void TearDown() override {
    Tasks::Clear();
    GameTime::Reset();
  }
  Life life;
  std::string said;
};

struct Guard {
  std::string* said;
  ~Guard() { *said += '!'; }
};
Task<int> Add(std::string* said, int a, int b) {
  Guard guard{said};
  co_await Seconds(0.1);
  co_return a + b;
}
Task<> Talk(std::string* said) {
  *said += 'a';
  *said += std::to_string(co_await Add(said, 1, 2));
  co_await NextFrame();
  *said += 'b';
}
Task<> Fail(bool late) {
  if (late) co_await NextFrame();
  throw std::runtime_error("no luck");
}
Task<> Catch(std::string* said) {
  try {
    co_await Fail(true);
  } catch (const std::exception& error) {
    *said += error.what();
  }
}
Task<> Answer(std::string* said, Reply<int> reply) { *said += std::to_string(co_await reply); }

TEST_F(TaskTest, WaitsOnGameTimeAndGivesResults) {
  Start(life, Talk(&said));
  EXPECT_EQ(said, "a") << "runs until its first wait at once";
  Life pause;
  GameTime::Pause(pause, "test");
  Frames(20);
  EXPECT_EQ(said, "a") << "a pause stops game time";
  pause.End();
  Frames(6);
  EXPECT_EQ(said, "a!3");
  Frames(1);
  EXPECT_EQ(said, "a!3b");
  EXPECT_EQ(Tasks::Count(), 0u);
}

TEST_F(TaskTest, EndsWithItsLifeAndCleansUp) {
  Start(life, Talk(&said));
  life.End();
  Frames(1);
  EXPECT_EQ(said, "a!") << "locals of what it waited for are gone, nothing after the wait ran";
  EXPECT_EQ(Tasks::Count(), 0u);
}

TEST_F(TaskTest, ErrorsReachTheWaiterOrTheLog) {
  Start(life, Catch(&said));
  Frames(2);
  EXPECT_EQ(said, "no luck");
  ExpectLog("no luck");
  ExpectLog("no luck");
  Start(life, Fail(false));
  Frames(1);
  EXPECT_EQ(Tasks::Count(), 0u) << "one that never waited is cleaned up as well";
  Start(life, Fail(true));
  Frames(2);
}

TEST_F(TaskTest, FirstAnswerCounts) {
  Reply<int> reply;
  Start(life, Answer(&said, reply));
  Frames(2);
  reply.Set(4);
  reply.Set(5);
  Frames(1);
  EXPECT_EQ(said, "4");
}
}  // namespace
