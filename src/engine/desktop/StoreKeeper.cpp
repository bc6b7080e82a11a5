#include "engine/desktop/StoreKeeper.h"

#include "engine/desktop/StoreFile.h"

using namespace StoreFile;
using namespace std::chrono_literals;

namespace {
constexpr auto SYNC_AFTER = 2s;  // since the first change that the disk may lack

// The first change after a checkpoint begins the log anew and waits for the disk: better here than in a frame.
void StartLog(sqlite3* database) { Execute(database, "pragma user_version = 1"); }

void Checkpoint(sqlite3* database) {
  sqlite3_wal_checkpoint_v2(database, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
  StartLog(database);
}

// What a failed sync has left out no later one brings, since systems forget it: the log has to go. Its changes are
// still in memory and come into the main file.
bool EmptyLog(sqlite3* database) {
  return sqlite3_wal_checkpoint_v2(database, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr) == SQLITE_OK &&
         SyncLog(database);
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

void StoreKeeper::OnCommit(int pagesInLog, std::int64_t commit) {
  _newest = commit;
  const bool isLarge = pagesInLog > LARGE_LOG;
  if (_hasChanges && _isLarge == isLarge) return;
  {
    std::scoped_lock lock(_guard);
    _hasChanges = true;
    _isLarge = isLarge;
  }
  _wake.notify_one();
}

bool StoreKeeper::IsSafe(std::int64_t commit) {
  if (commit <= _safe) return true;
  {
    std::scoped_lock lock(_guard);
    _newest = std::max<std::int64_t>(_newest, commit);  // the last thread may have heard of it
    _hasChanges = _isUrgent = true;
  }
  _wake.notify_one();
  return false;
}

void StoreKeeper::Run() {
  const auto connect = [this] {
    int result = SQLITE_OK;
    Database database = OpenDatabase(_folder / "values", SQLITE_OPEN_READWRITE, result);
    if (result != SQLITE_OK || !Execute(database.get(), "pragma synchronous = normal")) return Database();
    StartLog(database.get());
    return database;
  };
  Database database = connect();
  auto nextCopy = std::chrono::steady_clock::now();
  bool isOnDisk = true;
  std::unique_lock lock(_guard);
  while (true) {
    _wake.wait(lock, [this] { return _hasChanges || _stop; });
    _wake.wait_for(lock, SYNC_AFTER, [this] { return _isLarge || _isUrgent || _stop; });
    if (_stop) return;
    const bool isLarge = _isLarge, isUrgent = std::exchange(_isUrgent, false);
    _hasChanges = _isLarge = false;
    const std::int64_t newest = _newest;
    lock.unlock();
    if (!database) database = connect();  // a disk that failed may answer now
    if (!database) {
      lock.lock();
      _hasChanges = true;
      continue;
    }
    isOnDisk = isOnDisk && SyncLog(database.get());
    if (!isOnDisk)
      isOnDisk = EmptyLog(database.get());
    else if (isLarge)
      Checkpoint(database.get());
    if (const auto now = std::chrono::steady_clock::now(); now >= nextCopy || (isUrgent && isOnDisk)) {
      _foundDamage = IsDamage(CopyDatabase(database.get(), _folder));
      nextCopy = now + StoreValues::COPY_EVERY;
    }
    if (isOnDisk) _safe = newest;
    lock.lock();
    if (!isOnDisk) _hasChanges = true;
  }
}
