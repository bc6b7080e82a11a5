#include "engine/Store.h"

#include <unistd.h>

#include "engine/Log.h"
#include "engine/StoreFile.h"
#include "engine/StoreKeeper.h"

// Files of the folder: `values` with its write-ahead log, `lock`, `copies/0012-2026-12-31` (a number that grows and
// the day) and, after damage, `damaged`.
namespace fs = std::filesystem;
using namespace StoreFile;

namespace {
constexpr int RETRY_AFTER = 60;  // frames, while nothing can be saved
constexpr int PATIENCE = 50;     // ms, with whom else writes to the file; mostly our own second thread
constexpr int PATIENCE_AT_END = 2000;
constexpr int BUSY_FRAMES = 20;  // in a row, a second: then somebody keeps the file for himself
}  // namespace

struct Store::Impl {
  using Entry = StoreValues::Entry;
  using Held = StoreValues::Held;

  // Opens the file for writing. Answers an SQLite result.
  int Connect() {
    int result = SQLITE_OK;
    frame = OpenDatabase(folder / "values", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, result);
    SetPatience(PATIENCE);
    const std::uint32_t logLength = LogLength(folder);
    if (result == SQLITE_OK &&
        !Execute(frame.get(), "pragma journal_mode = wal; pragma synchronous = normal; pragma schema_version"))
      result = sqlite3_errcode(frame.get());
    isLogCut = LogLength(folder) < logLength;
    if (result == SQLITE_OK && !Execute(frame.get(),
                                        "create table if not exists value(key text primary key, value) without rowid;"
                                        "create table if not exists stamp(id integer primary key, sum, commits);"
                                        "begin immediate; rollback"))
      result = sqlite3_errcode(frame.get());
    if (result == SQLITE_OK && sqlite3_db_readonly(frame.get(), "main")) result = SQLITE_READONLY;
    if (result != SQLITE_OK) {
      frame.reset();
      return result;
    }
    sqlite3_wal_hook(
        frame.get(),
        [](void* pages, sqlite3*, const char*, int count) { return *static_cast<int*>(pages) = count, SQLITE_OK; },
        &pagesInLog);
    begin = Prepare(frame.get(), "begin immediate");
    commit = Prepare(frame.get(), "commit");
    put =
        Prepare(frame.get(), "insert into value values(?1, ?2) on conflict(key) do update set value = excluded.value");
    erase = Prepare(frame.get(), "delete from value where key = ?1");
    stamp = Prepare(frame.get(), "replace into stamp values(1, ?1, ?2)");
    return put && erase && stamp ? SQLITE_OK : SQLITE_CORRUPT;
  }
  // Who waited in vain for the file does not hold up later frames.
  void SetPatience(int milliseconds) {
    if (frame) sqlite3_busy_timeout(frame.get(), trouble == EStoreNotice::None ? milliseconds : 0);
  }
  // `result` is what hinders us from saving, SQLITE_OK that nothing does.
  void SetTrouble(int result) {
    trouble = result == SQLITE_OK ? EStoreNotice::None : IsBusy(result) ? EStoreNotice::InUse : EStoreNotice::NotSaving;
    busyFrames = 0;
    framesToRetry = result == SQLITE_OK ? 0 : RETRY_AFTER;
    SetPatience(PATIENCE);
  }
  void StartKeeper() {
    if (frame && !keeper) keeper = std::make_unique<StoreKeeper>(folder);
  }
  void Disconnect() {
    keeper.reset();
    for (Statement* statement : {&begin, &commit, &put, &erase, &stamp}) statement->reset();
    frame.reset();
  }

  // Puts a damaged file out of the way and begins a new one.
  void StartAnew() {
    Disconnect();
    std::error_code error;
    for (const char* part : {"", "-wal", "-shm"}) {
      fs::remove_all(folder / fmt::format("damaged{}", part), error);
      fs::rename(folder / fmt::format("values{}", part), folder / fmt::format("damaged{}", part), error);
    }
    Connect();
  }

  // Reads a file that cannot be opened for writing.
  int ReadOnly() {
    const fs::path path = folder / "values";
    if (std::error_code error; !fs::exists(path, error) && !error) return SQLITE_OK;
    int result = SQLITE_OK;
    Database database = OpenDatabase(path, SQLITE_OPEN_READONLY, result);
    if (result == SQLITE_OK) result = ReadValues(database.get(), values);
    if (result == SQLITE_OK || IsDamage(result)) return result;
    // No room for the log's index. Who has the file for himself needs none.
    values = {};
    database.reset();
    database = OpenDatabase(path, SQLITE_OPEN_READWRITE, result);
    if (result == SQLITE_OK && Execute(database.get(), "pragma locking_mode = exclusive"))
      result = ReadValues(database.get(), values);
    if (result == SQLITE_OK || IsDamage(result)) return result;
    // Without its log the file is an old game, and what is played on from it would be stored over the newer one.
    values = {};
    database.reset();
    std::error_code error;
    if (const auto log = fs::file_size(folder / "values-wal", error); !error && log > 0) return result;
    database = OpenStill(path, result);
    return result == SQLITE_OK ? ReadValues(database.get(), values) : result;
  }

