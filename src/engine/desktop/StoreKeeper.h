#pragma once
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <thread>

// Waits for the disk, so that no frame has to. A commit only writes to the log, which is safe from a kill; a thread
// with a connection of its own syncs that log every few seconds with changes, so that little is lost when the power
// fails, brings a large one into the main file, and makes the copies.
class StoreKeeper {
 public:
  static constexpr int LARGE_LOG = 2000;  // pages, 8 MB

  explicit StoreKeeper(const std::filesystem::path& folder) : _folder(folder), _thread([this] { Run(); }) {}
  ~StoreKeeper();
  void OnCommit(int pagesInLog, std::int64_t commit);
  bool IsSafe(std::int64_t commit);                  // on the disk; if not, it goes there at once, and into a copy
  bool FoundDamage() const { return _foundDamage; }  // when it made a copy

 private:
  void Run();

  const std::filesystem::path _folder;
  std::mutex _guard;
  std::condition_variable _wake;
  std::atomic<bool> _hasChanges = false, _isLarge = false, _foundDamage = false;
  std::atomic<std::int64_t> _newest = 0, _safe = 0;  // commits
  bool _isUrgent = false, _stop = false;
  std::thread _thread;  // the last member: it uses all others
};
