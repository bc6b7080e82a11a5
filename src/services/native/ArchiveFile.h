#pragma once
#include <string>

#include "engine/BesideFrame.h"
#include "engine/OrderedMap.h"

namespace Korvo {
// What a phone's service keeps for the player: values by key, in a file of its own. It is still there when the game's
// own values are gone.
class ArchiveFile {
 public:
  ~ArchiveFile() { _writing.Finish(); }

  std::string path;  // JSON; without one the values end with the game

  std::string Get(const std::string& key);
  void Set(const std::string& key, const std::string& value);
  std::string All();  // as ARCHIVE_END in Codes.h says

 private:
  void Open();
  OrderedMap<std::string, std::string> _values;
  bool _isOpen = false;
  StepsBeside _writing;
};
}  // namespace Korvo