  // Only if it is newer than what we have.
  bool ReadNewestCopy() {
    for (const fs::path& path : FindCopies(folder)) {
      int result = SQLITE_OK;
      Database database = OpenStill(path, result);
      StoreValues copy;
      if (result == SQLITE_OK) result = ReadValues(database.get(), copy);
      if (result != SQLITE_OK || copy.map.empty()) continue;
      if (!values.map.empty() && copy.stamp.commits <= values.stamp.commits) return false;
      Log::Warn("saved values come from the copy {0}", path.filename().string());
      values = std::move(copy);
      return true;
    }
    return false;
  }

  void MarkAll() {
    for (Entry& entry : values.map) Mark(entry);
  }
  void Mark(Entry& entry) {
    if (entry.second.isChanged) return;
    entry.second.isChanged = true;
    changed.push_back(&entry);
  }
  void Set(std::string_view key, Held held) {
    auto found = values.map.find(key);
    if (found == values.map.end()) found = values.map.try_emplace(std::string(key)).first;
    if (found->second.held == held) return;
    found->second.held = std::move(held);
    if (!folder.empty()) Mark(*found);
  }
  template <class T>
  const T* Find(std::string_view key) const {
    auto found = values.map.find(key);
    return found == values.map.end() ? nullptr : std::get_if<T>(&found->second.held);
  }

  static int Run(const Statement& statement) {
    const int result = sqlite3_step(statement.get());
    sqlite3_reset(statement.get());
    return result == SQLITE_DONE ? SQLITE_OK : result;
  }
  int Write(Entry& entry) {
    values.Add(entry);
    const auto& [key, value] = entry;
    const Statement& statement = value.held.index() ? put : erase;
    sqlite3_bind_text(statement.get(), 1, key.data(), static_cast<int>(key.size()), SQLITE_STATIC);
    if (const int* number = std::get_if<int>(&value.held)) sqlite3_bind_int(statement.get(), 2, *number);
    if (const float* number = std::get_if<float>(&value.held)) sqlite3_bind_double(statement.get(), 2, *number);
    if (const std::string* text = std::get_if<std::string>(&value.held))
      sqlite3_bind_text(statement.get(), 2, text->data(), static_cast<int>(text->size()), SQLITE_STATIC);
    return Run(statement);
  }
  int WriteStamp() {
    sqlite3_bind_int64(stamp.get(), 1, values.stamp.sum);
    sqlite3_bind_int64(stamp.get(), 2, ++values.stamp.commits);
    return Run(stamp);
  }
  int WriteChanged() {
    int result = Run(begin);
    for (std::size_t i = 0; result == SQLITE_OK && i < changed.size(); ++i) result = Write(*changed[i]);
    if (result == SQLITE_OK) result = WriteStamp();
    if (result == SQLITE_OK) result = Run(commit);
    if (result != SQLITE_OK) result = sqlite3_errcode(frame.get());
    if (!sqlite3_get_autocommit(frame.get())) Execute(frame.get(), "rollback");
    return result;
  }

  fs::path folder;
  Database lock, frame;
  Statement begin, commit, put, erase, stamp;
  bool isLogCut = false;  // its end was lost to damage
  int pagesInLog = 0;
  std::unique_ptr<StoreKeeper> keeper;
  StoreValues values;
  std::vector<Entry*> changed;  // since the last commit
  EStoreNotice atStart = EStoreNotice::None;
  EStoreNotice trouble = EStoreNotice::None;  // with saving, right now
  int framesToRetry = 0, busyFrames = 0;
};

Store::Store() : _impl(std::make_unique<Impl>()) {}
Store::~Store() { Close(); }

