#include "engine/StorePlace.h"

#include <chrono>
#include <cstring>

// Store.js beside this. What it answers as a state is an EResult.
extern "C" {
int StoreState();
enum EWhat { Values, Owed, Copies };          // Owed: newer ones that were on their way when the last game ended
std::size_t StoreRead(EWhat what, char* to);  // how long it is, if there is no place to write it to
void StoreForgetOwed();
void StoreWrite(const char* changes, std::size_t size);
void StoreStartAnew(bool copiesToo);
double StoreArrived();  // the newest commit that the browser has
void StoreCopy(const char* name, const char* oldest, const char* values, std::size_t size);
}

namespace {
using Clock = std::chrono::steady_clock;
constexpr const char* STAMP = "";  // no value has this key

// Both sides know this form of a list of values, which is that of a copy, too: for each two lengths, the key, and what
// is held. That begins with its type; what was erased is nothing.
void Pack(std::string& all, std::string_view key, std::string_view value) {
  for (const std::uint32_t size : {static_cast<std::uint32_t>(key.size()), static_cast<std::uint32_t>(value.size())})
    all.append(reinterpret_cast<const char*>(&size), sizeof size);
  all.append(key).append(value);
}
template <class T>
void Pack(std::string& all, std::string_view key, char type, const T& value) {
  Pack(all, key, type + std::string(reinterpret_cast<const char*>(&value), sizeof value));
}
void Pack(std::string& all, const StoreValues::Entry& entry) {
  const auto& [key, value] = entry;
  const char type = static_cast<char>(value.held.index());
  if (const int* number = std::get_if<int>(&value.held)) return Pack(all, key, type, *number);
  if (const float* number = std::get_if<float>(&value.held)) return Pack(all, key, type, *number);
  const std::string* text = std::get_if<std::string>(&value.held);
  Pack(all, key, text ? type + *text : "");
}

// False if these bytes are no such list.
template <class F>
bool Unpack(std::string_view all, F read) {
  while (!all.empty()) {
    std::array<std::uint32_t, 2> sizes{};
    if (all.size() < sizeof sizes) return false;
    std::memcpy(sizes.data(), all.data(), sizeof sizes);
    all.remove_prefix(sizeof sizes);
    if (sizes[0] > all.size() || sizes[1] > all.size() - sizes[0]) return false;
    read(all.substr(0, sizes[0]), all.substr(sizes[0], sizes[1]));
    all.remove_prefix(sizes[0] + sizes[1]);
  }
  return true;
}

StorePlace::EResult UnpackValues(std::string_view all, StoreValues& values) {
  std::optional<StoreValues::Stamp> stored;
  bool isWhole = true;
  const auto number = [&]<class T>(std::string_view bytes, T to) {
    if (bytes.size() == sizeof to) std::memcpy(&to, bytes.data(), sizeof to);
    isWhole &= bytes.size() == sizeof to;
    return to;
  };
  isWhole &= Unpack(all, [&](std::string_view key, std::string_view value) {
    const char type = value.empty() ? '\0' : value[0];
    value.remove_prefix(std::min<std::size_t>(value.size(), 1));
    if (key == STAMP) return void(stored = number(value, StoreValues::Stamp{}));
    StoreValues::Entry& entry = *values.map.try_emplace(std::string(key)).first;
    if (type == 0)
      entry.second.held = std::monostate{};
    else if (type == 1)
      entry.second.held = number(value, 0);
    else if (type == 2)
      entry.second.held = number(value, 0.f);
    else
      entry.second.held = std::string(value);
    values.Add(entry);
  });
  isWhole &= stored ? values.Check(*stored) : values.map.empty();
  return isWhole ? StorePlace::EResult::Done : StorePlace::EResult::Damaged;
}

std::string Fetch(EWhat what) {
  std::string all(StoreRead(what, nullptr), '\0');
  StoreRead(what, all.data());
  return all;
}
}  // namespace

struct StorePlace::Impl {
  std::vector<std::string> copies;  // newest first
  Clock::time_point nextCopy = Clock::now() + std::chrono::seconds(2);
};

StorePlace::StorePlace() : _impl(std::make_unique<Impl>()) {}
StorePlace::~StorePlace() = default;

std::string StorePlace::Open(const std::string&) {
  Unpack(Fetch(EWhat::Copies),
         [this](std::string_view name, std::string_view) { _impl->copies.emplace(_impl->copies.begin(), name); });
  return {};
}
StorePlace::EResult StorePlace::Read(StoreValues& values) {
  const std::string all = Fetch(EWhat::Values);
  const EResult result = UnpackValues(all, values);
  StoreValues newer;
  if (UnpackValues(all + Fetch(EWhat::Owed), newer) == EResult::Done && newer.stamp.commits >= values.stamp.commits) {
    values = std::move(newer);
    return EResult::Done;
  }
  StoreForgetOwed();  // they do not belong to these
  return result;
}
StorePlace::EResult StorePlace::State() const { return static_cast<EResult>(StoreState()); }

StorePlace::EResult StorePlace::Write(const StoreValues& values, const std::vector<Entry*>& changed) {
  if (State() == EResult::Damaged) return EResult::Damaged;
  std::string changes;
  for (const Entry* entry : changed) Pack(changes, *entry);
  Pack(changes, STAMP, 0, values.stamp);
  StoreWrite(changes.data(), changes.size());
  if (Clock::now() >= _impl->nextCopy) MakeCopy(values);
  return State();
}

void StorePlace::StartAnew() { StoreStartAnew(false); }
void StorePlace::EraseAll() {
  _impl->copies.clear();
  StoreStartAnew(true);
}

std::vector<std::string> StorePlace::Copies() const { return _impl->copies; }
StorePlace::EResult StorePlace::ReadCopy(const std::string& wanted, StoreValues& values) {
  EResult result = EResult::Failed;
  Unpack(Fetch(EWhat::Copies), [&](std::string_view name, std::string_view copy) {
    if (name == wanted) result = UnpackValues(copy, values);
  });
  return result;
}

bool StorePlace::MakeCopy(const StoreValues& values) {
  std::string all;
  for (const Entry& entry : values.map)
    if (entry.second.held.index()) Pack(all, entry);
  Pack(all, STAMP, 0, values.stamp);
  std::vector<std::string>& copies = _impl->copies;
  const std::string name = StoreValues::NameOfCopy(copies.empty() ? "" : copies.front());
  if (copies.empty() || copies.front() != name) copies.insert(copies.begin(), name);
  if (copies.size() > StoreValues::MOST_COPIES) copies.resize(StoreValues::MOST_COPIES);
  StoreCopy(name.c_str(), copies.back().c_str(), all.data(), all.size());
  _impl->nextCopy = Clock::now() + StoreValues::COPY_EVERY;
  return State() == EResult::Done;
}

bool StorePlace::IsSafe(std::int64_t commit) { return static_cast<double>(commit) <= StoreArrived(); }
void StorePlace::Rest() {}
std::string StorePlace::Why() const {
  switch (State()) {
    case EResult::Failed: return "the browser has no room";
    case EResult::Forbidden: return "the browser lets this page keep nothing";
    default: return "their sum is wrong";
  }
}
