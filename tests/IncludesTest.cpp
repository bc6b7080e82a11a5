#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {
// The rooms of src/, from the ground up. Each knows itself and those before it.
const std::vector<std::string> ROOMS = {"engine/",
                                        "services/native/",
                                        "services/base/",
                                        "services/device/",
                                        "services/time/",
                                        "services/profile/",
                                        "services/events/",
                                        "services/strategy/",
                                        "services/actions/",
                                        "services/panel/",
                                        "config/",
                                        "framework/",
                                        "player/",
                                        "battle/board/",
                                        "battle/",
                                        "ui/",
                                        "tutorial/",
                                        "start/",
                                        "app/"};

TEST(Includes, GoDownwards) {
  const auto floorOf = [](const std::string& path) {
    return std::find_if(ROOMS.begin(), ROOMS.end(), [&](const std::string& room) { return path.starts_with(room); }) -
           ROOMS.begin();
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
