#include "engine/desktop/StoreFile.h"

#include <fcntl.h>

#include <cerrno>
#include <cstdarg>
#include <fstream>

#include "engine/Allocations.h"

namespace fs = std::filesystem;

// Some disks know no locks, mostly those of other machines. The store does without them there: no two games have the
// same folder (StorePlace::Open).
static int LockIfPossible(int file, int command, ...) {
  va_list more;
  va_start(more, command);
  void* const what = va_arg(more, void*);
  va_end(more);
  const int done = fcntl(file, command, what);
  const bool isLock = command == F_SETLK || command == F_GETLK;
  if (done >= 0 || !isLock || (errno != ENOLCK && errno != ENOSYS && errno != EINVAL && errno != EOPNOTSUPP))
    return done;
  if (command == F_GETLK) static_cast<flock*>(what)->l_type = F_UNLCK;
  return 0;
}

StoreFile::Database StoreFile::OpenDatabase(const fs::path& name, int flags, int& result) {
  static sqlite3_vfs* const disk = sqlite3_vfs_find("unix");
  static const int isTaught [[maybe_unused]] =
      disk->xSetSystemCall(disk, "fcntl", reinterpret_cast<sqlite3_syscall_ptr>(LockIfPossible));
  sqlite3* database = nullptr;
  result = sqlite3_open_v2(name.c_str(), &database, flags | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_EXRESCODE, nullptr);
  if (!database) EndWithoutMemory();
  return Database(database);
}
bool StoreFile::Execute(sqlite3* database, const char* text) {
  return sqlite3_exec(database, text, nullptr, nullptr, nullptr) == SQLITE_OK;
}
StoreFile::Statement StoreFile::Prepare(sqlite3* database, const char* text) {
  sqlite3_stmt* statement = nullptr;
  sqlite3_prepare_v3(database, text, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
  return Statement(statement);
}
bool StoreFile::IsBusy(int result) { return (result & 255) == SQLITE_BUSY; }
// SQLITE_ERROR: the table is not the one that we made. SQLITE_NOMEM: a row claims to be longer than any memory. Where
// that is really short the game ends here, and the file stays as it is.
bool StoreFile::IsDamage(int result) {
  constexpr std::size_t LONGEST = 64 << 20;  // of our rows
  const int kind = result & 255;
  if (kind == SQLITE_NOMEM) operator delete(operator new(LONGEST));
  return kind == SQLITE_CORRUPT || kind == SQLITE_NOMEM || kind == SQLITE_NOTADB || kind == SQLITE_ERROR ||
         result == SQLITE_IOERR_READ || result == SQLITE_IOERR_SHORT_READ || result == SQLITE_IOERR_CORRUPTFS;
}

int StoreFile::ReadValues(sqlite3* database, StoreValues& values) {
  Statement check = Prepare(database, "pragma quick_check(1)");
  if (!check) return sqlite3_errcode(database);
  int result = sqlite3_step(check.get());
  if (result != SQLITE_ROW) return result;
  if (std::string_view(reinterpret_cast<const char*>(sqlite3_column_text(check.get(), 0))) != "ok")
    return SQLITE_CORRUPT;

  Statement all = Prepare(database, "select key, value from value");
  if (!all) return SQLITE_CORRUPT;
  while ((result = sqlite3_step(all.get())) == SQLITE_ROW) {
    auto text = [&](int column) {
      const auto* start = reinterpret_cast<const char*>(sqlite3_column_text(all.get(), column));
      return std::string(start ? start : "", static_cast<std::size_t>(sqlite3_column_bytes(all.get(), column)));
    };
    StoreValues::Entry& entry = *values.map.try_emplace(text(0)).first;
    StoreValues::Held& held = entry.second.held;
    switch (sqlite3_column_type(all.get(), 1)) {
      case SQLITE_INTEGER: held = sqlite3_column_int(all.get(), 1); break;
      case SQLITE_FLOAT: held = static_cast<float>(sqlite3_column_double(all.get(), 1)); break;
      default: held = text(1);
    }
    values.Add(entry);
  }
  if (result != SQLITE_DONE) return result;

  Statement stamp = Prepare(database, "select sum, commits from stamp where id = 1");
  if (!stamp || sqlite3_step(stamp.get()) != SQLITE_ROW) return SQLITE_OK;
  return values.Check({sqlite3_column_int64(stamp.get(), 0), sqlite3_column_int64(stamp.get(), 1)}) ? SQLITE_OK
                                                                                                    : SQLITE_CORRUPT;
}

std::uint32_t StoreFile::LogLength(const fs::path& folder) {
  struct Header {
    std::array<std::uint32_t, 4> before;
    std::uint32_t length;
    std::array<std::uint32_t, 7> after;
  };
  std::array<Header, 2> twice{};  // a kill may leave them different
  std::ifstream(folder / "values-shm", std::ios::binary).read(reinterpret_cast<char*>(twice.data()), sizeof twice);
  return std::memcmp(&twice[0], &twice[1], sizeof(Header)) == 0 ? twice[0].length : 0;
}

StoreFile::Database StoreFile::OpenStill(const fs::path& path, int& result) {
  std::string name = "file:";
  for (char c : path.string())
    if (c == '?' || c == '#' || c == '%')
      name += fmt::format("%{:02x}", static_cast<int>(c));
    else
      name += c;
  return OpenDatabase(name + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, result);
}

std::vector<std::string> StoreFile::FindCopies(const fs::path& folder) {
  std::vector<std::string> copies;
  std::error_code error;
  for (fs::directory_iterator entry(folder / "copies", error), end; !error && entry != end; entry.increment(error))
    if (const std::string name = entry->path().filename(); name.find_first_not_of("0123456789-") == name.npos)
      copies.push_back(name);  // all others are not ours, or not finished
  std::sort(copies.rbegin(), copies.rend());
  return copies;
}

bool StoreFile::SyncLog(sqlite3* database) {
  sqlite3_file* log = nullptr;
  sqlite3_file_control(database, "main", SQLITE_FCNTL_JOURNAL_POINTER, &log);
  return log && log->pMethods && log->pMethods->xSync(log, SQLITE_SYNC_NORMAL | SQLITE_SYNC_DATAONLY) == SQLITE_OK;
}

int StoreFile::CopyDatabase(sqlite3* from, const fs::path& folder) {
  std::error_code error;
  fs::create_directories(folder / "copies", error);
  std::vector<std::string> copies = FindCopies(folder);
  const fs::path path = folder / "copies" / StoreValues::NameOfCopy(copies.empty() ? "" : copies.front());
  const fs::path unfinished = folder / "copies" / "unfinished";
  fs::remove(unfinished, error);
  int result = SQLITE_OK;
  {
    Database to = OpenDatabase(unfinished, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, result);
    sqlite3_backup* backup = result == SQLITE_OK ? sqlite3_backup_init(to.get(), "main", from, "main") : nullptr;
    if (!backup) return result == SQLITE_OK ? SQLITE_CANTOPEN : result;
    sqlite3_backup_step(backup, -1);
    result = sqlite3_backup_finish(backup);
  }
  if (result == SQLITE_OK) {
    StoreValues read;
    Database copy = OpenStill(unfinished, result);
    if (result == SQLITE_OK) result = ReadValues(copy.get(), read);
  }
  if (result == SQLITE_OK) fs::rename(unfinished, path, error);
  if (result != SQLITE_OK || error) {
    fs::remove(unfinished, error);
    return result == SQLITE_OK ? SQLITE_CANTOPEN : result;
  }
  copies = FindCopies(folder);
  for (std::size_t i = StoreValues::MOST_COPIES; i < copies.size(); ++i)
    fs::remove(folder / "copies" / copies[i], error);
  return SQLITE_OK;
}
