#include <gtest/gtest.h>

#include <bit>

#include "config/Levels.h"
#include "config/Props.h"
#include "config/Texts.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Image.h"
#include "engine/Pack.h"
#include "engine/PictureMemory.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "framework/CrossWindow.h"
#include "framework/GameEvents.h"
#include "framework/SettingModule.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/TooSmall.h"
#include "tests/support/Unreadable.h"
#include "tests/ui/Samples.h"

namespace {
constexpr glm::ivec2 PHONES[] = {{720, 1280}, {720, 1600}};

// Classes, fields, pictures, texts and other templates that they name exist.
TEST(EveryTemplate, IsSound) {
  Game game;
  OpenTables();
  ForgetTemplates();  // those read before there were texts
  for (const std::string& problem : CheckTemplates()) ADD_FAILURE() << problem;
  for (std::string_view entry : GamePack().Names("template/eff_")) {
    const Object& effect = *FindPrototype(entry.substr(entry.find('/') + 1));
    EXPECT_TRUE(effect.position == glm::vec2(0, 0) && effect.scale == glm::vec2(1, 1) && effect.rotation == 0)
        << entry << ": the place and size of its outermost object belong to whoever plays it";
  }
}

// Opens one window after the other, empty and with its samples, and looks at it when it has come to rest.
// WINDOW=UIPausePop opens that one alone.
void OpenEach(Game& game, float rest, const std::function<void(const std::string&, const WindowBase*, int)>& look) {
  const char* only = std::getenv("WINDOW");
  for (std::string_view entry : GamePack().Names("template/")) {
    const std::string name(entry.substr(entry.find('/') + 1));
    if (const Object* prototype = FindPrototype(name); !prototype || !prototype->Get<WindowBase>()) continue;
    if (only && name != only) continue;
    int sample = 0;
    for (const auto& open : OpenSamples(name)) {
      open();
      game.Run(rest);
      look(name, UIManager::GetOpenedWindow(name), ++sample);
      UIManager::CloseAll();
      UIManager::CloseWindow(name);
      game.Run(.2f);
    }
  }
}

// Every template of a window opens, empty and with its sample, in every language on a short and on a tall phone, and no
// text is cut off. WINDOW_SHOTS=DIR keeps a picture of each.
TEST(EveryWindow, OpensAndShowsItsTextsInAllLanguages) {
  const char* shots = std::getenv("WINDOW_SHOTS");
  Game game;
  OpenTables();
  const Life alone;
  UIManager::HoldPops(alone);  // none comes by itself and lies above the others
  int windows = 0;
  for (const glm::ivec2 phone : PHONES) {
    Gpu gpu;
    if (shots) ASSERT_EQ(gpu.Open({.pixels = phone, .offscreen = true}), "");
    Screen::SetWindow(phone);
    for (const EnumMember& language : EnumMembers<ELanguageType>()) {
      if (language.value == 0) continue;
      SettingModule::Instance().SetLanguage(static_cast<ELanguageType>(language.value));
      OpenEach(game, 1.1f, [&](const std::string& name, const WindowBase* window, int sample) {
        ++windows;
        const std::string what = fmt::format("{} {} {} {}", name, language.name, phone.y, sample);
        if (!window) {
          ADD_FAILURE() << what << " does not open";
          return;
        }
        for (const std::string& fault : FindUnreadable(*window->object)) ADD_FAILURE() << what << ": " << fault;
        std::vector<PictureRenderer*> pictures;
        window->object->CollectBelow(pictures);
        for (const PictureRenderer* picture : pictures)
          if (picture->IsRunning() && !picture->sprite.empty() && !picture->Info())
            ADD_FAILURE() << what << ": " << picture->object->Path() << ": there is no " << picture->sprite;
        if (shots) gpu.SavePicture(Engine::BuildDrawList(), fmt::format("{}/{}.png", shots, what));
      });
    }
  }
  Screen::SetWindow(Screen::SMALLEST);
  EXPECT_GT(windows, 0);
}

// A phone of 360 pixels, the smallest.
TEST(EveryWindow, HasControlsForAThumb) {
  Game game;
  OpenTables();
  const Life alone;
  UIManager::HoldPops(alone);
  OpenEach(game, 1.1f, [&](const std::string& name, const WindowBase* window, int sample) {
    for (const std::string& fault : FindTooSmall(*window->object))
      ADD_FAILURE() << name << " " << sample << ": " << fault;
  });
}

// Whoever lacks something may get it in a window above this one, or by waiting.
TEST(EveryWindow, KnowsWhatThePlayerCanPayByNow) {
  Game game;
  OpenTables();
  const Life alone;
  UIManager::HoldPops(alone);
  const auto set = [](int count) {
    BagModule& bag = BagModule::Instance();
    for (const PropCfg& prop : PropConfig::GetList())
      if (prop.RewardType != ERewardType::Hero) count ? bag.AddProp(prop.ID, count) : bag.UseProp(prop.ID, INT_MAX);
    GlobalEvent::DispatchEvent<EGameEvent::StaminaChanged>();
  };
  set(0);
  OpenEach(game, .5f, [&](const std::string& name, const WindowBase* window, int sample) {
    set(99'999);
    game.Run(.1f);
    std::vector<Text*> texts;
    window->object->CollectBelow(texts);
    const bool isQuestion = name == "UICostBox" || name == "UIRevivePop";  // nothing happens until it is answered
    for (const Text* text : texts)
      if (text->IsRunning() && text->text.find("=lacking") != text->text.npos && !isQuestion)
        ADD_FAILURE() << name << " " << sample << ": " << text->object->Path() << " says " << text->text;
    set(0);
  });
}

// The pages of pictures that it needs alone.
PageSet PagesOf(Object* shown) {
  Camera& own = UIManager::UICamera();
  for (Camera* camera : std::vector(Camera::All())) camera->SetEnabled(camera == &own);
  own.shows.target = shown;
  const PageSet pages = Engine::BuildDrawList().Pictures();
  own.shows.target = nullptr;
  return pages;
}

// Two fingers open two windows at once, over an island or the ground of a level, and the wall between menu and battle
// may close over all that. There is room for all their pictures, or some of them would show something else.
TEST(EveryWindow, LeavesRoomForThePicturesOfAnyOtherAndOfEveryPlace) {
  Game game;
  OpenTables();
  const Life alone;
  UIManager::HoldPops(alone);
  std::map<PageSet, std::string> windows;  // one of those that show just these pages
  OpenEach(game, .5f,
           [&](const std::string& name, const WindowBase* window, int) { windows[PagesOf(window->object)] = name; });
  EXPECT_FALSE(windows.empty());
  UIManager::Cross().Show();
  const PageSet wall = PagesOf(UIManager::Cross().object);
  EXPECT_NE(wall, 0u);

  std::set<std::string> places;
  for (const LevelCfg& level : LevelConfig::GetList()) places.insert(level.MapBg.substr(level.MapBg.find('/') + 1));
  EXPECT_GE(places.size(), 6u);
  for (const std::string& place : places) {
    ExpectPictures({"everywhere", place});
    for (const auto& [pages, name] : windows)
      for (const auto& [others, other] : windows)
        EXPECT_LE(std::popcount(pages | others | wall | ExpectedPages()), PictureMemory::LAYERS)
            << name << " and " << other << " over the " << place;
  }
  ExpectPictures({"everywhere"});
}

TEST(EveryChapter, HasAName) {
  Game game;
  OpenTables();
  for (const LevelCfg* level : LevelModule::GetModeLevel(ELevelMode::Normal))
    EXPECT_TRUE(LanguageConfig::Get(fmt::format("chapter_name_{}", LevelModule::ChapterOf(level->ID)))) << level->ID;
}
}  // namespace
