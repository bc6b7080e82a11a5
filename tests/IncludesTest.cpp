#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {
// Which folders of src/ a folder must not know.
const struct {
  std::string folder;
  std::vector<std::string> unknown;
} RULES[] = {
    {"engine", {"services", "framework", "config", "battle", "player", "ui", "app"}},
    {"services", {"framework", "config", "battle", "player", "ui", "app"}},
    {"config", {"ui", "app"}},
    {"battle", {"ui", "app"}},
    {"player", {"ui", "app"}},
};

TEST(Includes, GoOneWay) {
  int includes = 0;
  for (const auto& rule : RULES) {
    if (!std::filesystem::exists("src/" + rule.folder)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src/" + rule.folder)) {
      if (!entry.is_regular_file()) continue;
      std::ifstream file(entry.path());
      std::string line;
      for (int number = 1; std::getline(file, line); ++number) {
        if (!line.starts_with("#include \"")) continue;
        ++includes;
        for (const std::string& unknown : rule.unknown)
          EXPECT_FALSE(line.starts_with("#include \"" + unknown + "/"))
              << entry.path().string() << ":" << number << ": " << rule.folder << "/ must not know " << unknown << "/";
      }
    }
  }
  EXPECT_GT(includes, 0) << "start the tests in the project's own folder";
}
}  // namespace
