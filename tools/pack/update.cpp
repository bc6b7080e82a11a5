/*
 * Takes the tables and layouts out of an existing pack, compresses them into a new content.pack
 * and describes that in catalogue.json. The pack comes first, as its catalogue entry is made from
 * the bytes read back from disk.
 */
#include <fstream>
#include <sstream>

#include "engine/Json.h"
#include "engine/Pack.h"
#include "pack/Packer.h"
#include "services/actions/KorvoSDK.h"
#include "start/UpdateAA.h"

int WriteUpdate(const std::string& from, const std::filesystem::path& folder) {
  Pack pack;
  std::string problem = pack.Open(from);
  std::vector<PackEntry> entries;
  for (const char* kind : {"table/", "layout/"})
    for (std::string_view name : pack.Names(kind)) {
      const auto bytes = pack.Find(name);
      entries.push_back({std::string(name), Compress(bytes), true});
    }
  std::filesystem::create_directories(folder);
  const std::string name = "content.pack", path = (folder / name).string();
  // If opening failed, nothing is written and its message is kept for the print below.
  if (problem.empty()) problem = WritePack(path, std::move(entries));
  if (!problem.empty()) {
    fmt::print(stderr, "{}\n", problem);
    return 1;
  }
  std::ostringstream bytes;
  bytes << std::ifstream(path, std::ios::binary).rdbuf();
  const ContentCatalogue catalogue{Korvo::KorvoSDK::UTGetVersionName(), {ContentFile(name, bytes.str())}};
  std::ofstream(folder / "catalogue.json") << ToIndentedJson(catalogue) << "\n";
  return 0;
}
