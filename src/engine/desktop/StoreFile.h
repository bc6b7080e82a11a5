#pragma once
#include <sqlite3.h>

#include <filesystem>
#include <memory>
#include <vector>

#include "engine/StoreValues.h"

// How the store's values lie on the disk: one table in an SQLite file, and copies of that file beside it.
namespace StoreFile {
struct CloseDatabase {
  void operator()(sqlite3* database) const { sqlite3_close_v2(database); }
};
struct FinishStatement {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Database = std::unique_ptr<sqlite3, CloseDatabase>;
using Statement = std::unique_ptr<sqlite3_stmt, FinishStatement>;

// `result` is SQLite's own, as everywhere here.
Database OpenDatabase(const std::filesystem::path& name, int flags, int& result);
// A file that nobody writes to: no locks, no log, nothing made beside it.
Database OpenStill(const std::filesystem::path& path, int& result);
bool Execute(sqlite3* database, const char* text);
Statement Prepare(sqlite3* database, const char* text);
bool IsBusy(int result);
bool IsDamage(int result);

// Checks the whole file and reads all of it. Games of earlier versions have no sum; their stamp stays empty.
int ReadValues(sqlite3* database, StoreValues& values);
// SQLite ends its log at the first damage and says nothing, but the log's index knows how long it was: in frames, as
// SQLite calls the pages there.
std::uint32_t LogLength(const std::filesystem::path& folder);
bool SyncLog(sqlite3* database);  // waits until the disk has what was committed

std::vector<std::string> FindCopies(const std::filesystem::path& folder);  // newest first
// Copies what is stored, under the date of today. That only replaces an older copy when it is good.
int CopyDatabase(sqlite3* from, const std::filesystem::path& folder);
}  // namespace StoreFile
