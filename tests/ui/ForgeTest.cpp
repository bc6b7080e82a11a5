#include "engine/Template.h"
#include "tests/ui/WindowTest.h"
#include "ui/menus/ComposeItem.h"

class UITowerStepsWindow;

namespace {
class Forge : public WindowTest {
 protected:
  Forge() : WindowTest(9) {}
};

TEST_F(Forge, ATowerStepsUpEachTimeItsWindowOpens) {
  const std::string pop = "UITowerStepsWindow/";
  glm::vec2 left{};
  for (int time = 0; time < 2; ++time) {
    UIManager::OpenPop<UITowerStepsWindow>(TowerData{.TowerId = 3, .Level = 7, .Unlock = true, .Quality = 2});
    game.Run(.1f);
    const Object& card = *Scene::Find(pop + "animaPanel/cards/left");
    if (time == 0) left = card.position;
    EXPECT_NEAR(card.position.x, left.x, 30);
    EXPECT_TRUE(IsSeen(pop + "tower/mask"));
    EXPECT_FALSE(IsSeen(pop + "attrView"));
    game.Run(2);
    EXPECT_FALSE(IsSeen(pop + "tower/mask"));
    EXPECT_FALSE(IsSeen(pop + "animaPanel"));
    Tap(pop + "attrView/btn_close");
    EXPECT_FALSE(UIManager::IsOpen("UITowerStepsWindow"));
  }
}

TEST_F(Forge, ThreeOfAKindGoTogether) {
  const TowerData towers[] = {{.TowerId = 7, .Quality = 2}, {.TowerId = 7, .Quality = 2}, {.TowerId = 7, .Quality = 2},
                              {.TowerId = 7, .Quality = 2}, {.TowerId = 7, .Quality = 3}, {.TowerId = 5, .Quality = 2}};
  std::vector<const TowerData*> selected;
  std::vector<ComposeItem*> items;
  for (const TowerData& tower : towers) {
    items.push_back(Instantiate("ComposeItem")->Get<ComposeItem>());
    items.back()->SetData(tower, selected);
  }
  const auto toggle = [&](int item) { return items[static_cast<std::size_t>(item)]->object->GetBelow<Toggle>(); };
  const auto open = [&] {
    std::string all;
    for (int i = 0; i < 6; ++i) all += toggle(i)->interactable ? 'o' : '-';
    return all;
  };
  toggle(0)->SetOn(true);
  EXPECT_EQ(open(), "oooo--") << "others are another kind or quality";
  toggle(1)->SetOn(true);
  toggle(2)->SetOn(true);
  EXPECT_EQ(selected, (std::vector{&towers[0], &towers[1], &towers[2]}));
  EXPECT_EQ(open(), "ooo---") << "three are enough";
  toggle(1)->SetOn(false);
  EXPECT_EQ(open(), "oooo--");
  toggle(0)->SetOn(false);
  toggle(2)->SetOn(false);
  EXPECT_EQ(open(), "oooooo");
  EXPECT_TRUE(selected.empty());
}
}  // namespace
