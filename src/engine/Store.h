#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// What the player should be told about the saved values.
enum class EStoreNotice {
  None,
  Restored,  // they were damaged and come from the newest good copy
  Lost,      // they were damaged and there was no good copy; what can still be read is there
  // Nothing can be saved right now. Goes away when it can again, and nothing is lost then.
  NotSaving,   // no room
  NotAllowed,  // the folder cannot be written to, or the browser lets this page keep nothing
  InUse,       // another program keeps the file for itself
};

// Saved values by key, each an int, a float or a text. They are read once and live in memory. What was set during a
// frame is stored by Commit() at its end: all of it or nothing, safe from a kill at any instant. Copies of the last
// days are kept beside it, and a damaged store comes back from the newest good one.
class Store {
 public:
  Store();
  ~Store();
  Store(const Store&) = delete;
  Store& operator=(const Store&) = delete;

  // Without a folder, or before, values live in memory only. Empty on success, otherwise one sentence that says why
  // the game must not run with this folder.
  std::string Open(const std::string& folder);
  void Close();  // commits first
  EStoreNotice Notice() const;

  bool Has(std::string_view key) const;
  // What was stored under that key; `otherwise` if there is nothing or something of another type.
  int GetInt(std::string_view key, int otherwise) const;
  float GetFloat(std::string_view key, float otherwise) const;
  std::string GetString(std::string_view key, std::string_view otherwise) const;
  void SetInt(std::string_view key, int value);
  void SetFloat(std::string_view key, float value);
  void SetString(std::string_view key, std::string_view value);
  void Erase(std::string_view key);

  void Commit();    // once at the end of every frame
  void EraseAll();  // at once, copies included
  bool MakeCopy();  // the store does so by itself; at once for tests and the debug panel

  // A kill takes nothing that was committed, but a dead battery or a damaged file the last seconds. Who has to know
  // that even they leave something alone: the number of the commit that has or will have all that was set so far, and
  // whether it is out of their reach. If not, the store hurries.
  std::int64_t LastChange() const;
  bool IsSafe(std::int64_t commit);

 private:
  struct Impl;
  std::unique_ptr<Impl> _impl;
};

// The values of the running game.
Store& GameStore();
