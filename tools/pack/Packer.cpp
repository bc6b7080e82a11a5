/*
 * Collects what the steps of the packer find, the entries, problems and names, under one lock, and
 * settles it all in Write. Names are compared only there, so a name may be used before it is
 * defined. Results that take long to make are kept as files between runs by Remember, while Each
 * spreads work over threads. Write reads the lists without the lock, so all other work has to be
 * done by then.
 */
#include "pack/Packer.h"

#include <atomic>
#include <fstream>
#include <iterator>
#include <thread>

#include "engine/Log.h"

namespace fs = std::filesystem;

namespace {
constexpr auto FORGET_AFTER = std::chrono::hours(24 * 7);

std::string ReadFile(const fs::path& path, bool& found) {
  std::ifstream in(path, std::ios::binary);
  found = in.good();
  return {std::istreambuf_iterator<char>(in), {}};
}

// With the error code, a folder that cannot be opened simply gives no files.
void Forget(const fs::path& memory) {
  std::error_code error;
  for (const auto& file : fs::directory_iterator(memory, error))
    if (fs::file_time_type::clock::now() - file.last_write_time(error) > FORGET_AFTER) fs::remove(file.path(), error);
}
}  // namespace

Packer::Packer(fs::path content, fs::path packages, fs::path memory)
    : content(std::move(content)), packages(std::move(packages)), _memory(std::move(memory)) {
  std::error_code error;
  fs::create_directories(_memory, error);
  // Uses the member, since the parameter of the constructor has been moved from.
  Forget(_memory);
}

std::vector<std::string> Packer::Files(const std::string& folder, std::string_view ending) const {
  std::vector<std::string> files;
  std::error_code error;
  for (const auto& entry : fs::recursive_directory_iterator(content / folder, error))
    if (entry.is_regular_file() && entry.path().extension() == ending)
      files.push_back(fs::relative(entry.path(), content).generic_string());
  // The file system lists files in no fixed order; sorting gives each run the same one.
  std::sort(files.begin(), files.end());
  return files;
}

std::string Packer::Read(const std::string& file) {
  bool found = false;
  std::string text = ReadFile(content / file, found);
  // The caller goes on with an empty text; the problem keeps the pack from being written.
  if (!found) Report({file}, "cannot be read");
  return text;
}

void Packer::Add(PackEntry entry) {
  std::scoped_lock lock(_guard);
  _entries.push_back(std::move(entry));
}

void Packer::Report(const Place& place, std::string reason) {
  std::scoped_lock lock(_guard);
  _problems.push_back({place, std::move(reason)});
}

bool Packer::Define(std::string_view kind, std::string_view name) {
  std::scoped_lock lock(_guard);
  return _defined[std::string(kind)].emplace(name).second;
}

void Packer::Refer(std::string_view kind, std::string_view name, const Place& place) {
  std::scoped_lock lock(_guard);
  _uses.push_back({std::string(kind), std::string(name), place});
}

// The file is named by the hash of the key, as 16 hex digits, and holds nothing but the result.
std::optional<Packer::Bytes> Packer::Remember(std::string_view key, const std::function<std::optional<Bytes>()>& make) {
  fs::path path = _memory / fmt::format("{:016x}", std::hash<std::string_view>()(key));
  bool found = false;
  std::string known = ReadFile(path, found);
  std::error_code error;
  if (found) {
    // A result in use becomes young again, so Forget removes only what no run has asked for in a
    // week.
    fs::last_write_time(path, fs::file_time_type::clock::now(), error);
    return BytesOf(known);
  }
  std::optional<Bytes> made = make();
  // A failure is not kept: the next run tries again.
  if (!made) return made;
  // Another packer may be writing the same file: each writes its own and moves it into place.
  fs::path beside = path;
  beside +=
      fmt::format(".{}", std::hash<std::thread::id>()(std::this_thread::get_id()) ^
                             static_cast<std::size_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
  std::ofstream out(beside, std::ios::binary);
  out.write(reinterpret_cast<const char*>(made->data()), static_cast<std::streamsize>(made->size()));
  // Closed before the check, since the last bytes may fail only when they are flushed. If writing
  // or moving fails, the file beside is removed and the result is still answered.
  out.close();
  if (out) fs::rename(beside, path, error);
  if (!out || error) fs::remove(beside, error);
  return made;
}

// Each worker takes the next free number when it is done with one, so a long piece of work does
// not hold up the others. The threads are joined when the vector goes, before the counter they
// share. An exception that leaves work would end the program.
void Packer::Each(std::size_t count, const std::function<void(std::size_t)>& work) {
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> workers;
  for (std::size_t i = 0; i < std::min<std::size_t>(count, std::thread::hardware_concurrency()); ++i)
    workers.emplace_back([&] {
      for (std::size_t at = next++; at < count; at = next++) work(at);
    });
}

void Packer::Await(std::string_view kind, std::string_view name, const Place& place) {
  std::scoped_lock lock(_guard);
  _awaited.push_back({std::string(kind), std::string(name), place});
}

std::string Packer::Write(const std::string& path) {
  const auto isDefined = [this](const Use& use) {
    auto names = _defined.find(use.kind);
    return names != _defined.end() && names->second.contains(use.name);
  };
  // The views point into _awaited, which must not change while they are used.
  std::set<std::pair<std::string_view, std::string_view>> awaited;
  for (const Use& use : _awaited) {
    awaited.emplace(use.kind, use.name);
    if (isDefined(use))
      Log::Warn("{}:{}: there is a {} \"{}\" now, the line can go", (content / use.place.file).generic_string(),
                use.place.line, use.kind, use.name);
  }
  // Report takes the lock itself, so holding it here would block forever. What it adds has to be
  // there before the check for problems below.
  for (const Use& use : _uses)
    if (!isDefined(use) && !awaited.contains({use.kind, use.name}))
      Report(use.place, fmt::format("there is no {} \"{}\"", use.kind, use.name));
  if (_problems.empty()) return WritePack(path, std::move(_entries));

  // The reason is part of the order, so equal problems end up side by side, where unique drops all
  // but one.
  auto order = [](const Problem& p) { return std::tie(p.place.file, p.place.line, p.place.column, p.reason); };
  std::sort(_problems.begin(), _problems.end(),
            [&](const Problem& a, const Problem& b) { return order(a) < order(b); });
  auto same = std::unique(_problems.begin(), _problems.end(),
                          [&](const Problem& a, const Problem& b) { return order(a) == order(b); });
  _problems.erase(same, _problems.end());
  std::string lines;
  for (const Problem& p : _problems) {
    lines += (content / p.place.file).generic_string();
    if (p.place.line) lines += fmt::format(":{}:{}", p.place.line, p.place.column);
    lines += ": " + p.reason + "\n";
  }
  return lines;
}

Place PlaceIn(const std::string& file, std::string_view text, std::size_t offset) {
  std::string_view before = text.substr(0, offset);
  auto line = std::count(before.begin(), before.end(), '\n') + 1;
  return {file, static_cast<int>(line), static_cast<int>(before.size() - (before.rfind('\n') + 1)) + 1};
}

Packer::Bytes BytesOf(std::string_view text) {
  auto* start = reinterpret_cast<const std::byte*>(text.data());
  return {start, start + text.size()};
}
