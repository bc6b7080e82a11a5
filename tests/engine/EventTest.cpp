#include "engine/Event.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "tests/support/ExpectLog.h"

enum class ETestEvent { Plain, Hit };
template <>
struct Event<ETestEvent::Hit> {
  using Handler = void(int& damage);
};

namespace {
using Events = EventBus<ETestEvent>;

class EventTest : public testing::Test {
 protected:
  ~EventTest() override { Events::Clear(); }
  // What the handlers wrote since the last time.
  std::string Heard() {
    Events::DispatchEvent<ETestEvent::Plain>();
    return std::exchange(heard, {});
  }
  void Add(const Life& owner, std::string mark, bool once = false) {
    Events::AddEvent<ETestEvent::Plain>(
        owner, [this, mark] { heard += mark; }, once);
  }
  std::string heard;
  Life life;
};

TEST_F(EventTest, HandlersRunInOrderUntilTheirLifeEnds) {
  EXPECT_EQ(Heard(), "");
  {
    Life brief;
    Add(life, "a");
    Add(brief, "b");
    Add(life, "c", true);
    Add(life, "a");
    EXPECT_EQ(Heard(), "abac") << "what is for once comes last";
    EXPECT_EQ(Heard(), "aba") << "c was for once";
  }
  EXPECT_EQ(Heard(), "aa");
  life.End();
  EXPECT_EQ(Heard(), "");
  Add(life, "d");
  EXPECT_EQ(Heard(), "d");
}

TEST_F(EventTest, NobodyGoesOnWithoutMemory) {
  Events::AddEvent<ETestEvent::Plain>(life, [] { std::vector<char>(std::size_t{1} << 60).clear(); });
  EXPECT_DEATH(Heard(), "memory|allocation") << "half a purchase would be stored";
}

TEST_F(EventTest, WhoWaitsForSomethingHearsItOnce) {
  Life other;
  Add(life, "a", true);
  Add(other, "b", true);
  ExpectLog("already existing EventType: Plain");
  Add(life, "a", true);
  EXPECT_EQ(Heard(), "ab");
  Add(life, "a", true);
  EXPECT_EQ(Heard(), "a") << "he may wait again";
}

TEST_F(EventTest, HandlersMayChangeTheListWhileItRuns) {
  Life second;
  Events::AddEvent<ETestEvent::Plain>(life, [&] {
    heard += "1";
    second.End();
    Add(life, "new");
  });
  Add(second, "2");
  Add(life, "3");
  EXPECT_EQ(Heard(), "13") << "what was added waits, what ended is skipped";
  EXPECT_EQ(Heard(), "13new");
}

TEST_F(EventTest, HandlersMayDispatchAgain) {
  int depth = 0;
  Events::AddEvent<ETestEvent::Plain>(life, [&] {
    if (++depth < 3) Events::DispatchEvent<ETestEvent::Plain>();
  });
  Add(life, "x");
  EXPECT_EQ(Heard(), "xxx");
}

TEST_F(EventTest, AFailureEndsOneDispatchAndIsLoggedByName) {
  Add(life, "a");
  bool fails = true;
  Events::AddEvent<ETestEvent::Plain>(life, [&] {
    if (fails) throw std::runtime_error("no luck");
    heard += "b";
  });
  Add(life, "c");
  ExpectLog("Plain  no luck");
  EXPECT_EQ(Heard(), "a");
  fails = false;
  EXPECT_EQ(Heard(), "abc");
}

TEST_F(EventTest, ArgumentsComeBackChanged) {
  Events::AddEvent<ETestEvent::Hit>(life, [](int& damage) { damage /= 2; });
  Events::AddEvent<ETestEvent::Hit>(life, [this] { heard += "hit"; });
  int damage = 10;
  Events::DispatchEvent<ETestEvent::Hit>(damage);
  EXPECT_EQ(damage, 5);
  EXPECT_EQ(heard, "hit");
}
}  // namespace