std::string Store::Open(const std::string& folder) {
  Close();
  Impl& my = *_impl;
  my.folder = folder;
  std::error_code error;
  fs::create_directories(my.folder, error);

  // An open transaction on a file of its own: the system ends it with the process, however that ends.
  int result = SQLITE_OK;
  my.lock = OpenDatabase(my.folder / "lock", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, result);
  sqlite3_busy_timeout(my.lock.get(), 300);  // the last game may be closing
  if (result == SQLITE_OK &&
      (sqlite3_exec(my.lock.get(), "begin exclusive", nullptr, nullptr, nullptr) & 255) == SQLITE_BUSY) {
    Close();
    return fmt::format("The game already runs with the data in {}. Close it first, or choose another folder.", folder);
  }

  const int connected = result = my.Connect();
  // A header that asks for a newer SQLite: the file may be written, but never by us.
  const bool isSealed = result == SQLITE_READONLY && access((my.folder / "values").c_str(), W_OK) == 0;
  result = result == SQLITE_OK ? ReadValues(my.frame.get(), my.values) : IsDamage(result) ? result : my.ReadOnly();
  if (result == SQLITE_OK && isSealed) {
    my.StartAnew();
    my.MarkAll();
  }
  if (result != SQLITE_OK && !IsDamage(result)) {
    Close();
    return fmt::format("The saved progress in {} cannot be read ({}). Please allow the game to read it.", folder,
                       sqlite3_errstr(result));
  }
  if (result != SQLITE_OK) {
    Log::Error("the saved values in {0} are damaged: {1}", folder, sqlite3_errstr(result));
    my.values = {};
    my.StartAnew();
    my.atStart = EStoreNotice::Lost;
  }
  const bool isCut = std::exchange(my.isLogCut, false);
  if (isCut) {
    Log::Error("the newest saved values in {0} are damaged", folder);
    my.atStart = my.values.map.empty() ? EStoreNotice::Lost : EStoreNotice::Restored;
  }
  if ((isCut || my.values.map.empty()) && my.ReadNewestCopy()) {
    if (isCut) my.StartAnew();
    my.MarkAll();
    my.atStart = EStoreNotice::Restored;
  }
  if (my.values.stamp.commits == 0) my.MarkAll();  // an earlier version stored them
  if (!my.frame) {
    my.SetTrouble(connected);
    Log::Warn("nothing can be saved in {0}", folder);
  }
  Commit();
  my.StartKeeper();
  return {};
}

void Store::Close() {
  _impl->framesToRetry = 0;  // the last chance
  if (_impl->frame) sqlite3_busy_timeout(_impl->frame.get(), PATIENCE_AT_END);
  Commit();
  _impl->keeper.reset();
  Commit();  // if the keeper was in the way
  _impl->Disconnect();
  _impl = std::make_unique<Impl>();
}

EStoreNotice Store::Notice() const { return _impl->trouble == EStoreNotice::None ? _impl->atStart : _impl->trouble; }

bool Store::Has(std::string_view key) const {
  auto found = _impl->values.map.find(key);
  return found != _impl->values.map.end() && found->second.held.index() != 0;
}
int Store::GetInt(std::string_view key, int otherwise) const {
  const int* value = _impl->Find<int>(key);
  return value ? *value : otherwise;
}
float Store::GetFloat(std::string_view key, float otherwise) const {
  const float* value = _impl->Find<float>(key);
  return value ? *value : otherwise;
}
std::string Store::GetString(std::string_view key, std::string_view otherwise) const {
  const std::string* value = _impl->Find<std::string>(key);
  return value ? *value : std::string(otherwise);
}
void Store::SetInt(std::string_view key, int value) { _impl->Set(key, value); }
void Store::SetFloat(std::string_view key, float value) {
  if (std::isnan(value)) return Erase(key);  // no file can keep it
  _impl->Set(key, value);
}
void Store::SetString(std::string_view key, std::string_view value) { _impl->Set(key, std::string(value)); }
void Store::Erase(std::string_view key) {
  if (Has(key)) _impl->Set(key, std::monostate{});
}

void Store::Commit() {
  Impl& my = *_impl;
  if (my.changed.empty() || (my.framesToRetry > 0 && --my.framesToRetry > 0)) return;
  int result = !my.frame ? my.Connect() : my.keeper && my.keeper->FoundDamage() ? SQLITE_CORRUPT : SQLITE_OK;
  if (result == SQLITE_OK) result = my.WriteChanged();
  if (IsDamage(result)) {
    Log::Error("the saved values were damaged while the game ran; they are written anew");
    my.StartAnew();
    my.MarkAll();
    result = my.frame ? my.WriteChanged() : SQLITE_CANTOPEN;
  }
  if (IsBusy(result) && my.trouble == EStoreNotice::None && ++my.busyFrames < BUSY_FRAMES)
    return;  // all of it goes with the next frame
  if (result != SQLITE_OK) {
    if (my.trouble == EStoreNotice::None) Log::Error("saving failed: {0}", sqlite3_errstr(result));
    my.SetTrouble(result);
    return;
  }
  for (Impl::Entry* entry : my.changed) entry->second.isChanged = false;
  my.changed.clear();
  my.busyFrames = 0;
  if (my.trouble != EStoreNotice::None) my.SetTrouble(SQLITE_OK);
  my.StartKeeper();
  my.keeper->OnCommit(my.pagesInLog);
}

void Store::EraseAll() {
  Impl& my = *_impl;
  my.values = {};
  my.changed.clear();
  if (my.folder.empty()) return;
  my.Disconnect();
  std::error_code error;
  for (const char* name : {"copies", "damaged", "damaged-wal", "damaged-shm", "values-wal", "values-shm", "values"})
    fs::remove_all(my.folder / name, error);
  my.Connect();
  my.StartKeeper();
}

bool Store::MakeCopy() {
  Impl& my = *_impl;
  my.keeper.reset();
  const bool isMade = my.frame && CopyDatabase(my.frame.get(), my.folder) == SQLITE_OK;
  my.StartKeeper();
  return isMade;
}

Store& GameStore() {
  static Store& store = *new Store;
  return store;
}
