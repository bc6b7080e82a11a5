/*
 * Puts a Store through restarts, damaged files, full disks, lost power and kills, and checks which
 * values come back and what Notice tells the player. A test writes with Save, harms the files from
 * outside and looks again after Restart, since only a new Open shows what reached the disk. The
 * folder holds the main file, values, and while the store is open its log, values-wal. Copies lie
 * in a folder of their own, and a damaged file is put aside. Failing disks are SQLite file systems
 * that helper classes register as the default, so they must exist before the store opens its
 * files.
 */
#include "engine/Store.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <random>
#include <thread>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/desktop/StoreFile.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/FullDisk.h"

namespace {
namespace fs = std::filesystem;

class StoreTest : public testing::Test {
 protected:
  ~StoreTest() override { Remove(); }

  void Remove() {
    store.Close();  // its thread may be writing there
    fs::remove_all(folder);
  }
  // The assertion ends only this helper; the calling test goes on after an Open that failed.
  void Restart() {
    store.Close();
    ASSERT_EQ(store.Open(folder), "");
  }
  void Save(std::string_view key, int value) {
    store.SetInt(key, value);
    store.Commit();
  }

  const fs::path folder = fs::path(testing::TempDir()) / "store";
  Store store;
};

TEST_F(StoreTest, ValuesOutliveTheGame) {
  // The length is given because of the zero byte inside: 6 + 3 + 1 + 1 bytes, and the literal's
  // own closing zero makes 12.
  const std::string text("tower 塔\0\n", 12);
  Restart();
  store.SetInt("int", -7);
  store.SetFloat("float", 0.1f);
  // SQLite keeps a NaN as NULL, so what is read back is not what was set. The file must still open
  // without a notice.
  store.SetFloat("none", std::nanf(""));
  store.SetFloat("nothing", -0.f);
  store.SetString("text", text);
  store.SetString("empty", "");
  Save("gone", 1);
  store.Erase("gone");
  store.Commit();
  store.SetInt("int", -8);  // closing commits as well
  Restart();
  EXPECT_EQ(store.GetInt("int", 0), -8);
  EXPECT_EQ(store.GetFloat("float", 0), 0.1f);
  EXPECT_EQ(store.GetString("text", ""), text);
  EXPECT_EQ(store.GetString("empty", "x"), "");
  EXPECT_FALSE(store.Has("gone"));
  EXPECT_EQ(store.GetInt("text", 3), 3) << "another type";
  EXPECT_EQ(store.Notice(), EStoreNotice::None);

  store.MakeCopy();
  // The copy still has the old values. A store that was emptied on purpose must not be filled from
  // it.
  store.EraseAll();
  Save("new", 1);
  Restart();
  EXPECT_FALSE(store.Has("int"));
  EXPECT_EQ(store.GetInt("new", 0), 1);
}

TEST_F(StoreTest, DamagedValuesComeFromTheNewestGoodCopy) {
  const struct {
    const char* what;
    std::function<void(const fs::path& values)> damage;
    // An empty or missing file leaves nothing to put aside, so those cases expect neither the
    // message nor a damaged file.
    bool isLogged = true;
  } CASES[] = {
      {"garbage", [](const fs::path& p) { std::ofstream(p) << std::string(5000, 'x'); }},
      {"garbage, and a folder where it would go",
       [](const fs::path& p) {
         // A folder that is not empty takes the name that the damaged file needs. The check below
         // still wants a plain file there.
         fs::create_directories(p.parent_path() / "damaged" / "something");
         std::ofstream(p) << std::string(5000, 'x');
       }},
      {"cut off", [](const fs::path& p) { fs::resize_file(p, fs::file_size(p) / 2); }},
      {"a page of zeros",
       [](const fs::path& p) {
         std::fstream file(p, std::ios::in | std::ios::out | std::ios::binary);
         // Skips the first 4096 bytes, where SQLite has its header, and wipes the next 4096.
         file.seekp(4096);
         file << std::string(4096, '\0');
       }},
      {"empty", [](const fs::path& p) { fs::resize_file(p, 0); }, false},
      {"deleted", [](const fs::path& p) { fs::remove(p); }, false},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Remove();
    Restart();
    store.SetString("text", std::string(50000, 'a'));
    Save("level", 5);
    ASSERT_TRUE(store.MakeCopy());
    store.Close();
    // By its number this is the newest copy, but it is no database: the store has to pass over it
    // and take 0001.
    std::ofstream(folder / "copies" / "9999-2026-01-01") << "a damaged copy";
    c.damage(folder / "values");
    if (c.isLogged) ExpectLog("damaged");
    ExpectLog("come from the copy 0001-");
    Restart();
    EXPECT_EQ(store.Notice(), EStoreNotice::Restored);
    EXPECT_EQ(store.GetInt("level", 0), 5);
    EXPECT_EQ(store.GetString("text", "").size(), 50000u);
    EXPECT_EQ(fs::is_regular_file(folder / "damaged"), c.isLogged);
    Restart();
    EXPECT_EQ(store.Notice(), EStoreNotice::None);
    EXPECT_EQ(store.GetInt("level", 0), 5);
  }
}

// Either all values are right, or the player hears of it and has those of the copy or newer ones.
TEST_F(StoreTest, OneFlippedBitIsNoticed) {
  // An exit status holds 0 to 255, so a count of at most 100 cannot be mistaken for 255, which
  // reports a flip that went unnoticed.
  constexpr int SAMPLES = 100, WRONG = 255;
  const auto isNoticed = [&](bool& isRight) {
    isRight = store.Open(folder).empty();
    const int level = store.GetInt("level", 0);
    isRight &= store.GetFloat("luck", 0) == .5f && store.GetString("name", "") == "Coil";
    // Each save sets coins to level * 100, so a mixture of two saves shows: level 6 with 500 coins
    // is wrong.
    isRight &= store.GetInt("coins", 0) == level * 100;
    // The copy has level 4, and 6 was saved last. Anything older than 6 passes only together with
    // the notice.
    isRight &= level == 6 || (level >= 4 && store.Notice() == EStoreNotice::Restored);
    store.Close();
    return level < 6;
  };
  const auto save = [&](int level) {
    store.SetInt("coins", level * 100);
    Save("level", level);
  };
  const fs::path sound = folder.string() + "-sound";
  for (const std::string part : {"values", "values-wal"}) {
    SCOPED_TRACE(part);
    Remove();
    Restart();
    store.SetString("name", "Coil");
    store.SetFloat("luck", .5f);
    save(4);
    ASSERT_TRUE(store.MakeCopy());
    save(5);
    if (part == "values-wal") Restart();  // the rest lies in the log alone
    save(6);
    // Closing moves the log into the main file, which then holds everything. For the log's turn
    // the store stays open while its folder is copied, or there would be no log to harm.
    if (part == "values") store.Close();
    fs::remove_all(sound);
    fs::copy(folder, sound, fs::copy_options::recursive);
    store.Close();

    const std::string bytes = Files::Read(sound / part);
    std::vector<std::size_t> places;  // most of a small file is empty
    // Takes each byte that is not zero, and of the zeros only those at multiples of 500, so that
    // most flips hit content.
    for (std::size_t at = 0; at < bytes.size(); ++at)
      if (bytes[at] || at % 500 == 0) places.push_back(at);
    // The store is closed before the fork, because a child gets only the thread that calls it. The
    // child leaves with _exit, which runs no destructors and no further tests.
    const pid_t games = fork();  // what they say in the log is not ours
    if (games == 0) {
      Log::Listen([](Log::Level, std::string_view) { return false; });
      std::mt19937 random(7);
      int noticed = 0;
      for (int i = 0; i < SAMPLES; ++i) {
        std::string flipped = bytes;
        const std::size_t at = places[random() % places.size()];
        // % binds before <<, and << before ^, so exactly one bit from 0 to 7 changes.
        flipped[at] = static_cast<char>(flipped[at] ^ 1 << random() % 8);
        fs::remove_all(folder);
        fs::copy(sound, folder, fs::copy_options::recursive);
        bool isRight = Files::Write(folder / part, flipped);
        noticed += isNoticed(isRight);
        if (isRight) continue;
        fmt::print(stderr, "a flipped bit in byte {} is not noticed\n", at);
        _exit(WRONG);
      }
      _exit(noticed);
    }
    int end = 0;
    waitpid(games, &end, 0);
    ASSERT_TRUE(WIFEXITED(end));
    EXPECT_NE(WEXITSTATUS(end), WRONG);
    EXPECT_GT(WEXITSTATUS(end), 0) << "no sample hit anything";
  }
  fs::remove_all(sound);
}

TEST_F(StoreTest, DamageWithoutACopyStartsAnew) {
  Restart();
  Save("level", 5);
  store.Close();
  std::ofstream(folder / "values") << std::string(5000, 'x');
  ExpectLog("damaged");
  Restart();
  EXPECT_EQ(store.Notice(), EStoreNotice::Lost);
  Save("level", 1);
  Restart();
  EXPECT_EQ(store.GetInt("level", 0), 1);
}

TEST_F(StoreTest, DamageWhileTheGameRunsLosesNothing) {
  Restart();
  for (int i = 0; i < 40; ++i) store.SetString(fmt::format("text{}", i), std::string(200'000, 'a'));
  Save("level", 5);
  // Both files lose most of their content under the open store. What the next start finds must
  // have been written anew.
  fs::resize_file(folder / "values-wal", 100'000);
  fs::resize_file(folder / "values", 4096);
  ExpectLog("damaged while the game ran");
  for (int i = 0; i < 40; ++i) store.SetString(fmt::format("text{}", i), "b");
  Save("level", 6);
  Restart();
  EXPECT_EQ(store.Notice(), EStoreNotice::None);
  EXPECT_EQ(store.GetInt("level", 0), 6);
  EXPECT_EQ(store.GetString("text39", ""), "b");
}

// SQLite has the same word for both. Taken for damage, the good file would be put aside.
TEST(StoreFile, TellsARowThatIsTooLongFromAShortageOfMemory) {
  EXPECT_TRUE(StoreFile::IsDamage(SQLITE_NOMEM));
  const rlimit none{};
  // EXPECT_DEATH sets the limit in a child, so it does not bind the other tests. Without memory
  // the process has to end there rather than answer that the file is damaged.
  EXPECT_DEATH((setrlimit(RLIMIT_AS, &none), StoreFile::IsDamage(SQLITE_NOMEM)), "memory|mmap");
}

// Games of the first version had neither a sum nor a place for it, and may play on after a newer one.
TEST_F(StoreTest, ASavedGameWithoutASumGetsOne) {
  fs::create_directories(folder);
  // Changes the table through SQLite alone, as a game does that knows nothing of a sum.
  const auto edit = [&](const char* text) {
    sqlite3* values = nullptr;
    ASSERT_EQ(sqlite3_open((folder / "values").c_str(), &values), SQLITE_OK);
    EXPECT_EQ(sqlite3_exec(values, text, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(values);
  };
  edit("create table value(key text primary key, value) without rowid; insert into value values('level', 5)");
  // The first start adds the sum, the edit leaves it out of date, and the second start must accept
  // the edit as it is. Bytes changed behind SQLite's back count as damage in the other tests.
  for (const char* played : {"update value set value = 6", "insert into value values('coins', 7)",
                             "delete from value where key = 'coins'", "update value set value = 5"}) {
    SCOPED_TRACE(played);
    Restart();
    store.Close();
    edit(played);
    Restart();
    EXPECT_EQ(store.Notice(), EStoreNotice::None);
    EXPECT_EQ(store.Has("coins"), std::string_view(played).starts_with("insert"));
  }
  EXPECT_EQ(store.GetInt("level", 0), 5);
}

TEST_F(StoreTest, OneWrongValueCostsNoOther) {
  Restart();
  store.SetString("text", std::string(50'000, 'a'));
  Save("level", 5);
  store.Close();
  std::string bytes = Files::Read(folder / "values");
  // A single letter inside the text changes. To SQLite the file is still a valid database, so only
  // the sum can tell.
  bytes[bytes.find(std::string(4000, 'a'))] = 'b';
  ASSERT_TRUE(Files::Write(folder / "values", bytes));
  ExpectLog("damaged");
  Restart();
  EXPECT_EQ(store.Notice(), EStoreNotice::Lost) << "there is no copy yet";
  Restart();
  EXPECT_EQ(store.Notice(), EStoreNotice::None);
  EXPECT_EQ(store.GetInt("level", 0), 5);
  EXPECT_EQ(store.GetString("text", "").size(), 50'000u);
}

// Whoever plays for days without a pause would otherwise have no copy of them.
TEST_F(StoreTest, ACopyThatCannotBeMadeMendsTheFile) {
  Restart();
  store.SetString("text", std::string(50'000, 'a'));
  // Moves the text from the log into the main file, where it is about to be changed.
  Restart();
  std::string bytes = Files::Read(folder / "values");
  bytes[bytes.find(std::string(4000, 'a'))] = 'b';
  // With the flag in, the file is not emptied on opening but overwritten in place, while the store
  // has it open.
  std::ofstream(folder / "values", std::ios::in | std::ios::binary) << bytes;
  ExpectLog("damaged while the game ran");
  int level = 6;
  // The damage is found when the file is read for a copy, at a moment the test cannot know. So it
  // goes on saving until the file has been put aside.
  for (; level < 10'000 && !fs::exists(folder / "damaged"); ++level) {
    Save("level", level);
    store.IsSafe(store.LastChange());  // asks for a copy at once
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  Restart();
  EXPECT_EQ(store.Notice(), EStoreNotice::None);
  EXPECT_EQ(store.GetString("text", ""), std::string(50'000, 'a'));
  // The loop counts once more after its last save.
  EXPECT_EQ(store.GetInt("level", 0), level - 1);
}

TEST_F(StoreTest, KeepsFiveCopies) {
  Restart();
  Save("level", 5);
  fs::create_directories(folder / "copies");
  for (int i = 1; i <= 6; ++i) std::ofstream(folder / "copies" / fmt::format("{:04}-2020-01-01", i));
  for (const char* other : {"somebody's own", "0007-2020-01-01.new-journal"}) std::ofstream(folder / "copies" / other);
  ASSERT_TRUE(store.MakeCopy());
  ASSERT_TRUE(store.MakeCopy());  // the same day: replaces the first
  const auto files = fs::directory_iterator(folder / "copies");
  // Six old copies and the new one make seven, so the two oldest go and 0003 to 0006 stay beside
  // it. The two files with other names are neither counted nor deleted.
  EXPECT_EQ(std::distance(begin(files), end(files)), 5 + 2);
  EXPECT_TRUE(fs::exists(folder / "copies" / "somebody's own"));
  EXPECT_FALSE(fs::exists(folder / "copies" / "0002-2020-01-01"));
}

TEST_F(StoreTest, OneGameForEachFolder) {
  Restart();
  Save("level", 5);
  Store second;
  EXPECT_NE(second.Open(folder).find("already runs"), std::string::npos);
  // The store that was refused must not have disturbed the first one, which goes on saving.
  Save("level", 6);
  store.Close();
  EXPECT_EQ(second.Open(folder), "");
  EXPECT_EQ(second.GetInt("level", 0), 6);
}

// Whoever runs the tests as root may write anywhere.
class AsAnybody {
 public:
  AsAnybody() {
    // Only the effective user changes, so the destructor can return to root. Whoever is not root
    // stays as they are.
    if (geteuid() == 0) _changed = seteuid(65534) == 0;
  }
  ~AsAnybody() {
    // Later tests would otherwise run without the rights they were started with.
    if (_changed && seteuid(0) != 0) std::abort();
  }

 private:
  bool _changed = false;
};

TEST_F(StoreTest, AFolderThatCannotBeWrittenToStillPlays) {
  for (bool wasKilled : {false, true}) {
    SCOPED_TRACE(wasKilled);
    Remove();
    const fs::path aside = folder.string() + "-aside";
    Restart();
    Save("level", 5);
    if (wasKilled) fs::copy(folder, aside);  // with its log, as a kill leaves it
    store.Close();
    if (wasKilled) {
      fs::remove_all(folder);
      fs::rename(aside, folder);
    }
    for (const auto& entry : fs::directory_iterator(folder)) fs::permissions(entry, fs::perms(0444));
    fs::permissions(folder, fs::perms(0555));
    {
      // Ends with this block, so that the rights can be given back by the folder's owner.
      AsAnybody anybody;
      ExpectLog("nothing can be saved");
      Restart();
      EXPECT_EQ(store.GetInt("level", 0), 5);
      EXPECT_EQ(store.Notice(), EStoreNotice::NotAllowed);
      Save("level", 6);
      EXPECT_EQ(store.GetInt("level", 0), 6);
    }
    for (const auto& entry : fs::directory_iterator(folder)) fs::permissions(entry, fs::perms(0666));
    fs::permissions(folder, fs::perms(0777));
    // Until now level 6 has been in memory alone. A store that could not save tries again while
    // the game plays on, and 60 frames must be enough for that.
    for (int frame = 0; frame < 60; ++frame) store.Commit();
    EXPECT_EQ(store.Notice(), EStoreNotice::None);
    Restart();
    EXPECT_EQ(store.GetInt("level", 0), 6);
  }
}

// Nor to the one around it.
TEST_F(StoreTest, WhoMayMakeNoFileIsNotAskedForRoom) {
  const fs::path closed = folder.string() + "-closed";
  fs::create_directories(closed);
  fs::permissions(closed, fs::perms(0555));
  // The first place exists but takes no files; the second cannot even be created. Open has to
  // succeed for both, so that the game can be played.
  for (const fs::path& place : {closed, closed / "within"}) {
    AsAnybody anybody;
    ExpectLog("nothing can be saved");
    Store other;
    EXPECT_EQ(other.Open(place), "");
    EXPECT_EQ(other.Notice(), EStoreNotice::NotAllowed) << place;
  }
  fs::remove_all(closed);
}

TEST_F(StoreTest, AFullDiskLosesNothingOnceThereIsRoom) {
  Restart();
  Save("level", 5);
  {
    // Less than the 50000 letters below need.
    FullDisk disk(30000);
    ExpectLog("saving failed");
    store.SetString("text", std::string(50000, 'a'));
    Save("level", 6);
    EXPECT_EQ(store.Notice(), EStoreNotice::NotSaving);
  }
  for (int frame = 0; frame < 60; ++frame) store.Commit();
  EXPECT_EQ(store.Notice(), EStoreNotice::None);
  Restart();
  EXPECT_EQ(store.GetInt("level", 0), 6);
  EXPECT_EQ(store.GetString("text", "").size(), 50000u);
}

// The power failed, and now there is not even room for the log's index. What stands in the log must count all the same,
// or the player goes on from an old game and stores that over the newer one.
TEST_F(StoreTest, AFullDiskBringsBackNoOldGame) {
  const fs::path aside = folder.string() + "-aside";
  Restart();
  Save("level", 5);
  Restart();  // into the main file
  Save("level", 6);
  // Copied while the store is open, so 5 stands in the main file and 6 in the log alone. Closing
  // the store would have moved the log into the main file.
  fs::copy(folder, aside);
  Remove();
  fs::rename(aside, folder);
  // SQLite has to build this index anew from the log, which takes room on the disk.
  fs::remove(folder / "values-shm");
  {
    FullDisk disk(100);
    ExpectLog("nothing can be saved");
    Restart();
    EXPECT_EQ(store.GetInt("level", 0), 6);
  }
  // Stored later, this value must join level 6 and not an older game with level 5.
  store.SetInt("coins", 1);
  for (int frame = 0; frame < 60; ++frame) store.Commit();
  Restart();
  EXPECT_EQ(store.GetInt("level", 0), 6);
  EXPECT_EQ(store.GetInt("coins", 0), 1);
}

// A disk that fails once, as one that was asleep or far away: in this thread, after so many reads.
class OneFailedRead {
 public:
  explicit OneFailedRead(int after) {
    // The count belongs to this thread. In others it stays at -1, and the files they open are left
    // as they are.
    readsLeft = after;
    _failing.zName = "failing";
    // SQLite wants a plain function pointer, so the lambda captures nothing and works with static
    // members.
    _failing.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given) {
      const int opened = disk->xOpen(disk, name, file, flags, given);
      if (!file->pMethods || readsLeft < 0) return opened;
      sqlite3_io_methods& ours = methods[file->pMethods->xShmMap ? 0 : 1];  // copies are read without a log
      // SQLite calls a file through its table of methods. The file gets a changed copy of that
      // table, which is static because it must outlive this call.
      ours = *file->pMethods;
      read = ours.xRead;
      ours.xRead = [](sqlite3_file* from, void* to, int size, sqlite3_int64 at) {
        // With 2 to begin with, the count goes 2, 1, 0 and the third read fails. Below zero it
        // does not come back to 0, so no second read fails.
        return readsLeft-- == 0 ? SQLITE_IOERR_READ : read(from, to, size, at);
      };
      file->pMethods = &ours;
      return opened;
    };
    sqlite3_vfs_register(&_failing, true);
  }
  ~OneFailedRead() { sqlite3_vfs_unregister(&_failing); }
  bool HasFailed() const { return readsLeft < 0; }

 private:
  static inline thread_local int readsLeft = -1;
  static inline sqlite3_vfs* const disk = sqlite3_vfs_find(nullptr);
  static inline sqlite3_io_methods methods[2];
  static inline decltype(sqlite3_io_methods::xRead) read;
  sqlite3_vfs _failing = *disk;
};

TEST_F(StoreTest, ADiskThatFailsOnceLosesNothing) {
  Restart();
  store.SetString("text", std::string(50'000, 'a'));
  Save("level", 5);
  bool hasFailed = true;
  // Each round lets a later read fail, until a start gets by with fewer reads than that. By then
  // each read of a start has failed once.
  for (int at = 0; hasFailed; ++at) {
    SCOPED_TRACE(at);
    store.Close();
    OneFailedRead disk(at);
    Restart();
    hasFailed = disk.HasFailed();
    EXPECT_EQ(store.Notice(), EStoreNotice::None);
    EXPECT_EQ(store.GetInt("level", 0), 5);
    // The store's files must be closed while the failing disk is still registered.
    store.Close();
  }
}

// What is written reaches the disk when somebody waits for it. Of a sync that fails nothing ever does, though the next
// one succeeds: systems forget it. The store's second thread has to open its file twice.
class DiskWithoutPower {
 public:
  explicit DiskWithoutPower(const fs::path& folder) {
    place = folder;
    _slow.zName = "slow";
    _slow.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given) {
      constexpr int SECOND_THREAD = 2;
      // Only the second opening of the main file fails. SQLite closes a file whose methods are set
      // even when opening it failed, hence the null.
      if (name && fs::path(name) == place / "values" && ++opened == SECOND_THREAD)
        return file->pMethods = nullptr, SQLITE_CANTOPEN;
      const int result = disk->xOpen(disk, name, file, flags, given);
      // Temporary files have no name. The flags are tested first, so a path is made only for a
      // main file or a log.
      const bool isOurs = flags & (SQLITE_OPEN_MAIN_DB | SQLITE_OPEN_WAL) && fs::path(name).parent_path() == place;
      if (!file->pMethods || !isOurs) return result;
      const std::scoped_lock lock(guard);
      names[file] = fs::path(name).filename();
      sqlite3_io_methods& ours = methods[flags & SQLITE_OPEN_WAL ? 0 : 1];
      // The saved table must hold the system's own functions: with Write in it, Write would call
      // itself without end.
      if (file->pMethods->xWrite != Write) real = *file->pMethods, ours = real;
      ours.xWrite = Write;
      ours.xSync = Sync;
      ours.xTruncate = Truncate;
      file->pMethods = &ours;
      return result;
    };
    sqlite3_vfs_register(&_slow, true);
  }
  ~DiskWithoutPower() {
    sqlite3_vfs_unregister(&_slow);
    written.clear(), synced.clear(), names.clear();
  }
  static void FailNext(int syncs) {
    const std::scoped_lock lock(guard);
    failures = syncs;
  }
  static void LeaveIn(const fs::path& folder) {
    const std::scoped_lock lock(guard);
    fs::create_directories(folder);
    for (const auto& [name, bytes] : synced) Files::Write(folder / name, bytes);
  }

 private:
  static int Write(sqlite3_file* file, const void* from, int size, sqlite3_int64 at) {
    const std::scoped_lock lock(guard);
    // Noted for the next sync and also passed on, so the running game reads what it wrote.
    written[names[file]].emplace_back(at, std::string(static_cast<const char*>(from), static_cast<std::size_t>(size)));
    return real.xWrite(file, from, size, at);
  }
  static int Truncate(sqlite3_file* file, sqlite3_int64 size) {
    const std::scoped_lock lock(guard);
    // An empty change stands for a cut to this size, and Sync tells it from a write by that.
    written[names[file]].emplace_back(size, "");
    return real.xTruncate(file, size);
  }
  static int Sync(sqlite3_file* file, int) {
    const std::scoped_lock lock(guard);
    // Taken out before the failure is decided, so a sync that fails loses these changes for good
    // and the next one cannot bring them back.
    const auto changes = std::exchange(written[names[file]], {});
    // A sync with nothing to store does not use up a failure.
    if (failures > 0 && !changes.empty()) return --failures, SQLITE_IOERR_FSYNC;
    std::string& bytes = synced[names[file]];
    for (const auto& [at, change] : changes) {
      const auto from = static_cast<std::size_t>(at);
      // A write may lengthen the file but not shorten it: 10 bytes with 4 written at 8 become 12.
      // A cut sets the size exactly.
      bytes.resize(change.empty() ? from : std::max(bytes.size(), from + change.size()));
      bytes.replace(from, change.size(), change);
    }
    return SQLITE_OK;
  }

  static inline fs::path place;
  static inline std::mutex guard;
  static inline std::map<sqlite3_file*, std::string> names;
  static inline std::map<std::string, std::vector<std::pair<sqlite3_int64, std::string>>> written;
  static inline std::map<std::string, std::string> synced;
  static inline int failures = 0;
  static inline std::atomic<int> opened = 0;
  static inline sqlite3_vfs* const disk = sqlite3_vfs_find(nullptr);
  static inline sqlite3_io_methods real, methods[2];
  sqlite3_vfs _slow = *disk;
};

TEST_F(StoreTest, WhatIsSafeOutlivesADeadBattery) {
  const fs::path after = folder.string() + "-after";
  DiskWithoutPower disk(folder);
  Restart();
  for (int level = 1; level <= 4; ++level) {
    SCOPED_TRACE(level);
    store.SetInt("level", level);
    const std::int64_t change = store.LastChange();
    EXPECT_FALSE(store.IsSafe(change));
    store.Commit();
    // For level 1 no sync fails, for level 4 three do. The store may call the change safe only
    // after a later sync has really kept it.
    disk.FailNext(level - 1);
    // Waits for the store's second thread, for 1000 * 10 ms = 10 seconds at most.
    for (int tries = 0; tries < 1000 && !store.IsSafe(change); ++tries)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(store.IsSafe(change));
    fs::remove_all(after);
    // This folder gets only what was synced, unlike the live one, and a new store must find the
    // level in it.
    disk.LeaveIn(after);
    Store next;
    EXPECT_EQ(next.Open(after), "");
    EXPECT_EQ(next.GetInt("level", 0), level);
  }
  // Closed here because the disk goes before the store does, and clears its records then.
  store.Close();
  fs::remove_all(after);
}

TEST_F(StoreTest, ASystemWithoutThreadsKeepsItSafeAsWell) {
  pthread_attr_t usual, tooLarge;
  pthread_getattr_default_np(&usual);
  pthread_getattr_default_np(&tooLarge);
  // A stack of 2^46 bytes is more than the system grants, so no thread can start. The throw below
  // makes sure of it.
  pthread_attr_setstacksize(&tooLarge, 1ul << 46);
  pthread_setattr_default_np(&tooLarge);
  EXPECT_THROW(std::thread([] {}).join(), std::system_error);
  const fs::path after = folder.string() + "-after";
  {
    const DiskWithoutPower disk(folder);
    Restart();
    Save("level", 5);
    // Asked once and without waiting: with no second thread, the change must have been synced by
    // the time of the answer.
    EXPECT_TRUE(store.IsSafe(store.LastChange()));
    disk.LeaveIn(after);
    store.Close();
  }
  // The default holds for the whole process, so later tests need the usual one back.
  pthread_setattr_default_np(&usual);
  Store next;
  EXPECT_EQ(next.Open(after), "");
  EXPECT_EQ(next.GetInt("level", 0), 5);
  next.Close();
  fs::remove_all(after);
}

TEST_F(StoreTest, AnotherProgramThatKeepsTheFileIsTold) {
  Restart();
  Save("level", 5);
  sqlite3* other = nullptr;
  ASSERT_EQ(sqlite3_open((folder / "values").c_str(), &other), SQLITE_OK);
  // Takes SQLite's write lock and keeps it, so the store can still read but not write.
  ASSERT_EQ(sqlite3_exec(other, "begin immediate", nullptr, nullptr, nullptr), SQLITE_OK);
  Save("level", 6);
  EXPECT_EQ(store.Notice(), EStoreNotice::None) << "our own second thread may do that";
  ExpectLog("saving failed");
  for (int frame = 0; frame < 30; ++frame) store.Commit();
  EXPECT_EQ(store.Notice(), EStoreNotice::InUse);
  const auto start = std::chrono::steady_clock::now();
  for (int frame = 0; frame < 600; ++frame) store.Commit();
  // 30 seconds would be 50 ms for each of the 600 frames.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << "frames wait for it";  // or 30
  sqlite3_close(other);
  for (int frame = 0; frame < 60; ++frame) store.Commit();
  EXPECT_EQ(store.Notice(), EStoreNotice::None);
  Restart();
  EXPECT_EQ(store.GetInt("level", 0), 6);
}

// Plays frames until it is killed; each sets three values to its number and reports it once it is stored.
[[noreturn]] void PlayFrames(const fs::path& folder, int first, int report) {
  Store store;
  if (!store.Open(folder).empty()) _exit(1);
  for (int frame = first;; ++frame) {
    store.SetInt("first", frame);
    // Length and letter follow from the number, so the text can be checked later: frame 27 has
    // 100027 times b. Its size makes it likelier that a kill falls into the middle of a write.
    store.SetString("run", std::string(100'000 + frame % 1000, static_cast<char>('a' + frame % 26)));
    store.SetInt("last", frame);
    store.Commit();
    // Sent after the commit, so a frame that was reported has to survive the kill.
    if (write(report, &frame, sizeof frame) != sizeof frame) _exit(1);
  }
}

TEST_F(StoreTest, AKillAtAnyMomentLeavesAWholeFrame) {
  std::mt19937 random(7);
  int newest = 0, framesPlayed = 0;
  for (int kill = 0; kill < 200; ++kill) {
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t game = fork();
    if (game == 0) PlayFrames(folder, newest + 1, ends[1]);
    // If this end stayed open here, read would wait for ever instead of finding the end once the
    // game is dead.
    close(ends[1]);
    const auto hear = [&] {
      int reported = 0;
      if (read(ends[0], &reported, sizeof reported) != sizeof reported) return false;
      newest = reported, ++framesPlayed;
      return true;
    };
    if (kill % 2) hear();  // it plays for sure, however busy the machine is
    std::this_thread::sleep_for(std::chrono::microseconds(random() % 15'000));
    ::kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    // Takes in the frames that were reported before the kill but not yet read.
    while (hear()) {
    }
    close(ends[0]);

    Restart();
    const int frame = store.GetInt("first", 0);
    // A kill may fall between the commit and the report, so the stored frame can be newer than the
    // last one heard of, but not older.
    ASSERT_GE(frame, newest) << "lost";
    ASSERT_EQ(store.GetInt("last", 0), frame) << "torn";
    // Frame 0 means that no game has stored anything yet.
    if (frame)
      ASSERT_EQ(store.GetString("run", ""), std::string(100'000 + frame % 1000, static_cast<char>('a' + frame % 26)));
    ASSERT_EQ(store.Notice(), EStoreNotice::None);
    store.Close();
    newest = frame;
  }
  // Each of the 100 odd rounds waits for at least one frame.
  EXPECT_GE(framesPlayed, 100);
}
}  // namespace
