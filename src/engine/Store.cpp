#include "engine/Store.h"

#include "engine/Log.h"
#include "engine/StorePlace.h"

namespace {
constexpr int RETRY_AFTER = 60;  // frames, while nothing can be saved
constexpr int PATIENCE = 50;     // ms, with whom else writes to the file; mostly our own second thread
constexpr int PATIENCE_AT_END = 2000;
constexpr int BUSY_FRAMES = 20;  // in a row, a second: then somebody keeps the file for himself
}  // namespace

struct Store::Impl {
  using Entry = StoreValues::Entry;
  using Held = StoreValues::Held;
  using EResult = StorePlace::EResult;

  // `result` is what hinders us from saving, Done that nothing does.
  void SetTrouble(EResult result) {
    trouble = result == EResult::Done        ? EStoreNotice::None
              : result == EResult::Busy      ? EStoreNotice::InUse
              : result == EResult::Forbidden ? EStoreNotice::NotAllowed
                                             : EStoreNotice::NotSaving;
    busyFrames = 0;
    framesToRetry = result == EResult::Done ? 0 : RETRY_AFTER;
    place->patience = result == EResult::Done ? PATIENCE : 0;  // who waited in vain does not hold up later frames
  }

  // Only if it is newer than what we have.
  bool ReadNewestCopy() {
    for (const std::string& name : place->Copies()) {
      StoreValues copy;
      if (place->ReadCopy(name, copy) != EResult::Done || copy.map.empty()) continue;
      if (!values.map.empty() && copy.stamp.commits <= values.stamp.commits) return false;
      Log::Warn("saved values come from the copy {0}", name);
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
    if (place) Mark(*found);
  }
  template <class T>
  const T* Find(std::string_view key) const {
    auto found = values.map.find(key);
    return found == values.map.end() ? nullptr : std::get_if<T>(&found->second.held);
  }
  EResult Write() {
    for (Entry* entry : changed) values.Add(*entry);
    ++values.stamp.commits;
    return place->Write(values, changed);
  }

  std::unique_ptr<StorePlace> place;
  StoreValues values;
  std::vector<Entry*> changed;  // since the last commit
  EStoreNotice atStart = EStoreNotice::None;
  EStoreNotice trouble = EStoreNotice::None;  // with saving, right now
  int framesToRetry = 0, busyFrames = 0;
  std::int64_t stored = 0;  // the last commit that came through
};

Store::Store() : _impl(std::make_unique<Impl>()) {}
Store::~Store() { Close(); }

std::string Store::Open(const std::string& folder) {
  Close();
  Impl& my = *_impl;
  using enum StorePlace::EResult;
  my.place = std::make_unique<StorePlace>();
  if (std::string problem = my.place->Open(folder); !problem.empty()) {
    my.place.reset();
    return problem;
  }
  my.SetTrouble(Done);
  const StorePlace::EResult result = my.place->Read(my.values);
  const bool isCut = result == Cut;
  StoreValues damaged;
  if (result == Damaged) {
    Log::Error("the saved values in {0} are damaged: {1}", folder, my.place->Why());
    damaged = std::exchange(my.values, {});
    my.place->StartAnew();
    my.atStart = EStoreNotice::Lost;
  } else if (isCut) {
    Log::Error("the newest saved values in {0} are damaged", folder);
    my.atStart = my.values.map.empty() ? EStoreNotice::Lost : EStoreNotice::Restored;
  } else if (result != Done) {
    const std::string why = my.place->Why();
    my.place.reset();
    my.values = {};
    return fmt::format("The saved progress in {} cannot be read ({}). Please allow the game to read it.", folder, why);
  }
  if ((isCut || my.values.map.empty()) && my.ReadNewestCopy()) {
    if (isCut) my.place->StartAnew();
    my.MarkAll();
    my.atStart = EStoreNotice::Restored;
  } else if (!damaged.map.empty()) {  // one wrong value among them is better than a new game
    my.values = std::move(damaged);
    my.MarkAll();
  }
  if (my.values.stamp.commits == 0) my.MarkAll();  // an earlier version stored them
  my.stored = my.values.stamp.commits;
  if (const StorePlace::EResult state = my.place->State(); state != Done) {
    my.SetTrouble(state);
    Log::Warn("nothing can be saved in {0}", folder);
  }
  Commit();
  return {};
}

void Store::Close() {
  if (_impl->place) {
    _impl->framesToRetry = 0;  // the last chance
    _impl->place->patience = PATIENCE_AT_END;
    Commit();
    _impl->place->Rest();
    Commit();  // if it was in its own way
  }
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
  using enum StorePlace::EResult;
  if (!my.place || (my.changed.empty() && my.trouble == EStoreNotice::None && my.place->State() == Done)) return;
  if (my.framesToRetry > 0 && --my.framesToRetry > 0) return;
  StorePlace::EResult result = my.Write();
  if (result == Damaged) {
    Log::Error("the saved values were damaged while the game ran; they are written anew");
    my.place->StartAnew();
    my.MarkAll();
    result = my.Write();
  }
  if (result == Busy && my.trouble == EStoreNotice::None && ++my.busyFrames < BUSY_FRAMES)
    return;  // all of it goes with the next frame
  if (result != Done) {
    if (my.trouble == EStoreNotice::None) Log::Error("saving failed: {0}", my.place->Why());
    return my.SetTrouble(result);
  }
  for (Impl::Entry* entry : my.changed) entry->second.isChanged = false;
  my.changed.clear();
  my.stored = my.values.stamp.commits;
  my.busyFrames = 0;
  if (my.trouble != EStoreNotice::None) my.SetTrouble(Done);
}

void Store::EraseAll() {
  Impl& my = *_impl;
  my.values = {};
  my.changed.clear();
  if (my.place) my.place->EraseAll();
}

bool Store::MakeCopy() {
  Commit();
  return _impl->place && _impl->place->MakeCopy(_impl->values);
}

std::int64_t Store::LastChange() const { return _impl->values.stamp.commits + (_impl->changed.empty() ? 0 : 1); }
bool Store::IsSafe(std::int64_t commit) {
  return !_impl->place || (commit <= _impl->stored && _impl->place->IsSafe(commit));
}

Store& GameStore() {
  static Store& store = *new Store;
  return store;
}
