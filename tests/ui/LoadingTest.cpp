#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "engine/Json.h"
#include "engine/Pack.h"
#include "engine/Store.h"
#include "framework/UIManager.h"
#include "start/GameManager.h"
#include "start/UILoading.h"
#include "start/UpdateAA.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Game.h"

namespace {
namespace fs = std::filesystem;

// A server is a folder here, and so is the player's device.
class Loading : public testing::Test {
 protected:
  Loading() {
    OpenTables();
    fs::create_directories(server);
    UpdateAA::Folder = (home / "content").string();
  }
  ~Loading() override {
    BattleManager::Out();
    fs::remove_all(home);
    UpdateAA::Catalogue = UpdateAA::Folder = "";
  }

  // Puts a pack with that one entry there and answers its line of the catalogue.
  std::string Offer(const std::string& name, const std::string& entry, const std::string& text) const {
    const auto* start = reinterpret_cast<const std::byte*>(text.data());
    EXPECT_EQ(WritePack((server / name).string(), {{entry, {start, start + text.size()}}}), "");
    std::ifstream file(server / name, std::ios::binary);
    return ToJson(ContentFile(name, {std::istreambuf_iterator<char>(file), {}}));
  }
  void Publish(const std::string& files, const std::string& version = "1.0.0") const {
    std::ofstream(server / "catalogue.json") << fmt::format(R"({{"version":"{}","files":[{}]}})", version, files);
    UpdateAA::Catalogue = "file://" + (server / "catalogue.json").string();
  }
  static std::string_view Found(std::string_view entry) { return GamePack().FindText(entry); }
  static bool IsAsking() { return Scene::Find("UILoading/tips") && Scene::Find("UILoading/tips")->IsActive(); }

  Game game;
  const fs::path home = fs::path(std::getenv("TEST_TMPDIR")) / "loading", server = home / "server";
};

TEST_F(Loading, ANewPlayerIsInHisFirstLevelWithinASecond) {
  UILoading::Show(.5f);
  game.Run(.3f);
  EXPECT_TRUE(Scene::Find("UILoading"));
  EXPECT_FALSE(Scene::Find("UILoading/bar")->IsActive()) << "there is nothing to wait for";
  game.Run(.6f);
  EXPECT_FALSE(Scene::Find("UILoading"));
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  game.Run(2);
  const Object* tip = Scene::Find("GuideWindow/tip");
  EXPECT_TRUE(tip && tip->IsActive()) << "his first lesson";
}

TEST_F(Loading, FetchesWhatIsNewAndKeepsIt) {
  const std::string spring = Offer("spring.pack", "layout/test_spring", "flowers");
  Publish(spring);
  UILoading::Show(0);
  game.Run(.5f);
  EXPECT_TRUE(GameManager::Instance().IsInit());
  EXPECT_EQ(Found("layout/test_spring"), "flowers");

  fs::remove_all(server);  // offline from now on
  game.Restart();
  UILoading::Show(0);
  game.Run(.5f);
  EXPECT_TRUE(GameManager::Instance().IsInit());
}

TEST_F(Loading, UsesNothingThatIsWrong) {
  const std::string good = Offer("good.pack", "layout/test_good", "good");
  const struct {
    const char* what;
    std::string files, version = "1.0.0";
    std::vector<const char*> complaints = {};
  } CASES[] = {
      {"for another version", good, "0.9.0"},
      {"leads out of its folder", R"({"name":"../good.pack","size":10,"sha256":""})"},
      {"no catalogue", "]}"},
      {"code or pictures", Offer("shot.pack", "page/test", "x"), "1.0.0", {"which no update may bring"}},
      {"tables that cannot be read",
       Offer("bad.pack", "table/cfg_talent", "x"),
       "1.0.0",
       {"cfg_talent is damaged", "bad.pack is not for this game"}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    for (const char* complaint : c.complaints) ExpectLog(complaint);
    Publish(c.files, c.version);
    UILoading::Show(0);
    game.Run(.5f);
    EXPECT_TRUE(GameManager::Instance().IsInit()) << "the game starts with what it has";
    EXPECT_EQ(Found("layout/test_good"), "");
    EXPECT_EQ(Found("page/test"), "");
    BattleManager::Out();
    game.Restart();
  }
}

TEST_F(Loading, AsksOnceWhetherToTryAgain) {
  const std::string late = Offer("late.pack", "layout/test_late", "late");
  fs::rename(server / "late.pack", server / "elsewhere");
  Publish(late);
  for (bool hasCome : {false, true}) {
    SCOPED_TRACE(hasCome);
    if (!hasCome) std::ofstream(server / "late.pack") << "something else of another size";
    ExpectLog("late.pack did not come whole");
    UILoading::Show(0);
    game.Run(.5f);
    EXPECT_TRUE(IsAsking());
    EXPECT_FALSE(GameManager::Instance().IsInit());

    if (hasCome)
      fs::rename(server / "elsewhere", server / "late.pack");
    else
      ExpectLog("late.pack did not come whole");
    UILoading& loading = *Scene::Find("UILoading")->Get<UILoading>();
    loading.OnClickContinue();
    loading.OnClickContinue();  // one run at a time
    game.Run(.5f);
    EXPECT_TRUE(GameManager::Instance().IsInit()) << "the game is whole without it";
    EXPECT_FALSE(Scene::Find("UILoading"));
    EXPECT_EQ(Found("layout/test_late"), hasCome ? "late" : "");
    BattleManager::Out();
    game.Restart();
  }
}

TEST_F(Loading, PlaysWithTheContentOfLastTimeWhenAnUpdateBrokeOff) {
  Publish(Offer("map.pack", "layout/test_map", "spring"));
  UILoading::Show(0);
  game.Run(.5f);
  EXPECT_EQ(Found("layout/test_map"), "spring");

  const std::string map = Offer("map.pack", "layout/test_map", "summer");
  const std::string more = Offer("more.pack", "layout/test_more", "more");
  fs::remove(server / "more.pack");
  Publish(map + "," + more);
  BattleManager::Out();
  game.Restart();
  ExpectLog("more.pack did not come whole");
  UILoading::Show(0);
  game.Run(.5f);
  EXPECT_TRUE(IsAsking());

  fs::remove_all(server);  // offline from now on
  game.Restart();
  OpenTables();
  UILoading::Show(0);
  game.Run(.5f);
  EXPECT_TRUE(GameManager::Instance().IsInit());
  EXPECT_EQ(Found("layout/test_map"), "spring");
  EXPECT_EQ(Found("layout/test_more"), "");
}

TEST_F(Loading, TellsOnceThatNothingCanBeSavedAnyMore) {
  ASSERT_EQ(GameStore().Open((home / "data").string()), "");
  UILoading::Show(0);
  game.Run(1);
  EXPECT_FALSE(UIManager::IsOpen("UIMessageBox"));
  const auto fillAndWait = [this](char letter) {
    FullDisk disk(30'000);
    GameStore().SetString("long", std::string(50'000, letter));
    game.Run(2);
  };
  ExpectLog("saving failed");
  fillAndWait('a');
  EXPECT_TRUE(UIManager::IsOpen("UIMessageBox"));
  UIManager::CloseWindow("UIMessageBox");
  game.Run(2);
  EXPECT_EQ(GameStore().Notice(), EStoreNotice::None) << "there is room again";
  ExpectLog("saving failed");
  fillAndWait('b');
  EXPECT_FALSE(UIManager::IsOpen("UIMessageBox"));
}
}  // namespace
