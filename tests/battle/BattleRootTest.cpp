#include "battle/core/BattleRoot.h"

#include <gtest/gtest.h>

#include "battle/board/BattleMap.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleManager.h"
#include "battle/core/CameraShake.h"
#include "battle/field/ActorWall.h"
#include "battle/flow/BattleModeBase.h"
#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
class BattleCamera : public testing::Test {
 protected:
  BattleCamera() {
    OpenTables();
    BattleManager::Init();
    BattleManager::Start(EBattleType::Main, 1);
    game.Run(2);
  }
  ~BattleCamera() override {
    BattleManager::Out();
    Screen::SetWindow(Screen::SMALLEST);
  }
  static Camera& Scene() { return *BattleRoot::Instance().sceneCamera; }
  static Rect Seen() { return Rect::Around(Scene().object->position, Scene().HalfView() * 2.f); }
  static bool IsInside(const Rect& inner, const Rect& outer) {
    return outer.Contains(inner.min) && outer.Contains(inner.max);
  }
  // At its upper and its lower edge the ground is reflected.
  static Rect Ground() {
    Rect ground = BattleRoot::Instance().sprMap->Bounds();
    const float height = ground.Size().y;
    ground.min.y -= height;
    ground.max.y += height;
    return ground;
  }
  Game game;
};

TEST_F(BattleCamera, TheBoardEndsBeforeItsUpperAndRightEdge) {
  const Rect board = BattleManager::Map().BattleRect();
  EXPECT_TRUE(BattleRoot::InRect(board.min));
  for (const glm::vec2 edge : {glm::vec2{board.max.x, 0}, {0, board.max.y}}) {
    EXPECT_FALSE(BattleRoot::InRect(edge));
    EXPECT_EQ(BattleRoot::ClampPos(edge), edge);
  }
}

TEST_F(BattleCamera, RestsWhereItWasOnceItWasShaken) {
  BattleManager::Continue();
  game.Run(1);
  const glm::vec2 resting = Scene().object->position;
  BattleRoot::Instance().Shake();
  float most = 0;
  for (int frame = 0; frame < 15; ++frame) {
    game.Run(1 / 60.f);
    most = std::max(most, glm::distance(Scene().object->position, resting));
  }
  EXPECT_GT(most, .02f);
  EXPECT_LE(most, .15f);
  game.Run(.2f);
  EXPECT_EQ(Scene().object->position, resting);
}

TEST_F(BattleCamera, IsShakenForAsLongAsAsked) {
  CameraShake shake;
  shake.Shake(Scene(), .1f, .5f);
  const auto moves = [&] {
    const glm::vec2 before = Scene().object->position;
    game.Run(1 / 60.f);
    shake.OnUpdate();
    return Scene().object->position != before;
  };
  EXPECT_TRUE(moves());
  for (int frame = 0; frame < 30; ++frame) moves();
  EXPECT_FALSE(moves());
}

// All that is used can be seen above the panels, on every phone, and never the end of the ground.
TEST_F(BattleCamera, FramesTheBoard) {
  constexpr int ARCHER = 40101, LAST_ROW = 139;
  BattleManager::BattleMode()->buildings.CreateBuilding({.id = ARCHER, .index = LAST_ROW});
  for (glm::vec2 window : {glm::vec2{720, 1280}, glm::vec2{1080, 2400}, glm::vec2{768, 1024}}) {
    SCOPED_TRACE(fmt::format("{} x {}", window.x, window.y));
    Screen::SetWindow(window);
    for (EBattleState state : {EBattleState::Building, EBattleState::Battle}) {
      BattleView::Instance().SetCameraPos(state);
      game.Run(1);
      EXPECT_TRUE(IsInside(BattleManager::Map().ViewRect(), Seen()));
      EXPECT_TRUE(IsInside(Seen(), Ground()));
      if (state == EBattleState::Building)
        EXPECT_FALSE(BattleStandby::Instance().CheckInStandby(GetGridPos(LAST_ROW))) << "the tray covers it";
    }
  }
}

// Where the road goes through the uppermost row a boss must not stand behind the bars.
TEST_F(BattleCamera, LeavesRoomForABossBelowTheNotch) {
  Rect board = BattleManager::Map().BattleRect();
  board.min.y += 4 * GRID_SIZE;
  Screen::SetWindow({1179, 2556});
  Screen::SetUnsafe({.top = 177, .bottom = 102});
  BattleManager::Continue();
  game.Run(1);
  BattleView::Instance().SetCameraPos(EBattleState::Battle, &board);
  game.Run(1);
  EXPECT_GE(BattleView::Seen().max.y, board.max.y + GRID_SIZE);
  EXPECT_TRUE(IsInside(Seen(), Ground()));
  Screen::SetUnsafe({});
}

