#include "framework/DataBase.h"

#include <gtest/gtest.h>

#include "tests/support/Game.h"

namespace {
struct Heard {
  int inits = 0, changes = 0;
};
Heard heard;

class Second;
class First : public DataBase<First> {
 public:
  void Init() override;
};
class Second : public DataBase<Second> {
 public:
  void Init() override { first = &First::Instance(); }
  First* first = nullptr;
};
void First::Init() {
  ++heard.inits;
  EXPECT_EQ(Second::Instance().first, this) << "modules reach each other while they start";
  AddListener<EGameEvent::PropChange>([](std::span<const int> props) { heard.changes += props[0]; });
  AddListener<EGameEvent::PropChange>([] { ADD_FAILURE() << "a second handler for the same event"; });
}

struct Keeper : Singleton<Keeper> {
  Keeper() : self(&Instance()) {}
  ~Keeper() { ++gone; }
  Keeper* self;
  inline static int gone = 0;
};

class MonoThing : public MonoSingleton<MonoThing> {};
}  // namespace
EXPORT_CLASS(MonoThing)
EXPORT_MODULE(First)
EXPORT_MODULE(Second)
namespace {

void ChangeProp() {
  const int props[] = {5};
  GlobalEvent::DispatchEvent<EGameEvent::PropChange>(props);
}

TEST(DataBase, AModuleIsMadeOnceAndListensOnce) {
  heard = {};
  {
    Game game;
    EXPECT_EQ(&First::Instance(), &First::Instance());
    EXPECT_EQ(heard.inits, 1);
    ChangeProp();
    EXPECT_EQ(heard.changes, 5);
    First::Instance().RemoveListener(EGameEvent::PropChange);
    ChangeProp();
    EXPECT_EQ(heard.changes, 5);
    First::Instance().Init();
    ChangeProp();
    EXPECT_EQ(heard.changes, 10);
  }
  ChangeProp();
  EXPECT_EQ(heard.changes, 10) << "a module that is gone hears nothing";
}

TEST(Singleton, IsKnownWhileItIsMade) {
  Game game;
  EXPECT_EQ(Keeper::Instance().self, &Keeper::Instance());
  Keeper::gone = 0;
  game.Restart();
  EXPECT_EQ(Keeper::gone, 1);
}

TEST(MonoSingleton, GetsANewObjectWhenTheOldOneIsDestroyed) {
  Game game;
  Object* first = MonoThing::Instance().object;
  EXPECT_EQ(first->Name(), "MonoThing");
  EXPECT_EQ(MonoThing::Instance().object, first);
  first->Destroy();
  game.Run(0.1f);
  EXPECT_EQ(MonoThing::Instance().object->Name(), "MonoThing");
  EXPECT_EQ(Scene::Root()->Children().size(), 1u);
}
}  // namespace
