#include "engine/MappedFile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

MappedFile::MappedFile(const std::string& path) {
  int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return;
  struct stat info {};
  if (fstat(file, &info) == 0 && info.st_size > 0) {
    auto size = static_cast<std::size_t>(info.st_size);
    void* start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (start != MAP_FAILED) _bytes = {static_cast<const std::byte*>(start), size};
  }
  close(file);
}
MappedFile::~MappedFile() {
  if (!_bytes.empty()) munmap(const_cast<std::byte*>(_bytes.data()), _bytes.size());
}
