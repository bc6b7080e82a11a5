// The file of saved values: however damaged, the game starts, keeps what it is told, and finds it the next time.
#include "engine/Store.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const std::filesystem::path folder = fmt::format("/dev/shm/hearthwall_fuzz_{}", getpid());
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "values", std::ios::binary)
      .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
  for (int start = 0; start < 2; ++start) {
    Store store;
    if (!store.Open(folder).empty()) __builtin_trap();
    if (start == 1 && store.GetInt("Coin", 0) != 7) __builtin_trap();
    store.SetInt("Coin", 7);
    store.Close();
  }
  std::filesystem::remove_all(folder);
  return 0;
}
