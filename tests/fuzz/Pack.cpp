// A pack may be damaged in any way, and the list of pictures in it as well. Size and check sum of the file are put
// right first, or nothing but them would be tried.
#include "engine/Pack.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstring>

#include "engine/Pictures.h"

namespace {
constexpr std::size_t FILE_SIZE = 8, INDEX_OFFSET = 16, INDEX_HASH = 24, HEADER = 40;

void PutRight(std::vector<std::uint8_t>& file) {
  std::uint64_t size = file.size(), index = 0, hash = 14695981039346656037u;
  std::memcpy(&index, &file[INDEX_OFFSET], sizeof index);
  for (std::uint64_t i = index; i < size; ++i) hash = (hash ^ file[i]) * 1099511628211u;
  std::memcpy(&file[FILE_SIZE], &size, sizeof size);
  std::memcpy(&file[INDEX_HASH], &hash, sizeof hash);
}
}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const int file = memfd_create("pack", 0);
  static const std::string path = fmt::format("/proc/self/fd/{}", file);
  std::vector<std::uint8_t> bytes(data, data + size);
  if (size >= HEADER) PutRight(bytes);
  if (ftruncate(file, 0) != 0 || pwrite(file, bytes.data(), size, 0) != static_cast<ssize_t>(size)) __builtin_trap();

  Pack pack;
  if (!pack.Open(path).empty()) return 0;
  std::vector<std::byte> room(64);
  std::size_t sum = 0;
  for (std::string_view name : pack.Names("")) {
    if (!pack.Contains(name)) __builtin_trap();
    for (std::byte b : pack.Find(name)) sum += static_cast<std::size_t>(b);
    pack.ReadInto(name, room);
  }
  LoadPictures(pack);
  for (const PictureInfo& p : AllPictures())
    if (FindPicture(p.name) != &p) __builtin_trap();
  return sum == 1 ? -1 : 0;  // uses the sum
}
