#include "engine/Pack.h"

#define ZSTD_STATIC_LINKING_ONLY  // to unpack into memory that stays where it is, without another copy
#include <zstd.h>

#include <atomic>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <mutex>
#include <sstream>

#include "engine/Files.h"
#include "engine/MappedFile.h"

// The file: Header, large entries, the index, small entries. The index has a Record for each entry, sorted by name, and
// then all names. One sum covers it and all that follows. Numbers are little endian, as on every phone and desktop.
namespace fs = std::filesystem;
namespace {
constexpr std::array<char, 8> MAGIC{'H', 'W', 'P', 'A', 'C', 'K', '0', '1'};
constexpr std::uint64_t ALIGNMENT = 16;             // so that records of numbers can be read where they lie
constexpr std::uint64_t LARGEST_ENTRY = 256 << 20;  // unpacked
constexpr std::uint64_t SMALL_ENTRY = 256 << 10;    // tables, templates, sounds; not pages, typefaces and most music

struct Header {
  std::array<char, 8> magic = MAGIC;
  std::uint64_t fileSize = 0, indexOffset = 0, indexHash = 0, count = 0;
};
struct Record {
  std::uint64_t offset = 0, size = 0;
  std::uint64_t unpackedSize = 0;  // 0: not compressed
  std::uint32_t nameOffset = 0, nameSize = 0;
};

std::uint64_t Hash(std::span<const std::byte> bytes) {  // FNV-1a
  std::uint64_t hash = 14695981039346656037u;
  for (std::byte b : bytes) hash = (hash ^ static_cast<std::uint64_t>(b)) * 1099511628211u;
  return hash;
}

bool Unpack(std::string_view name, std::span<const std::byte> from, std::span<std::byte> to) {
  bool sound = ZSTD_decompress(to.data(), to.size(), from.data(), from.size()) == to.size();
  if (!sound) Log::Error("{} in the pack is damaged", name);
  return sound;
}
}  // namespace

struct Pack::Impl {
  struct Entry {
    std::string_view name;
    std::span<const std::byte> bytes;
    std::uint64_t unpackedSize = 0;
    std::vector<std::byte> unpacked;
    bool damaged = false;
  };

  explicit Impl(const std::string& path) : file(path) {}
  ~Impl() { delete newer; }

  bool ReadIndex() {
    std::span<const std::byte> all = file.Bytes();
    Header header;
    if (all.size() < sizeof header) return false;
    std::memcpy(&header, all.data(), sizeof header);
    if (header.magic != MAGIC || header.fileSize != all.size() || header.indexOffset > all.size()) return false;
    std::span<const std::byte> index = all.subspan(header.indexOffset);
    if (Hash(index) != header.indexHash) return false;
    if (header.count > index.size() / sizeof(Record)) return false;
    std::span<const std::byte> names = index.subspan(header.count * sizeof(Record));
    entries.resize(header.count);
    for (std::size_t i = 0; i < entries.size(); ++i) {
      Record r;
      std::memcpy(&r, index.data() + i * sizeof r, sizeof r);
      if (r.offset > all.size() || r.size > all.size() - r.offset) return false;
      if (r.nameOffset > names.size() || r.nameSize > names.size() - r.nameOffset) return false;
      if (r.unpackedSize > LARGEST_ENTRY) return false;
      entries[i].name = {reinterpret_cast<const char*>(names.data()) + r.nameOffset, r.nameSize};
      entries[i].bytes = all.subspan(r.offset, r.size);
      entries[i].unpackedSize = r.unpackedSize;
      if (i > 0 && entries[i].name <= entries[i - 1].name) return false;
    }
    return true;
  }
  Entry* Find(std::string_view name) {
    if (Impl* over = newer)
      if (Entry* entry = over->Find(name)) return entry;
    auto found = std::lower_bound(entries.begin(), entries.end(), name,
                                  [](const Entry& e, std::string_view n) { return e.name < n; });
    return found != entries.end() && found->name == name ? &*found : nullptr;
  }

