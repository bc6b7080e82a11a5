#include "config/ConstValue.h"
#include "engine/Image.h"
#include "engine/InputField.h"
#include "engine/Text.h"
#include "player/BagModule.h"
#include "player/PlayerModule.h"
#include "player/ProfileData.h"
#include "player/RedManager.h"
#include "services/native/StandIn.h"
#include "tests/ui/WindowTest.h"

class UIChangeHeadPop;
class UIChangeNamePop;
class UIProfilePop;

namespace {
// The profile of a player to whom two more pictures are open.
class ProfileWindows : public WindowTest {
 protected:
  ProfileWindows() : WindowTest(7) {
    ConstValue::NameLengthLimit = 12;
    ConstValue::RenameCost = {2, 100};
    Korvo::StandIn::Instance().userId = "c03ccfbe-e1f23456";
    Open<UIProfilePop>(ProfileData::GenerateSelfData(ELevelMode::Normal, 7));
  }
  static std::string TextOf(std::string_view path) { return Scene::Find(path)->Get<Text>()->text; }
  void Write(std::string_view name) {
    Tap("UIChangeNamePop/Content/plate/input");
    while (!InputField::Focused()->text.empty()) InputField::Press(EEditKey::Backspace);
    InputField::Type(name);
    InputField::Press(EEditKey::Enter);
  }
};

TEST_F(ProfileWindows, ShowAnotherFaceOnlyOnceItIsApplied) {
  EXPECT_EQ(TextOf("UIProfilePop/Content/card/who/name/playerName"), "Player23456");
  EXPECT_EQ(TextOf("UIProfilePop/Content/card/facts/best/level"), "7-5");
  EXPECT_EQ(TextOf("UIProfilePop/Content/card/facts/stars/star"), "21");
  EXPECT_FALSE(IsSeen("UIProfilePop/Content/card/facts/vip"));
  EXPECT_EQ(TextOf("UIProfilePop/Content/scroll/content/towers/cards/tower_0/level/text"), "Lv 1");
  EXPECT_TRUE(IsSeen("UIProfilePop/Content/scroll/content/towers/cards/tower_0/level"));
  const Image* face = Scene::Find("UIProfilePop/Content/card/head/avatar")->Get<Image>();
  const std::string before = face->sprite;

  Tap("UIProfilePop/Content/card/head");
  const std::string heads = "UIChangeHeadPop/Content/", items = heads + "scroll/items/";
  EXPECT_TRUE(IsSeen(heads + "applied"));
  Tap(items + "head_6");  // locked
  EXPECT_TRUE(IsSeen(heads + "lock"));
  EXPECT_FALSE(IsSeen(heads + "btn_apply"));
  Tap(items + "head_1");
  EXPECT_EQ(PlayerModule::Instance().HeadId(), 0);
  EXPECT_EQ(face->sprite, before);
  Tap(heads + "btn_apply");
  EXPECT_EQ(PlayerModule::Instance().HeadId(), 2) << "the first of those that are open";
  EXPECT_NE(face->sprite, before);
  EXPECT_TRUE(IsSeen(heads + "applied"));
  EXPECT_TRUE(IsSeen(items + "head_1/applied"));

  Tap(heads + "tabs/frames");
  EXPECT_FALSE(IsSeen(items + "head_0"));
  EXPECT_TRUE(IsSeen(items + "frame_0/applied"));
  EXPECT_TRUE(IsSeen(heads + "head/frame"));
}

TEST_F(ProfileWindows, PointAtANewPictureUntilItWasTouched) {
  const RedManager& red = RedManager::Instance();
  for (const char* head : {"head_1", "head_2"}) {
    EXPECT_TRUE(red.GetRed(ERedType::PROFILE)) << head;
    Tap("UIProfilePop/Content/card/head");
    Tap(std::string("UIChangeHeadPop/Content/scroll/items/") + head);
    Tap("UIChangeHeadPop/Content/btn_close");
  }
  EXPECT_FALSE(red.GetRed(ERedType::PROFILE));
}

TEST_F(ProfileWindows, TakeTheFirstNameForFreeAndThenAPrice) {
  Tap("UIProfilePop/Content/card/who/name/btn_name");
  const std::string pop = "UIChangeNamePop/Content/";
  Write("Player23456");
  Tap(pop + "btn_free");
  EXPECT_TRUE(UIManager::IsOpen<UIChangeNamePop>()) << "that is his name already";
  Write("Ann Lee");
  Tap(pop + "btn_free");
  EXPECT_EQ(PlayerModule::Instance().Name(), "Player23456");
  Write("AnnLeeAndAllHerTowers");
  Tap(pop + "btn_free");
  EXPECT_EQ(PlayerModule::Instance().Name(), "AnnLeeAndAll");
  EXPECT_EQ(TextOf("UIProfilePop/Content/card/who/name/playerName"), "AnnLeeAndAll");
  EXPECT_FALSE(UIManager::IsOpen<UIChangeNamePop>());

  Tap("UIProfilePop/Content/card/who/name/btn_name");
  EXPECT_FALSE(IsSeen(pop + "btn_free"));
  Write("Ann");
  const int gems = static_cast<int>(BagModule::Instance().GetPropNum(BagModule::DIAMOND));
  BagModule::Instance().UseProp(BagModule::DIAMOND, gems);
  Tap(pop + "btn_cost");
  EXPECT_EQ(PlayerModule::Instance().Name(), "AnnLeeAndAll") << "there is nothing to pay with";
  UIManager::CloseAll();
  BagModule::Instance().AddProp(BagModule::DIAMOND, 130);
  Open<UIChangeNamePop>();
  Write("Ann");
  Tap(pop + "btn_cost");
  EXPECT_EQ(PlayerModule::Instance().Name(), "Ann");
  EXPECT_EQ(BagModule::Instance().GetPropNum(BagModule::DIAMOND), 30);
}

TEST_F(ProfileWindows, LetNobodyChangeSomebodyElse) {
  Open<UIProfilePop>(ProfileData{.ID = "else", .Name = "Bob\n", .Heroes = {{1, 3}, {999, 1}}});
  const std::string card = "UIProfilePop/Content/card/";
  EXPECT_EQ(TextOf(card + "who/name/playerName"), "Bob");
  for (const char* own : {"who/name/btn_name", "who/btn_copy", "head/sign"}) EXPECT_FALSE(IsSeen(card + own)) << own;
  Pointer::Tap(*Scene::Find(card + "head"));
  PlayerModule::Instance().ChangeName("Ann");
  game.Run(.5f);
  EXPECT_FALSE(UIManager::IsOpen<UIChangeHeadPop>());
  EXPECT_EQ(TextOf(card + "who/name/playerName"), "Bob");
  EXPECT_FALSE(IsSeen("UIProfilePop/Content/scroll/content/towers"));
  EXPECT_FALSE(IsSeen("UIProfilePop/Content/scroll/content/heroes/cards/hero_1")) << "nobody knows that one";

  Open<UIProfilePop>(ProfileData());
  EXPECT_FALSE(UIManager::IsOpen<UIProfilePop>());
}
}  // namespace
