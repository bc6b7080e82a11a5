#include "engine/MappedFile.h"

#include <cstdlib>

extern "C" const std::byte* TakeFile(const char* path, std::size_t* size);

MappedFile::MappedFile(const std::string& path) {
  std::size_t size = 0;
  if (const std::byte* start = TakeFile(path.c_str(), &size)) _bytes = {start, size};
}
MappedFile::~MappedFile() { std::free(const_cast<std::byte*>(_bytes.data())); }
