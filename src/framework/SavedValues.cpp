#include "framework/SavedValues.h"

#include <limits>

#include "engine/Log.h"
#include "engine/Store.h"

namespace {
void KeepDamaged(const std::string& name, std::string_view text) {
  Log::Error("the saved value {0} does not fit and is kept as {0}.damaged", name);
  CloudDataStorage::SetString(name + ".damaged", text);
}

std::vector<const detail::JsonText*>& Edited() {
  static auto& edited = *new std::vector<const detail::JsonText*>;
  return edited;
}
}  // namespace

int CloudDataStorage::GetInt(std::string_view key, int defaultValue) { return GameStore().GetInt(key, defaultValue); }
float CloudDataStorage::GetFloat(std::string_view key, float defaultValue) {
  return GameStore().GetFloat(key, defaultValue);
}
std::string CloudDataStorage::GetString(std::string_view key, std::string_view defaultValue) {
  return GameStore().GetString(key, defaultValue);
}
void CloudDataStorage::SetInt(std::string_view key, int value) { GameStore().SetInt(key, value); }
void CloudDataStorage::SetFloat(std::string_view key, float value) { GameStore().SetFloat(key, value); }
void CloudDataStorage::SetString(std::string_view key, std::string_view value) { GameStore().SetString(key, value); }
void CloudDataStorage::WriteEdited() {
  for (const detail::JsonText* text : std::exchange(Edited(), {})) SetString(text->_name, ToJson(text->_value));
}
void CloudDataStorage::Save() {
  WriteEdited();
  GameStore().Commit();
}
void CloudDataStorage::Clear() {
  Edited().clear();
  GameStore().EraseAll();
  GameStore().Close();
}

void SerializeInt::Set(int newValue) {
  _value = newValue;
  CloudDataStorage::SetInt(_name, _value);
}
void SerializeInt::Add(int add) {
  using Limits = std::numeric_limits<int>;
  Set(static_cast<int>(std::clamp<std::int64_t>(std::int64_t{_value} + add, Limits::min(), Limits::max())));
}
void SerializeInt::Minus(int minus) {
  using Limits = std::numeric_limits<int>;
  Set(static_cast<int>(std::clamp<std::int64_t>(std::int64_t{_value} - minus, Limits::min(), Limits::max())));
}

void SerializeBool::Set(bool newValue) {
  if (newValue == _value) return;
  _value = newValue;
  CloudDataStorage::SetInt(_name, _value);
}

void SerializeFloat::Set(float newValue) {
  _value = newValue;
  CloudDataStorage::SetFloat(_name, _value);
}

SerializeDouble::SerializeDouble(std::string name, double def) : _name(std::move(name)), _value(def) {
  const std::string text = CloudDataStorage::GetString(_name, "");
  if (!text.empty() && !ParseDouble(text, _value)) KeepDamaged(_name, text);
}
void SerializeDouble::Set(double newValue) {
  _value = newValue;
  CloudDataStorage::SetString(_name, fmt::format("{:.15G}", _value));
}

void SerializeString::Set(std::string newValue) {
  _value = std::move(newValue);
  CloudDataStorage::SetString(_name, _value);
}

// ---- records

bool detail::JsonText::Load() const {
  const std::string text = CloudDataStorage::GetString(_name, "");
  if (text.empty()) return false;
  const char begin = ToJson(_value)[0];
  if (FromJson(_value, text)) return true;
  KeepDamaged(_name, text);
  if (text[0] != begin || FindJsonError(text) != text.npos) return false;
  Mark();  // an entry that does not fit costs only itself
  return true;
}
void detail::JsonText::Mark() const {
  if (!std::count(Edited().begin(), Edited().end(), this)) Edited().push_back(this);
}
void detail::JsonText::Write() const {
  if (std::erase(Edited(), this)) CloudDataStorage::SetString(_name, ToJson(_value));
}
