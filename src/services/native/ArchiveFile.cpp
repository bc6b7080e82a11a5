#include "services/native/ArchiveFile.h"

#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "services/native/Codes.h"

namespace Korvo {
void ArchiveFile::Open() {
  if (std::exchange(_isOpen, true) || path.empty()) return;
  const std::string text = Files::Read(path);
  if (text.empty()) return;
  if (auto values = FromJson<decltype(_values)>(text)) {
    _values = std::move(*values);
  } else {
    Log::Warn("the archive is damaged; what was read lies in {}.damaged", path);
    Files::Write(path + ".damaged", text);
  }
}

std::string ArchiveFile::Get(const std::string& key) {
  Open();
  const std::string* value = _values.Find(key);
  return value ? *value : std::string();
}

void ArchiveFile::Set(const std::string& key, const std::string& value) {
  Open();
  if (const std::string* before = _values.Find(key); before && *before == value) return;
  _values[key] = value;
  if (path.empty()) return;
  _writing.Finish();
  _writing = StepsBeside([path = path, text = ToJson(_values)] {
    Files::Write(path, text);
    return false;
  });
}

std::string ArchiveFile::All() {
  Open();
  std::string all;
  for (const auto& [key, value] : _values) all += key + ARCHIVE_IS + value + ARCHIVE_END;
  return all;
}
}  // namespace Korvo
