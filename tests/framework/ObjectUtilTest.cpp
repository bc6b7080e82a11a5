#include "framework/ObjectUtil.h"

#include "config/Texts.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/ScrollView.h"
#include "framework/ResourceManager.h"
#include "framework/WindowBase.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/InterfaceTest.h"
#include "tests/support/KeepTables.h"
#include "tests/support/TemplateTest.h"

namespace {
class ObjectUtilTest : public TemplateTest {};

TEST_F(ObjectUtilTest, AWholeTreeMovesToAnOrder) {
  Object* tree = Make(R"(<Node sorting="Game" order="5"><Node name="a" sorting="Game" order="9"/>
    <Node name="off" sorting="Game" order="2" active="false"/><Node name="plain" order="3"/></Node>)");
  Util::SetRenderOrder(tree, 100);
  const struct {
    const char* name;
    int order;
  } CASES[] = {{"a", 104}, {"off", 97}, {"plain", 3}};
  EXPECT_EQ(tree->order, 100);
  EXPECT_EQ(tree->sorting, SortingOf("Default"));
  EXPECT_EQ(tree->layer, LayerOf("UI"));
  for (const auto& [name, order] : CASES) EXPECT_EQ(tree->Find(name)->order, order) << name;
  Object* plain = Make("<Node/>");
  Util::SetRenderOrder(plain, 7, "Game", "Game");
  EXPECT_EQ(plain->order, 7);
  EXPECT_EQ(plain->sorting, SortingOf("Game"));
  Util::ChangeLayerMask(tree, "Game");
  EXPECT_EQ(tree->layer, LayerOf("UI"));
  EXPECT_EQ(tree->Find("plain")->layer, LayerOf("Game"));
}

TEST_F(ObjectUtilTest, FindsNearestFirst) {
  Object* tree = Make(R"(<Node><Node name="a"><Node name="x"/><Node name="y" pos="1 0"/></Node>
    <Node name="b"><Node name="y" pos="2 0"/></Node><Node name="x" pos="3 0"/></Node>)");
  EXPECT_EQ(Util::FindChild(tree, "x")->position.x, 3) << "its own child before a deeper one";
  EXPECT_EQ(Util::FindChild(tree, "y")->position.x, 1);
  EXPECT_EQ(Util::FindChild(tree, "b/y")->position.x, 2);
  EXPECT_EQ(Util::FindChild(tree, "z"), nullptr);
  EXPECT_EQ(Util::FindChild(tree, "z", true), tree);
}

TEST_F(ObjectUtilTest, RowsAreMadeOnceAndUsedAgain) {
  Object* window = Make(R"(<Node><Image name="sample" pos="5 5" active="false"/><Node name="list"/></Node>)");
  Object* list = window->Find("list");
  const Image* sample = window->Find("sample")->Get<Image>();
  bool isNew = false;
  Image* first = Util::GetCloneItem(0, list, sample, &isNew);
  EXPECT_TRUE(isNew && first->object->IsActive());
  Util::HideTransform(list);
  EXPECT_FALSE(first->object->IsActive());
  EXPECT_EQ(Util::GetCloneItem(0, list, sample, &isNew), first);
  EXPECT_TRUE(!isNew && first->object->IsActive());
  const Image* copy = Util::Clone(sample, "reward_1", 2);
  EXPECT_TRUE(copy->object->IsActive());
  EXPECT_EQ(window->Find("reward_1"), copy->object);
  EXPECT_EQ(copy->object->position, (glm::vec2{0, 0}));
  EXPECT_EQ(copy->object->scale, (glm::vec2{2, 2}));
  Util::DestroyChildren(list);
  game.Run(.02f);
  EXPECT_TRUE(list->Children().empty());
}

TEST_F(ObjectUtilTest, EffectsBeginAnew) {
  OpenContent();
  Object* effect = Make(R"(<Node><Node name="body" Clips.clips="walker" Clips.play="daiji"/>
    <Particles name="sparks" sprite="battle/flake" rate="10"/></Node>)");
  auto& clips = *effect->GetBelow<Clips>();
  EXPECT_TRUE(clips.IsLooping());
  Util::RePlayEffect(effect, true);
  EXPECT_EQ(clips.Current(), "daiji");
  EXPECT_FALSE(clips.IsLooping());
  EXPECT_TRUE(clips.unscaled && effect->GetBelow<Particles>()->unscaled);
}

TEST_F(ObjectUtilTest, AWobbleComesBackAndRests) {
  Object* icon = Make("<Node/>");
  Util::ShowPunchAnim(icon, 1, 10);
  float least = 0, most = 0;
  for (int i = 0; i < 36; ++i) {
    game.Run(1 / 60.f);
    least = std::min(least, icon->rotation), most = std::max(most, icon->rotation);
  }
  EXPECT_NEAR(least, -10, .5f);
  EXPECT_NEAR(most, 10, .5f);
  game.Run(.3f);
  EXPECT_NEAR(icon->rotation, 0, .01f);
  game.Run(.8f);
  EXPECT_NE(icon->rotation, 0) << "and again";
  Tween::Stop(icon);
}

TEST_F(ObjectUtilTest, ABindingReplacesTheOneBefore) {
  const KeepTables<AudioConfig> keep;
  AudioConfig::SetList({{.key = static_cast<int>(EAudio::ButtonClick), .res = "click"},
                        {.key = static_cast<int>(EAudio::ClaimReward), .res = "claim"}});
  Button& button = *Make("<Button/>")->Get<Button>();
  std::string heard;
  SetControlSound([&](std::string_view clip) { heard += clip; });
  int first = 0, second = 0;
  Util::AddListener(
      &button, [&] { ++first; }, EAudio::ButtonClick);
  Util::AddListener(
      &button, [&] { ++second; }, EAudio::ClaimReward);
  button.Click();
  EXPECT_EQ(first, 0);
  EXPECT_EQ(second, 1);
  EXPECT_EQ(heard, "claim");
  Util::AddListener(
      &button, [] { AnswerClick("tip"); }, EAudio::ClaimReward);
  heard.clear();
  button.Click();
  EXPECT_EQ(heard, "tip") << "no coins ring for who cannot pay";
  game.Run(.1f);
  PlayControlSound("claim");
  EXPECT_EQ(heard, "tipclaim");
}

// ---- content by its name

TEST_F(ObjectUtilTest, LoadsByName) {
  OpenContent();
  std::size_t pictures = 0;
  ResourceManager::LoadAtlas("ICON", [&](ResourceManager::Atlas atlas) { pictures = atlas.size(); });
  EXPECT_GT(pictures, 10u);
  Image& image = *Make("<Image/>")->Get<Image>();
  ResourceManager::LoadSprite(&image, "icon", "coin", true);
  EXPECT_EQ(image.sprite, "icon/coin");
  EXPECT_GT(image.object->Size().x, 0);
  ResourceManager::LoadTexture(&image, "icon/ticket");
  EXPECT_EQ(image.sprite, "icon/ticket");
  std::string layout, sound;
  ResourceManager::LoadMapData("level_1", [&](std::string_view text) { layout = text; });
  EXPECT_TRUE(layout.starts_with("{"));
  ResourceManager::LoadAudio("click", [&](std::string_view clip) { sound = clip; });
  EXPECT_EQ(sound, "click");

  Object* parent = Make("<Node/>");
  AddTemplate("Row", "<Node pos='3 3' scale='.5'/>");
  for (float scale : {0.f, 2.f})
    ResourceManager::CreateGameObject(
        "Row", parent,
        [&](Object* row) {
          EXPECT_EQ(row->scale.x, scale > 0 ? scale : .5f);
          EXPECT_EQ(row->position, (glm::vec2{0, 0}));
        },
        scale);
  EXPECT_EQ(parent->Children().size(), 2u);
}

TEST_F(ObjectUtilTest, TellsWhatIsMissing) {
  OpenContent();
  int calls = 0, empty = 0;
  const auto never = [&](auto&&...) { ++calls; };
  const auto none = [&](const auto& found) { empty += found.empty(); };
  const struct {
    const char* log;
    std::function<void()> load;
  } CASES[] = {
      {"load atlas failed: nothing", [&] { ResourceManager::LoadAtlas("Nothing", none); }},
      {"load config failed: nothing", [&] { ResourceManager::LoadConfig("nothing", none); }},
      {"load config failed: nowhere", [&] { ResourceManager::LoadMapData("nowhere", none); }},
      {"load Sprite failed: nothing", [&] { ResourceManager::LoadTexture("nothing", never); }},
      {"load audio failed: nothing", [&] { ResourceManager::LoadAudio("nothing", never); }},
      {"load ScriptableObject failed: nothing",
       [&] { ResourceManager::LoadScriptableObject<LanguageCfg>("nothing", never); }},
      {"load prefab failed: nothing", [&] { ResourceManager::CreateGameObject("nothing", Scene::Root(), never); }},
  };
  for (const auto& [log, load] : CASES) {
    ExpectLog(log);
    load();
  }
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(empty, 3);
}
}  // namespace
