#include "engine/StorePlace.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include "engine/desktop/StoreFile.h"
#include "engine/desktop/StoreKeeper.h"

// Files of the folder: `values` with its write-ahead log, `lock`, `copies/0012-2026-12-31` and, after damage,
// `damaged`.
namespace fs = std::filesystem;
using namespace StoreFile;

struct StorePlace::Impl {
  static EResult Meaning(int result) {
    const bool isForbidden = (result & 255) == SQLITE_READONLY || result == SQLITE_PERM;
    return result == SQLITE_OK ? EResult::Done
           : IsBusy(result)    ? EResult::Busy
           : IsDamage(result)  ? EResult::Damaged
           : isForbidden       ? EResult::Forbidden
                               : EResult::Failed;
  }
  // Nobody may make a file there, or not even the folder.
  bool IsClosed() const {
    std::error_code error;
    fs::create_directories(folder, error);
    if (!error && faccessat(AT_FDCWD, folder.c_str(), W_OK, AT_EACCESS) != 0) error = {errno, std::generic_category()};
    return error == std::errc::permission_denied || error == std::errc::read_only_file_system;
  }
  EResult Tell(int newResult) { return Meaning(result = newResult); }

  // Opens the file for writing.
  int Connect(int patience) {
    int opened = SQLITE_OK;
    frame = OpenDatabase(folder / "values", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, opened);
    sqlite3_busy_timeout(frame.get(), patience);
    sqlite3_db_config(frame.get(), SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    const auto execute = [&](const char* text) {
      if (opened == SQLITE_OK && !Execute(frame.get(), text)) opened = sqlite3_errcode(frame.get());
    };
    const std::uint32_t logLength = LogLength(folder);
    execute("pragma journal_mode = wal; pragma synchronous = normal; pragma schema_version");
    isLogCut |= opened == SQLITE_OK && LogLength(folder) < logLength;
    execute(
        "create table if not exists value(key text primary key, value) without rowid;"
        "create table if not exists stamp(id integer primary key, sum, commits);"
        // For others who write here, such as an earlier version: they know of no sum, so none is left.
        "create trigger if not exists added after insert on value begin delete from stamp; end;"
        "create trigger if not exists changed after update on value begin delete from stamp; end;"
        "create trigger if not exists erased after delete on value begin delete from stamp; end;"
        "begin immediate; rollback");
    if (opened == SQLITE_OK && sqlite3_db_readonly(frame.get(), "main")) opened = SQLITE_READONLY;
    if (opened != SQLITE_OK) {
      frame.reset();
      return (opened & 255) == SQLITE_CANTOPEN && IsClosed() ? SQLITE_PERM : opened;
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
  void StartKeeper() {
    if (!frame || keeper) return;
    try {
      keeper = std::make_unique<StoreKeeper>(folder);
    } catch (const std::system_error&) {  // the system has no more threads; the next commit asks again
    }
  }
  void Disconnect() {
    keeper.reset();
    for (Statement* statement : {&begin, &commit, &put, &erase, &stamp}) statement->reset();
    frame.reset();
  }

  // Reads a file that cannot be opened for writing.
  int ReadOnly(StoreValues& values) {
    const fs::path path = folder / "values";
    if (std::error_code error; !fs::exists(path, error) && !error) return SQLITE_OK;
    int read = SQLITE_OK;
    Database database = OpenDatabase(path, SQLITE_OPEN_READONLY, read);
    if (read == SQLITE_OK) read = ReadValues(database.get(), values);
    if (read == SQLITE_OK || IsDamage(read)) return read;
    // No room for the log's index. Who has the file for himself needs none.
    values = {};
    database.reset();
    database = OpenDatabase(path, SQLITE_OPEN_READWRITE, read);
    if (read == SQLITE_OK && Execute(database.get(), "pragma locking_mode = exclusive"))
      read = ReadValues(database.get(), values);
    if (read == SQLITE_OK || IsDamage(read)) return read;
    // Without its log the file is an old game, and what is played on from it would be stored over the newer one.
    values = {};
    database.reset();
    std::error_code error;
    if (const auto log = fs::file_size(folder / "values-wal", error); !error && log > 0) return read;
    database = OpenStill(path, read);
    return read == SQLITE_OK ? ReadValues(database.get(), values) : read;
  }

  static int Run(const Statement& statement) {
    const int done = sqlite3_step(statement.get());
    sqlite3_reset(statement.get());
    return done == SQLITE_DONE ? SQLITE_OK : done;
  }
  int WriteValue(const Entry& entry) {
    const auto& [key, value] = entry;
    const Statement& statement = value.held.index() ? put : erase;
    sqlite3_bind_text(statement.get(), 1, key.data(), static_cast<int>(key.size()), SQLITE_STATIC);
    if (const int* number = std::get_if<int>(&value.held)) sqlite3_bind_int(statement.get(), 2, *number);
    if (const float* number = std::get_if<float>(&value.held)) sqlite3_bind_double(statement.get(), 2, *number);
    if (const std::string* text = std::get_if<std::string>(&value.held))
      sqlite3_bind_text(statement.get(), 2, text->data(), static_cast<int>(text->size()), SQLITE_STATIC);
    return Run(statement);
  }
  int WriteStamp(const StoreValues::Stamp& values) {
    sqlite3_bind_int64(stamp.get(), 1, values.sum);
    sqlite3_bind_int64(stamp.get(), 2, values.commits);
    return Run(stamp);
  }
  int Write(const StoreValues& values, const std::vector<Entry*>& changed) {
    int written = Run(begin);
    for (std::size_t i = 0; written == SQLITE_OK && i < changed.size(); ++i) written = WriteValue(*changed[i]);
    if (written == SQLITE_OK) written = WriteStamp(values.stamp);
    if (written == SQLITE_OK) written = Run(commit);
    if (written != SQLITE_OK) written = sqlite3_errcode(frame.get());
    if (!sqlite3_get_autocommit(frame.get())) Execute(frame.get(), "rollback");
    return written;
  }

  // A name that only one program of this machine can have, for disks that know no locks. Like those it goes with the
  // process, however that ends.
  bool TakeName() {
    struct stat info {};
    if (stat(folder.c_str(), &info) != 0) return true;
    name = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    const std::string text = fmt::format("hearthwall/{}/{}", info.st_dev, info.st_ino);
    text.copy(address.sun_path + 1, sizeof address.sun_path - 1);
    const auto size = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + text.size());
    for (int tries = 0; bind(name, reinterpret_cast<const sockaddr*>(&address), size) != 0; ++tries) {
      if (errno != EADDRINUSE) return true;
      if (tries == 30) return false;
      usleep(10'000);
    }
    return true;
  }

  fs::path folder;
  int name = -1;
  Database lock, frame;
  Statement begin, commit, put, erase, stamp;
  bool isLogCut = false;  // its end was lost to damage
  int pagesInLog = 0, result = SQLITE_OK;
  std::unique_ptr<StoreKeeper> keeper;
};

StorePlace::StorePlace() : _impl(std::make_unique<Impl>()) {}
StorePlace::~StorePlace() {
  _impl->Disconnect();
  if (_impl->name >= 0) close(_impl->name);
}

std::string StorePlace::Open(const std::string& folder) {
  Impl& my = *_impl;
  my.folder = folder;
  std::error_code error;
  fs::create_directories(my.folder, error);

  // An open transaction on a file of its own, which other machines see as well.
  int result = SQLITE_OK;
  my.lock = OpenDatabase(my.folder / "lock", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, result);
  sqlite3_busy_timeout(my.lock.get(), 300);  // the last game may be closing
  if (result == SQLITE_OK &&
      (!my.TakeName() || IsBusy(sqlite3_exec(my.lock.get(), "begin exclusive", nullptr, nullptr, nullptr))))
    return fmt::format("The game already runs with the data in {}. Close it first, or choose another folder.", folder);
  return {};
}

StorePlace::EResult StorePlace::Read(StoreValues& values) {
  Impl& my = *_impl;
  int connected = SQLITE_OK;
  const auto tryToRead = [&] {
    connected = my.Connect(patience);
    return connected == SQLITE_OK ? ReadValues(my.frame.get(), values)
           : IsDamage(connected)  ? connected
                                  : my.ReadOnly(values);
  };
  int read = tryToRead();
  if (IsDamage(read)) {  // a disk may fail once and answer the next time
    my.Disconnect();
    values = {};
    read = tryToRead();
  }
  if (read != SQLITE_OK) return my.Tell(read);
  my.StartKeeper();
  if (std::exchange(my.isLogCut, false)) return EResult::Cut;
  // A header that asks for a newer SQLite: the file may be written, but never by us.
  if (connected == SQLITE_READONLY && access((my.folder / "values").c_str(), W_OK) == 0) {
    StartAnew();
    values.stamp.commits = 0;
    return EResult::Done;
  }
  my.Tell(connected);
  return EResult::Done;
}

StorePlace::EResult StorePlace::State() const { return _impl->frame ? EResult::Done : Impl::Meaning(_impl->result); }

StorePlace::EResult StorePlace::Write(const StoreValues& values, const std::vector<Entry*>& changed) {
  Impl& my = *_impl;
  if (my.keeper && my.keeper->FoundDamage()) return my.Tell(SQLITE_CORRUPT);
  if (my.frame)
    sqlite3_busy_timeout(my.frame.get(), patience);
  else if (const int connected = my.Connect(patience); connected != SQLITE_OK)
    return my.Tell(connected);
  const EResult result = my.Tell(my.Write(values, changed));
  if (result != EResult::Done) return result;
  my.StartKeeper();
  if (my.keeper)
    my.keeper->OnCommit(my.pagesInLog, values.stamp.commits);
  else if (my.pagesInLog > StoreKeeper::LARGE_LOG)
    sqlite3_wal_checkpoint_v2(my.frame.get(), nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
  return result;
}

void StorePlace::StartAnew() {
  Impl& my = *_impl;
  my.Disconnect();
  std::error_code error;
  for (const char* part : {"", "-wal", "-shm"}) {
    fs::remove_all(my.folder / fmt::format("damaged{}", part), error);
    fs::rename(my.folder / fmt::format("values{}", part), my.folder / fmt::format("damaged{}", part), error);
  }
  my.Tell(my.Connect(patience));
}

void StorePlace::EraseAll() {
  Impl& my = *_impl;
  my.Disconnect();
  std::error_code error;
  for (const char* name : {"copies", "damaged", "damaged-wal", "damaged-shm", "values-wal", "values-shm", "values"})
    fs::remove_all(my.folder / name, error);
  my.Tell(my.Connect(patience));
  my.StartKeeper();
}

std::vector<std::string> StorePlace::Copies() const { return FindCopies(_impl->folder); }

StorePlace::EResult StorePlace::ReadCopy(const std::string& name, StoreValues& values) {
  int result = SQLITE_OK;
  const Database copy = OpenStill(_impl->folder / "copies" / name, result);
  return Impl::Meaning(result == SQLITE_OK ? ReadValues(copy.get(), values) : result);
}

bool StorePlace::MakeCopy(const StoreValues&) {
  Impl& my = *_impl;
  my.keeper.reset();
  const bool isMade = my.frame && CopyDatabase(my.frame.get(), my.folder) == SQLITE_OK;
  my.StartKeeper();
  return isMade;
}

bool StorePlace::IsSafe(std::int64_t commit) {
  Impl& my = *_impl;
  my.StartKeeper();
  if (my.keeper) return my.keeper->IsSafe(commit);
  if (!my.frame || !SyncLog(my.frame.get())) return false;  // without threads the frame waits
  CopyDatabase(my.frame.get(), my.folder);
  return true;
}

void StorePlace::Rest() { _impl->keeper.reset(); }
std::string StorePlace::Why() const { return sqlite3_errstr(_impl->result); }