  void ReadLater(const std::string& path) {
    const Entry* later = Find(Pack::LATER);
    if (!later) return;
    std::istringstream lines(std::string(reinterpret_cast<const char*>(later->bytes.data()), later->bytes.size()));
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      std::string file;
      words >> file;
      std::vector<std::string> names{std::istream_iterator<std::string>(words), {}};
      if (!names.empty()) parts.push_back({fs::path(path).replace_filename(file).string(), std::move(names)});
    }
  }

  MappedFile file;
  std::vector<Entry> entries;
  struct Part {
    std::string path;
    std::vector<std::string> names;
  };
  std::vector<Part> parts;  // that come later, or have come
  std::mutex unpacking;
  std::atomic<Impl*> newer = nullptr;  // ours; other threads may be reading when it comes
};

Pack::Pack() = default;
Pack::~Pack() = default;
Pack::Pack(Pack&&) noexcept = default;
Pack& Pack::operator=(Pack&&) noexcept = default;

std::string Pack::Open(const std::string& path) {
  _impl = std::make_unique<Impl>(path);
  if (!_impl->file.Bytes().empty() && _impl->ReadIndex()) {
    _impl->ReadLater(path);
    return {};
  }
  bool readable = !_impl->file.Bytes().empty();
  _impl.reset();
  return readable ? fmt::format("{} is damaged or of another version: build it again or install the game again", path)
                  : fmt::format("{} cannot be read: build it first or install the game again", path);
}

void Pack::Cover(Pack newer) {
  Impl* last = _impl.get();
  while (last->newer) last = last->newer;
  last->newer = newer._impl.release();
}

bool Pack::Contains(std::string_view name) const { return _impl && _impl->Find(name); }
bool Pack::IsComing(std::string_view name) const {
  return _impl && !_impl->Find(name) && std::ranges::any_of(_impl->parts, [name](const Impl::Part& part) {
           return std::ranges::find(part.names, name) != part.names.end();
         });
}
std::string Pack::NextPart(std::span<const std::string> wanted) const {
  const Impl::Part* next = nullptr;
  for (const Impl::Part& part : _impl ? std::span(_impl->parts) : std::span<Impl::Part>()) {
    if (_impl->Find(part.names.front())) continue;
    const auto isWanted = [&](const std::string& name) { return std::ranges::find(wanted, name) != wanted.end(); };
    if (std::ranges::any_of(part.names, isWanted)) return part.path;
    if (!next) next = &part;
  }
  return next ? next->path : std::string();
}

std::span<const std::byte> Pack::Find(std::string_view name) const {
  Impl::Entry* entry = _impl ? _impl->Find(name) : nullptr;
  if (!entry) return {};
  if (!entry->unpackedSize) return entry->bytes;
  std::scoped_lock lock(_impl->unpacking);
  if (entry->unpacked.empty() && !entry->damaged) {
    std::vector<std::byte> bytes(entry->unpackedSize);
    entry->damaged = !Unpack(name, entry->bytes, bytes);
    if (!entry->damaged) entry->unpacked = std::move(bytes);
  }
  return entry->unpacked;
}

