// pack CONTENT OUT PACKAGES: makes the one file the game loads out of the content folder and the npm packages.
// pack --app CONTENT FOLDER PACKAGES: draws its icons there and what a phone shows before the game can.
// pack --dump TABLE PACK: prints a table of it as CSV, or "strategy" as the studio sends one from afar.
// pack --sheets PACK FOLDER: draws all its pictures on sheets for people to look at.
// pack --sounds PACK FOLDER: writes all its sounds as files for people to hear.
// pack --parts PACK FOLDER: cuts it into parts that a phone fetches one after the other.
// pack --update PACK FOLDER: puts its tables and maps there, and the catalogue in which games look for them.
#include <cstdlib>

#include "pack/Packer.h"

// One kind of content each, in the file of its name.
void PackClips(Packer& packer);
void PackFonts(Packer& packer);
void PackMusic(Packer& packer);
void PackParts(Packer& packer);
void PackPictures(Packer& packer);
void PackSounds(Packer& packer);
void PackStrategy(Packer& packer);
void PackTables(Packer& packer);
void PackTemplates(Packer& packer);
void PackTextStyles(Packer& packer);
void PackWords(Packer& packer);

int DrawApp(Packer& packer, const std::filesystem::path& folder);
int DumpTable(std::string_view name, const std::string& pack);
int DumpStrategy(const std::string& pack);
int DrawSheets(const std::string& pack, const std::filesystem::path& folder);
int WriteUpdate(const std::string& pack, const std::filesystem::path& folder);
int WriteParts(Packer& packer, const std::string& pack, const std::filesystem::path& folder);
int WriteSounds(const std::string& pack, const std::filesystem::path& folder);

namespace {
struct Step {
  const char* name;
  void (*run)(Packer& packer);
};
constexpr Step STEPS[] = {
    {"fonts", PackFonts},         {"pictures", PackPictures}, {"text styles", PackTextStyles},
    {"sounds", PackSounds},       {"music", PackMusic},       {"clips", PackClips},
    {"templates", PackTemplates}, {"tables", PackTables},     {"strategy", PackStrategy},
    {"words", PackWords},         {"parts", PackParts},
};

// Results of earlier runs, shared by all builds of this user.
std::filesystem::path Memory() {
  if (const char* cache = std::getenv("XDG_CACHE_HOME")) return std::filesystem::path(cache) / "hearthwall";
  const char* home = std::getenv("HOME");
  return (home ? std::filesystem::path(home) / ".cache" : std::filesystem::temp_directory_path()) / "hearthwall";
}
}  // namespace

int main(int count, char** arguments) {
  if (count == 5 && arguments[1] == std::string_view("--app")) {
    Packer packer(arguments[2], arguments[4], Memory());
    return DrawApp(packer, arguments[3]);
  }
  if (count != 4) {
    fmt::print(stderr,
               "pack CONTENT OUT PACKAGES\npack --app CONTENT FOLDER PACKAGES\npack --dump TABLE PACK\npack --sheets "
               "PACK FOLDER\npack --sounds PACK FOLDER\n"
               "pack --parts PACK FOLDER\npack --update PACK FOLDER\n");
    return 2;
  }
  if (arguments[1] == std::string_view("--dump"))
    return arguments[2] == std::string_view("strategy") ? DumpStrategy(arguments[3])
                                                        : DumpTable(arguments[2], arguments[3]);
  if (arguments[1] == std::string_view("--sheets")) return DrawSheets(arguments[2], arguments[3]);
  if (arguments[1] == std::string_view("--sounds")) return WriteSounds(arguments[2], arguments[3]);
  if (arguments[1] == std::string_view("--update")) return WriteUpdate(arguments[2], arguments[3]);
  if (arguments[1] == std::string_view("--parts")) {
    Packer packer("", "", Memory());
    return WriteParts(packer, arguments[2], arguments[3]);
  }
  Packer packer(arguments[1], arguments[3], Memory());
  for (const Step& step : STEPS) step.run(packer);
  std::string problems = packer.Write(arguments[2]);
  fmt::print(stderr, "{}", problems);
  return problems.empty() ? 0 : 1;
}
