#pragma once
#include <algorithm>
#include <string>
#include <type_traits>

#include "engine/Json.h"
#include "engine/OrderedMap.h"

// Values of the player, each under a key of its own such as "BagModule.Coin". One is read when it is made and stored
// by the end of the frame in which it was changed; all changes of a frame are stored together or not at all. A stored
// text that does not fit is kept under KEY.damaged, and the default holds, or what does fit of a record.

// What lies below: the values of the running game by key.
class CloudDataStorage {
 public:
  static int GetInt(std::string_view key, int defaultValue);
  static float GetFloat(std::string_view key, float defaultValue);
  static std::string GetString(std::string_view key, std::string_view defaultValue);
  static void SetInt(std::string_view key, int value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);
  static void WriteEdited();  // the records that were edited; the end of each frame does so
  static void Save();         // at once, where no frame may follow
  static void Clear();        // everything, for good; nothing is stored any more until the game starts anew
};

namespace detail {
template <class T>
std::string LogText(const T& value) {
  if constexpr (requires { value.ToString(); }) return value.ToString();
  const FieldRef field{&TypeOf<T>::type, const_cast<T*>(&value)};
  return TypeOf<T>::type.kind < Type::List ? ToText(field) : ToJson(field);
}
}  // namespace detail

// ToString() is how each looks in the log: a plain number, or KEY:True, KEY:1.50000, KEY:1,2,3, KEY:[1:2],[3:4].
class SerializeInt {
 public:
  SerializeInt(std::string name, int def) : _name(std::move(name)), _value(CloudDataStorage::GetInt(_name, def)) {}
  int Get() const { return _value; }
  void Set(int newValue);
  std::string ToString() const { return std::to_string(_value); }
  void Add(int add);  // stops at the ends of an int
  void Minus(int minus);

 private:
  std::string _name;
  int _value;
};

class SerializeBool {
 public:
  SerializeBool(std::string name, bool def)
      : _name(std::move(name)), _value(CloudDataStorage::GetInt(_name, def) == 1) {}
  bool Get() const { return _value; }
  void Set(bool newValue);
  std::string ToString() const { return _name + (_value ? ":True" : ":False"); }

 private:
  std::string _name;
  bool _value;
};

class SerializeFloat {
 public:
  SerializeFloat(std::string name, float def)
      : _name(std::move(name)), _value(CloudDataStorage::GetFloat(_name, def)) {}
  float Get() const { return _value; }
  void Set(float newValue);
  std::string ToString() const { return fmt::format("{}:{:.5f}", _name, _value); }

 private:
  std::string _name;
  float _value;
};

// Stored as text with 15 digits.
class SerializeDouble {
 public:
  SerializeDouble(std::string name, double def);
  double Get() const { return _value; }
  std::string ToString() const { return detail::LogText(_value); }
  void Set(double newValue);
  void Add(double add) { Set(_value + add); }
  void Minus(double minus) { Set(_value - minus); }

 private:
  std::string _name;
  double _value;
};

class SerializeString {
 public:
  SerializeString(std::string name, std::string_view def)
      : _name(std::move(name)), _value(CloudDataStorage::GetString(_name, def)) {}
  const std::string& Get() const { return _value; }
  void Set(std::string newValue);
  std::string ToString() const { return _name + ":" + _value; }

 private:
  std::string _name;
  std::string _value;
};

namespace detail {
// A value that is stored as one JSON text: once a frame, however often it was edited.
class JsonText {
 public:
  JsonText(const JsonText&) = delete;

 protected:
  JsonText(std::string name, const FieldRef& value) : _name(std::move(name)), _value(value) {}
  bool Load() const;  // false if there is nothing or it does not fit
  void Mark() const;
  void Write() const;  // if it is marked
  const std::string& Key() const { return _name; }

 private:
  friend CloudDataStorage;
  std::string _name;
  FieldRef _value;
};
}  // namespace detail

// A record. Get() reads it, Edit() changes it.
template <class T>
class SerializeObject : private detail::JsonText {
 public:
  explicit SerializeObject(std::string name) : JsonText(std::move(name), {&TypeOf<T>::type, &_value}) { Read(); }
  SerializeObject(std::string name, T def) : JsonText(std::move(name), {&TypeOf<T>::type, &_value}) {
    if (!Read()) Set(std::move(def));
  }
  ~SerializeObject() { Write(); }

  const T& Get() const { return _value; }
  T& Edit() {  // for this frame: whoever keeps it longer changes it unseen
    Mark();
    return _value;
  }
  void Set(T newValue) { Edit() = std::move(newValue); }
  std::string ToString() const { return Key() + ":" + detail::LogText(_value); }

 protected:
  template <class F>
  std::string ItemsToString(F text) const {
    std::string all;
    for (const auto& item : _value) all += (all.empty() ? ":" : ",") + text(item);
    return Key() + (all.empty() ? ":" : all);
  }
  T _value{};

 private:
  bool Read() {
    const bool isRead = Load();
    if (!isRead) _value = {};
    return isRead;
  }
};

// Numbers and pointers are the same when they are equal, records only when they are the very same item.
template <class T>
class SerializeList
    : public SerializeObject<std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>> {
 public:
  using List = std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>;
  using SerializeObject<List>::SerializeObject;

  std::string ToString() const {
    return this->ItemsToString([](const T& item) { return detail::LogText(item); });
  }
  bool Contains(const T& item) const { return Find(item) != this->_value.end(); }
  void Add(const T& item) {  // unless the list has it
    if (!Contains(item)) this->Edit().push_back(item);
  }
  void Add(const List& items) {  // all of them
    if (!items.empty()) this->Edit().insert(this->_value.end(), items.begin(), items.end());
  }
  void SetValue(std::size_t index, T value) {  // makes the list long enough
    if (index >= this->_value.size()) this->Edit().resize(index + 1);
    this->Edit()[index] = std::move(value);
  }
  T GetValue(std::size_t index) const { return index < this->_value.size() ? this->_value[index] : T{}; }
  void Remove(const T& item) {
    if (const auto found = Find(item); found != this->_value.end()) this->Edit().erase(found);
  }
  void Clear() { this->Set({}); }

 private:
  auto Find(const T& item) const {
    return std::find_if(this->_value.begin(), this->_value.end(), [&](const T& other) {
      if constexpr (TypeOf<T>::type.kind == Type::Record || TypeOf<T>::type.kind == Type::List)
        return &other == &item;
      else
        return other == item;
    });
  }
};

// Entries keep the order in which they were added.
template <class K, class V>
class SerializeDictionary : public SerializeObject<OrderedMap<K, V>> {
 public:
  using SerializeObject<OrderedMap<K, V>>::SerializeObject;

  std::string ToString() const {
    return this->ItemsToString([](const auto& entry) {
      return fmt::format("[{}:{}]", detail::LogText(entry.first), detail::LogText(entry.second));
    });
  }
  std::size_t Count() const { return this->_value.size(); }
  bool ContainsKey(const K& key) const { return this->_value.Contains(key); }
  V GetValue(const K& key, V def = {}) const {
    const V* value = this->_value.Find(key);
    return value ? *value : def;
  }
  void SetValue(const K& key, V value) { this->Edit()[key] = std::move(value); }
  void Remove(const K& key) {
    if (ContainsKey(key)) this->Edit().Erase(key);
  }
  void Clear() { this->Set({}); }
};
