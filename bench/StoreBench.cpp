#include "engine/Store.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "bench/Budget.h"

namespace {
TEST(Bench, SavingCostsTheFrameLittle) {
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("hearthwall-bench-{}", getpid());
  Store store;
  ASSERT_EQ(store.Open(folder), "");
  for (int i = 0; i < 600; ++i) store.SetInt(fmt::format("key{}", i), i);
  int number = 0;
  const auto saveOne = [&] {
    store.SetInt("key7", ++number);
    store.Commit();
  };
  const auto saveRun = [&] {
    for (const char* key : {"key1", "key2", "key3", "key4", "key5"}) store.SetInt(key, ++number);
    store.SetString("run", std::string(20000, static_cast<char>('a' + number % 26)));
    store.Commit();
  };
  TimeBudget("save_a_value", Milliseconds(saveOne), 0.03);
  TimeBudget("save_the_run", Milliseconds(saveRun), 0.15);
  store.Close();

  const auto open = [&] {
    Store again;
    EXPECT_EQ(again.Open(folder), "");
  };
  TimeBudget("open_the_store", Milliseconds(open), 5);
  std::filesystem::remove_all(folder);
}
}  // namespace