std::string_view Pack::FindText(std::string_view name) const {
  std::span<const std::byte> bytes = Find(name);
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

bool Pack::ReadInto(std::string_view name, std::span<std::byte> to) const {
  PackReader reader(*this, name, to);
  while (reader.Next()) {
  }
  return reader.IsSound();
}

std::vector<std::string_view> Pack::Names(std::string_view prefix) const {
  std::vector<std::string_view> names;
  if (_impl)
    for (const auto& entry : _impl->entries)
      if (entry.name.starts_with(prefix)) names.push_back(entry.name);
  return names;
}

Pack& GamePack() {
  static Pack& pack = *new Pack;  // to the very end: a tune may still be decoded
  return pack;
}

struct PackReader::Stream {
  std::unique_ptr<ZSTD_DCtx, decltype(&ZSTD_freeDCtx)> context{ZSTD_createDCtx(), ZSTD_freeDCtx};
};

PackReader::PackReader(const Pack& pack, std::string_view name, std::span<std::byte> to) : _name(name), _to(to) {
  const Pack::Impl::Entry* entry = pack._impl ? pack._impl->Find(name) : nullptr;
  if (!entry || (entry->unpackedSize ? entry->unpackedSize : entry->bytes.size()) != to.size()) return;
  _from = entry->bytes;
  if (entry->unpackedSize) {
    _stream = std::make_unique<Stream>();
    ZSTD_decompressBegin(_stream->context.get());
  } else {
    std::copy(_from.begin(), _from.end(), to.begin());
    _done = to.size();
    _isSound = true;
  }
}
PackReader::~PackReader() = default;

bool PackReader::Next() {
  if (!_stream) return false;
  ZSTD_DCtx* const context = _stream->context.get();
  for (std::size_t made = 0, size; (size = ZSTD_nextSrcSizeToDecompress(context)) > 0 && size <= _from.size();) {
    made = ZSTD_decompressContinue(context, &_to[_done], _to.size() - _done, _from.data(), size);
    if (ZSTD_isError(made)) break;
    _from = _from.subspan(size);
    _done += made;
    if (made > 0) return true;
  }
  _isSound = ZSTD_nextSrcSizeToDecompress(context) == 0 && _done == _to.size();
  _stream.reset();
  if (!_isSound) Log::Error("{} in the pack is damaged", _name);
  return false;
}

std::vector<std::byte> Compress(std::span<const std::byte> bytes, int level) {
  std::unique_ptr<ZSTD_CCtx, decltype(&ZSTD_freeCCtx)> context(ZSTD_createCCtx(), ZSTD_freeCCtx);
  ZSTD_CCtx_setParameter(context.get(), ZSTD_c_compressionLevel, level);
  ZSTD_CCtx_setParameter(context.get(), ZSTD_c_checksumFlag, 1);
  std::vector<std::byte> packed(ZSTD_compressBound(bytes.size()));
  packed.resize(ZSTD_compress2(context.get(), packed.data(), packed.size(), bytes.data(), bytes.size()));
  return packed;
}

std::string WritePack(const std::string& path, std::vector<PackEntry> entries) {
  std::sort(entries.begin(), entries.end(), [](const PackEntry& a, const PackEntry& b) { return a.name < b.name; });
  auto twice = std::adjacent_find(entries.begin(), entries.end(),
                                  [](const PackEntry& a, const PackEntry& b) { return a.name == b.name; });
  if (twice != entries.end()) return fmt::format("{} is in the pack twice", twice->name);

  std::vector<Record> records;
  std::string names;
  for (const PackEntry& entry : entries) {
    Record r{.size = entry.bytes.size()};
    if (entry.compressed) {
      r.unpackedSize = ZSTD_getFrameContentSize(entry.bytes.data(), entry.bytes.size());
      if (r.unpackedSize == 0) r.size = 0;
    }
    if (r.unpackedSize > LARGEST_ENTRY)
      return fmt::format("{} is too large or not compressed by Compress()", entry.name);
    r.nameOffset = static_cast<std::uint32_t>(names.size());
    r.nameSize = static_cast<std::uint32_t>(entry.name.size());
    names += entry.name;
    records.push_back(r);
  }

  Header header{.fileSize = sizeof header, .count = records.size()};
  const auto place = [&](bool isSmall) {
    for (Record& r : records) {
      if ((r.size <= SMALL_ENTRY) != isSmall) continue;
      r.offset = (header.fileSize + ALIGNMENT - 1) / ALIGNMENT * ALIGNMENT;
      header.fileSize = r.offset + r.size;
    }
  };
  place(false);
  header.indexOffset = header.fileSize;
  header.fileSize += records.size() * sizeof(Record) + names.size();
  place(true);

  std::string file(header.fileSize, '\0');
  const auto put = [&](std::uint64_t at, const void* data, std::size_t size) {
    if (size) std::memcpy(file.data() + at, data, size);
  };
  for (std::size_t i = 0; i < entries.size(); ++i) put(records[i].offset, entries[i].bytes.data(), records[i].size);
  put(header.indexOffset, records.data(), records.size() * sizeof(Record));
  put(header.indexOffset + records.size() * sizeof(Record), names.data(), names.size());
  header.indexHash = Hash(std::as_bytes(std::span(file).subspan(header.indexOffset)));
  put(0, &header, sizeof header);
  if (Files::Write(path, file)) return {};
  return fmt::format("{} cannot be written: is there room, and may you write there?", path);
}
