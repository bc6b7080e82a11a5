#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <mutex>

#include "engine/Log.h"
#include "tests/support/ExpectLog.h"

namespace {
std::mutex guard;
std::vector<std::string> announced, unexpected;

bool Hear(Log::Level level, std::string_view text) {
  std::scoped_lock lock(guard);
  auto found = std::find_if(announced.begin(), announced.end(),
                            [&](const std::string& part) { return text.find(part) != text.npos; });
  const bool isExpected = found != announced.end();
  if (isExpected)
    announced.erase(found);
  else if (level != Log::Level::Info)
    unexpected.emplace_back(text);
  return !isExpected;
}

class LogCheck : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    std::scoped_lock lock(guard);
    announced.clear();
    unexpected.clear();
  }
  void OnTestEnd(const testing::TestInfo&) override {
    std::scoped_lock lock(guard);
    for (const auto& text : unexpected) ADD_FAILURE() << "unexpected in the log: " << text;
    for (const auto& part : announced) ADD_FAILURE() << "missing in the log: " << part;
  }
};
}  // namespace

void ExpectLog(std::string_view part) {
  std::scoped_lock lock(guard);
  announced.emplace_back(part);
}

int main(int count, char** arguments) {
  // Runs beside each other keep their files apart, in memory where there is such a place.
  const auto place = std::filesystem::exists("/dev/shm") ? "/dev/shm" : std::filesystem::temp_directory_path();
  const auto folder = place / fmt::format("hearthwall_tests_{}/", getpid());
  std::filesystem::create_directories(folder);
  setenv("TEST_TMPDIR", folder.c_str(), true);

  testing::InitGoogleTest(&count, arguments);
  Log::SetEnabled(false);
  Log::Listen(Hear);
  testing::UnitTest::GetInstance()->listeners().Append(new LogCheck);
  const int result = RUN_ALL_TESTS();
  std::filesystem::remove_all(folder);
  return result;
}
