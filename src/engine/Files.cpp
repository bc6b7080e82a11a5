#include "engine/Files.h"

#include <filesystem>
#include <fstream>
#include <sstream>

std::string Files::Read(const std::string& path) {
  std::ostringstream text;
  text << std::ifstream(path, std::ios::binary).rdbuf();
  return text.str();
}

// Beside its place and then renamed.
bool Files::Write(const std::string& path, const std::string& bytes) {
  std::error_code problem;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), problem);
  const std::string half = path + ".part";
  std::ofstream file(half, std::ios::binary);
  file << bytes;
  file.close();
  if (file) std::filesystem::rename(half, path, problem);
  if (!file || problem) {
    std::filesystem::remove(half, problem);
    return false;
  }
  Keep(path);
  return true;
}

bool Files::Rename(const std::string& from, const std::string& to) {
  std::error_code problem;
  std::filesystem::rename(from, to, problem);
  if (problem) return false;
  Keep(to);
  Keep(from);
  return true;
}
