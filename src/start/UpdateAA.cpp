#include "start/UpdateAA.h"

#include <mbedtls/sha256.h>

#include <filesystem>

#include "config/ConfigLoader.h"
#include "engine/Download.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "services/actions/KorvoSDK.h"

namespace {
constexpr const char *KEPT = "catalogue.json", *NEW = ".new";  // names in our folder
constexpr std::size_t LARGEST_CATALOGUE = 1 << 20, LARGEST_FILE = 256 << 20;

std::string PathOf(const std::string& name) { return (std::filesystem::path(UpdateAA::Folder) / name).string(); }

// A plain name: it must not lead anywhere else.
bool IsName(const std::string& name) {
  return name.ends_with(".pack") && name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-.") == name.npos &&
         name[0] != '.';
}
bool IsRight(const ContentFile& file, const std::string& bytes) {
  return static_cast<std::int64_t>(bytes.size()) == file.size && ContentFile(file.name, bytes).sha256 == file.sha256;
}

void Use(const std::string& name) {
  Pack pack;
  if (const std::string problem = pack.Open(PathOf(name)); !problem.empty()) return Log::Error("{0}", problem);
  for (std::string_view entry : pack.Names(""))
    if (!entry.starts_with("table/") && !entry.starts_with("layout/"))
      return Log::Error("{0} holds {1}, which no update may bring", name, entry);
  std::vector<TableBase*> tables = ConfigLoader::Tables();
  std::erase_if(tables, [&](const TableBase* table) { return !pack.Contains("table/" + table->Asset()); });
  for (TableBase* table : tables) table->Read(pack.Find("table/" + table->Asset()));
  if (std::all_of(tables.begin(), tables.end(), [](const TableBase* table) { return table->IsLoad(); }))
    return GamePack().Cover(std::move(pack));
  Log::Error("{0} is not for this game", name);
  for (TableBase* table : tables) table->Clear();  // the start reads ours
}

bool IsForUs(const ContentCatalogue& catalogue) { return catalogue.version == Korvo::KorvoSDK::UTGetVersionName(); }

std::optional<ContentCatalogue> ReadCatalogue(const std::string& text) {
  std::optional<ContentCatalogue> catalogue = FromJson<ContentCatalogue>(text);
  const bool isSound =
      catalogue && std::all_of(catalogue->files.begin(), catalogue->files.end(), [](const auto& file) {
        return IsName(file.name) && file.size > 0 && file.size <= static_cast<std::int64_t>(LARGEST_FILE);
      });
  if (!isSound) catalogue.reset();
  return catalogue;
}
}  // namespace

ContentFile::ContentFile(std::string fileName, const std::string& bytes)
    : name(std::move(fileName)), size(static_cast<std::int64_t>(bytes.size())) {
  unsigned char sum[32];
  mbedtls_sha256_ret(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), sum, 0);
  for (const unsigned char byte : sum) sha256 += fmt::format("{:02x}", byte);
}

bool UpdateAA::UseKept() {
  const std::optional<ContentCatalogue> kept = ReadCatalogue(Files::Read(PathOf(KEPT)));
  if (!kept || !IsForUs(*kept)) return false;
  // All or nothing: they were made for each other.
  for (const ContentFile& file : kept->files)
    if (!IsRight(file, Files::Read(PathOf(file.name)))) return false;
  for (const ContentFile& file : kept->files) Use(file.name);
  return true;
}

Task<bool> UpdateAA::DoUpdate() {
  _progress = 0;
  if (Catalogue.empty()) co_return true;
  Download fresh(Catalogue, LARGEST_CATALOGUE);
  co_await Until([&] { return fresh.Continue(); });
  const std::optional<ContentCatalogue> catalogue =
      fresh.IsWhole() ? ReadCatalogue(fresh.Bytes()) : std::optional<ContentCatalogue>{};
  if (!catalogue || !IsForUs(*catalogue)) {
    UseKept();
    co_return true;
  }

  std::vector<ContentFile> missing;
  for (const ContentFile& file : catalogue->files)
    if (!IsRight(file, Files::Read(PathOf(file.name)))) missing.push_back(file);
  // Files of last time stay in use until all new ones are whole.
  if (!co_await Fetch(missing)) co_return false;
  for (const ContentFile& file : missing) {
    if (Files::Rename(PathOf(file.name + NEW), PathOf(file.name))) continue;
    Log::Error("{0} cannot be kept", file.name);
    co_return false;
  }
  Files::Write(PathOf(KEPT), fresh.Bytes());
  for (const ContentFile& file : catalogue->files) Use(file.name);
  _progress = 1;
  co_return true;
}

Task<bool> UpdateAA::Fetch(std::vector<ContentFile> files) {
  std::int64_t size = 0, done = 0;
  for (const ContentFile& file : files) size += file.size;
  Log::Info("Acquire sizes finished. To download ~({0} bytes)", size);
  for (const ContentFile& file : files) {
    if (!IsRight(file, Files::Read(PathOf(file.name + NEW)))) {
      Log::Info("start down load asset:{0}", file.name);
      Download transfer(Catalogue.substr(0, Catalogue.rfind('/') + 1) + file.name, static_cast<std::size_t>(file.size));
      while (!transfer.Continue()) {
        _progress = static_cast<float>(done + static_cast<std::int64_t>(transfer.Size())) / static_cast<float>(size);
        co_await NextFrame();
      }
      if (!transfer.IsWhole() || !IsRight(file, transfer.Bytes()) ||
          !Files::Write(PathOf(file.name + NEW), transfer.Bytes())) {
        Log::Error("{0} did not come whole", file.name);
        co_return false;
      }
    }
    done += file.size;
  }
  co_return true;
}
