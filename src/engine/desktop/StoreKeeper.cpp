#include "engine/desktop/StoreKeeper.h"

#include "engine/desktop/StoreFile.h"

using namespace StoreFile;
using namespace std::chrono_literals;

namespace {
constexpr auto SYNC_AFTER = 2s;  // since the first change that the disk may lack

// The first change after a checkpoint begins the log anew and waits for the disk: better here than in a frame.
void StartLog(sqlite3* database) { Execute(database, "pragma user_version = 1"); }

void SyncLog(sqlite3* database) {
  sqlite3_file* log = nullptr;
  sqlite3_file_control(database, "main", SQLITE_FCNTL_JOURNAL_POINTER, &log);
  if (log && log->pMethods) log->pMethods->xSync(log, SQLITE_SYNC_NORMAL | SQLITE_SYNC_DATAONLY);
}
}  // namespace

StoreKeeper::~StoreKeeper() {
  {
    std::scoped_lock lock(_guard);
    _stop = true;
  }
  _wake.notify_one();
  _thread.join();
}

void StoreKeeper::OnCommit(int pagesInLog) {
  const bool isLarge = pagesInLog > LARGE_LOG;
  if (_hasChanges && _isLarge == isLarge) return;
  {
    std::scoped_lock lock(_guard);
    _hasChanges = true;
    _isLarge = isLarge;
  }
  _wake.notify_one();
}

void StoreKeeper::Run() {
  int result = SQLITE_OK;
  Database database = OpenDatabase(_folder / "values", SQLITE_OPEN_READWRITE, result);
  if (result != SQLITE_OK || !Execute(database.get(), "pragma synchronous = normal")) return;
  StartLog(database.get());
  auto nextCopy = std::chrono::steady_clock::now();
  std::unique_lock lock(_guard);
  while (true) {
    _wake.wait(lock, [this] { return _hasChanges || _stop; });
    _wake.wait_for(lock, SYNC_AFTER, [this] { return _isLarge || _stop; });
    if (_stop) return;
    const bool isLarge = _isLarge;
    _hasChanges = _isLarge = false;
    lock.unlock();
    if (isLarge) {
      sqlite3_wal_checkpoint_v2(database.get(), nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
      StartLog(database.get());
    } else {
      SyncLog(database.get());
    }
    if (const auto now = std::chrono::steady_clock::now(); now >= nextCopy) {
      _foundDamage = IsDamage(CopyDatabase(database.get(), _folder));
      nextCopy = now + StoreValues::COPY_EVERY;
    }
    lock.lock();
  }
}
