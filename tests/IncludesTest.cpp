#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {
// The rooms of src/, from the ground up. Each knows itself and those before it, and says in its first header what it is
// for; docs/services.md does so for those of the services.
struct Room {
  std::string path, first = {};
};
const Room ROOMS[] = {{"engine/", "Engine.h"},
                      {"services/native/"},
                      {"services/base/"},
                      {"services/ranking/"},
                      {"services/device/"},
                      {"services/time/"},
                      {"services/profile/"},
                      {"services/events/"},
                      {"services/strategy/"},
                      {"services/actions/"},
                      {"services/panel/"},
                      {"config/", "Config.h"},
                      {"framework/", "DataBase.h"},
                      {"player/", "BagModule.h"},
                      {"battle/board/", "BattleMap.h"},
                      {"battle/", "core/BattleManager.h"},
                      {"ui/", "Texts.h"},
                      {"tutorial/", "GuideTriggers.h"},
                      {"start/", "GameManager.h"},
                      {"app/", "Script.h"}};

std::string Read(const std::string& file) {
  std::ifstream in(file);
  return {std::istreambuf_iterator<char>(in), {}};
}

TEST(Includes, EachRoomSaysWhatItIsFor) {
  const std::string plan = Read("docs/architecture.md");
  for (const auto& [path, first] : ROOMS) {
    if (first.empty()) continue;
    EXPECT_NE(Read("src/" + path + first).find("// The room " + path + ": "), std::string::npos) << path + first;
    EXPECT_NE(plan.find("| `src/" + path + "` | `" + first + "` |"), std::string::npos) << path;
  }
}

TEST(Includes, GoDownwards) {
  const auto floorOf = [](const std::string& path) {
    return std::find_if(std::begin(ROOMS), std::end(ROOMS),
                        [&](const Room& room) { return path.starts_with(room.path); }) -
           std::begin(ROOMS);
  };
  int includes = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file() || entry.path().parent_path() == "src") continue;
    const std::string file = entry.path().generic_string().substr(4);
    EXPECT_LT(floorOf(file), std::ssize(ROOMS)) << file << " lies in a room that the list does not have";
    std::ifstream in(entry.path());
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
      if (!line.starts_with("#include \"")) continue;
      ++includes;
      EXPECT_LE(floorOf(line.substr(10)), floorOf(file)) << "src/" << file << ":" << number << ": " << line;
    }
  }
  EXPECT_GT(includes, 0) << "start the tests in the project's own folder";
}
}  // namespace
