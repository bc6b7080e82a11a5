#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace Balance {
// The files of content/tables whose text the model would change, with their new text. It fills only the columns that
// come from Model.h; who comes in a wave, for instance, stays as it was written. Hero and Epic levels repeat what
// Level.csv and Wave.csv say of the normal ones.
std::map<std::string, std::string> FillTables(const std::filesystem::path& tables);
}  // namespace Balance
