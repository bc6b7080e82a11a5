#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/StoreValues.h"

// Where the values of Store lie, which has all rules for them: engine/desktop/ keeps a file, engine/browser/ has what a
// page may keep.
class StorePlace {
 public:
  enum class EResult {
    Done,
    Busy,       // somebody else uses it right now
    Failed,     // no room
    Damaged,    // what is there is not what was written
    Cut,        // the newest changes are lost; what was read is a whole frame before them
    Forbidden,  // nobody may keep anything here
  };
  using Entry = StoreValues::Entry;

  StorePlace();
  ~StorePlace();

  // Empty, or one sentence that says why the game must not run with this folder.
  std::string Open(const std::string& folder);
  EResult Read(StoreValues& values);  // Failed: there is something, but nobody may read it
  EResult State() const;              // whether it can be written to, and has all that was written
  EResult Write(const StoreValues& values, const std::vector<Entry*>& changed);
  void StartAnew();                         // puts what is damaged out of the way
  void EraseAll();                          // copies included
  std::vector<std::string> Copies() const;  // newest first
  EResult ReadCopy(const std::string& name, StoreValues& values);
  bool MakeCopy(const StoreValues& values);  // it does so by itself
  bool IsSafe(std::int64_t commit);          // of one that was written: see Store
  void Rest();                               // ends what it does beside the game until the next Write
  std::string Why() const;                   // what hindered it last

  int patience = 0;  // milliseconds that Write may wait for somebody else

 private:
  struct Impl;
  std::unique_ptr<Impl> _impl;
};
