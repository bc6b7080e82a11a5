#include "services/native/StandIn.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Files.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVStorage.h"
#include "services/profile/KVDUserData.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

class Archives : public testing::Test {
 protected:
  Archives() { Open(); }
  ~Archives() override { std::filesystem::remove_all(folder); }
  void Open() { StandIn::Instance().archive.path = path; }
  // The path has to be set again after the game has restarted, before anything asks for the
  // archive.
  void Restart() {
    game.Restart();
    Open();
  }
  Game game;
  const std::string folder = testing::TempDir() + "archive", path = folder + "/archive.json";
};

TEST_F(Archives, OutliveTheGamesOwnValues) {
  KVDUserData& profile = KVDUserData::GetInstance();
  profile.u_lv_max = 12;
  // Holds separators, a line break and quotes, which must survive being packed into the archive
  // and unpacked.
  profile.u_player_email = "a;b=c\n\"d\"";
  profile.Save();
  KorvoSDK::CloudArchiveSetData("progress", "");
  GameStore().EraseAll();
  Restart();
  // Shows that the game's own values are really gone, so the 12 below can only come from the
  // archive.
  EXPECT_EQ(KVDUserData::GetInstance().u_lv_max, 0);
  KVDUserData::GetInstance().SetData(KorvoSDK::CloudArchiveGetData(KVDUserData::ARCHIVE_KEY));
  EXPECT_EQ(KVDUserData::GetInstance().u_lv_max, 12);
  EXPECT_EQ(KVDUserData::GetInstance().u_player_email, "a;b=c\n\"d\"");

  const auto all = KorvoSDK::CAGetGameStorage();
  // The profile and "progress", which counts although its value is empty.
  EXPECT_EQ(all.size(), 2u);
  EXPECT_TRUE(all.Contains("progress"));
  EXPECT_EQ(all.Find(KVDUserData::ARCHIVE_KEY)->size(),
            KorvoSDK::CloudArchiveGetLocalData(KVDUserData::ARCHIVE_KEY).size());
}

TEST_F(Archives, ADamagedOneIsKeptAside) {
  Files::Write(path, R"({"progress":"7)");
  ExpectLog("the archive is damaged");
  EXPECT_EQ(KorvoSDK::CloudArchiveGetData("progress"), "");
  // Saving starts a new archive, while the damaged text stays beside it, byte for byte.
  KorvoSDK::CASaveLocal("progress", "8");
  Restart();
  EXPECT_EQ(KorvoSDK::CloudArchiveGetData("progress"), "8");
  EXPECT_EQ(Files::Read(path + ".damaged"), R"({"progress":"7)");
}

// Who comes back after days needs no call to do so.
TEST(Notices, ComeWhileHePlays) {
  Game game;
  StandIn& phone = StandIn::Instance();
  std::int64_t now = 100'000;
  std::vector<std::string> shown;
  phone.clock = [&] { return now; };
  phone.notify = [&](const StandIn::Notice& notice) { shown.push_back(notice.title); };
  const auto schedule = [&](int id, std::string_view title, int seconds, int interval = 0) {
    phone.Invoke(CODE_PUSH_SEND,
                 fmt::format(R"({{"id":"{}","title":"{}","content":"","start":"{}","interval":"{}"}})", id, title,
                             seconds, interval),
                 {});
  };
  // The clock jumps by the whole span before any frame runs. A long pass is thus an absence, while
  // play goes in steps of ten seconds.
  const auto pass = [&](int seconds) {
    now += seconds;
    for (int frame = 0; frame < 60; ++frame) phone.OnFrame();
  };
  const auto play = [&](int seconds) {
    for (; seconds > 0; seconds -= 10) pass(10);
    return std::exchange(shown, {});
  };
  schedule(1, "soon", 30);
  schedule(2, "three days", 300);
  schedule(3, "each evening", 1000, 1000);
  EXPECT_EQ(play(40), std::vector<std::string>{"soon"});
  // From 40 to 3040 at one go: the notice due at 300 and those due at 1000, 2000 and 3000 are
  // missed. Nothing empties shown here, so the next check covers this jump too.
  pass(3000);
  EXPECT_EQ(play(950), std::vector<std::string>());
  // The clock reaches 4000, a multiple of the interval counted from the start and not from his
  // return.
  EXPECT_EQ(play(10), std::vector<std::string>{"each evening"}) << "it keeps its hour";
  // Both refer to locals of this test and must not outlive them.
  phone.clock = nullptr, phone.notify = nullptr;
}
}  // namespace