// A phone is folded, or shares its screen.
TEST_F(BattleCamera, FramesTheBoardAnewWhenTheScreenChanges) {
  constexpr int ARCHER = 40101, LEFT = 63, RIGHT = 71;
  for (int cell : {LEFT, RIGHT}) BattleManager::BattleMode()->buildings.CreateBuilding({.id = ARCHER, .index = cell});
  BattleManager::Continue();
  for (glm::vec2 window : {glm::vec2{1080, 2400}, glm::vec2{768, 1024}}) {
    Screen::SetWindow(window);
    game.Run(1);
    for (int cell : {LEFT, RIGHT})
      EXPECT_TRUE(IsInside(GetGridRectByIndex(cell), Seen())) << window.x << " x " << window.y;
    EXPECT_TRUE(IsInside(Seen(), Ground())) << window.x << " x " << window.y;
  }
}

TEST_F(BattleCamera, FollowsFingersWhileThePlayerBuilds) {
  const glm::vec2 before = Scene().object->position, from{100, 900};
  const glm::vec2 ground = BattleRoot::ScreenToWorldPos(from);
  const auto drag = [&] {
    Pointer::Press(0, from);
    game.Run(.05f);
    Pointer::Move(0, from + glm::vec2{30, 0});
    game.Run(.05f);
    Pointer::Move(0, from + glm::vec2{60, -40});
    game.Run(.05f);
    Pointer::Release(0, from + glm::vec2{60, -40});
    game.Run(.05f);
  };
  drag();
  const glm::vec2 now = BattleRoot::ScreenToWorldPos(from + glm::vec2{60, -40});
  EXPECT_NEAR(now.x, ground.x, .01f) << "the ground stays under the finger";
  EXPECT_NEAR(now.y, ground.y, .01f);

  const float size = Scene().halfHeight;
  Pointer::Wheel(-3);
  game.Run(.05f);
  EXPECT_GT(Scene().halfHeight, size);
  for (int i = 0; i < 100; ++i) {
    Pointer::Wheel(i < 50 ? 10.f : -10.f);
    game.Run(.02f);
    EXPECT_TRUE(IsInside(Seen(), Ground()));
  }

  // However he pushes, the board does not stay behind the tray.
  BattleView::Instance().SetCameraPos(EBattleState::Building);
  game.Run(1);
  const glm::vec2 framed = Scene().object->position;
  Pointer::Press(0, from);
  for (int i = 1; i <= 10; ++i) {
    game.Run(.02f);
    Pointer::Move(0, from - glm::vec2{0, 60 * i});
  }
  game.Run(.02f);
  EXPECT_NE(Scene().object->position, framed);
  Pointer::Release(0, from - glm::vec2{0, 600});
  game.Run(1);
  EXPECT_EQ(Scene().object->position, framed);

  // Two fingers never leave at the same moment; the last one does not take the place of the other.
  const glm::vec2 other = from + glm::vec2{400, 100};
  Pointer::Press(0, from);
  Pointer::Press(1, other);
  for (int i = 1; i <= 5; ++i) {
    Pointer::Move(0, from - glm::vec2{0, 5 * i});
    Pointer::Move(1, other + glm::vec2{0, 5 * i});
    game.Run(.02f);
  }
  const glm::vec2 pinched = Scene().object->position;
  Pointer::Release(1, other);
  Pointer::Move(0, from);
  game.Run(.02f);
  EXPECT_EQ(Scene().object->position, pinched);
  Pointer::Release(0, from);

  BattleManager::Continue();
  game.Run(1);
  const glm::vec2 fight = Scene().object->position;
  drag();
  EXPECT_EQ(Scene().object->position, fight);
  EXPECT_NE(before, fight);
}

// A Rampart of the last fight may still stand on a tower while the player builds.
TEST_F(BattleCamera, LeavesBuildingsBelowCreaturesToTheFinger) {
  constexpr int ARCHER = 40101, FROM = 68, TO = 70;
  ActorBuilding* tower = BattleManager::BattleMode()->buildings.CreateBuilding({.id = ARCHER, .index = FROM});
  BattleView::Instance().SetCameraPos(EBattleState::Building);
  game.Run(1);
  ASSERT_TRUE(BattleManager::CreateWall(GetGridPos(FROM)));
  game.Run(.5f);
  const glm::vec2 view = Scene().object->position;
  const glm::vec2 from = BattleRoot::WorldPosToScreen(GetGridPos(FROM));
  const glm::vec2 to = BattleRoot::WorldPosToScreen(GetGridPos(TO) - ConstValue::BuildingDragOffset);
  ASSERT_FALSE(Pointer::Under(from)->GetAbove<ActorBuilding>()) << "nothing hides it";
  Pointer::Press(0, from);
  for (int i = 1; i <= 10; ++i) {
    game.Run(.05f);
    Pointer::Move(0, from + (to - from) * (static_cast<float>(i) / 10));
  }
  game.Run(.5f);
  EXPECT_EQ(Scene().object->position, view) << "the meadow goes along";
  Pointer::Release(0, to);
  game.Run(1);
  EXPECT_EQ(tower->OffsetIndex(), TO);
}
}  // namespace
