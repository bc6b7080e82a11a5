#pragma once
#include <cstddef>
#include <span>
#include <string>

// A whole file as memory that nobody writes to. Empty if it cannot be read.
class MappedFile {
 public:
  explicit MappedFile(const std::string& path);
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;

  std::span<const std::byte> Bytes() const { return _bytes; }

 private:
  std::span<const std::byte> _bytes;
};
