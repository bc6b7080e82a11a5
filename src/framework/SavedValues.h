#pragma once
#include <algorithm>
#include <string>
#include <type_traits>

#include "engine/Json.h"
#include "engine/OrderedMap.h"

// Values of the player, each under a key of its own such as "BagModule.Coin". One is read when it is made and stored
// by the end of the frame in which it was set; all changes of a frame are stored together or not at all. A stored
// text that nobody understands is kept under KEY.damaged, and the default holds.

// What lies below: the values of the running game by key.
class CloudDataStorage {
 public:
  static int GetInt(std::string_view key, int defaultValue);
  static float GetFloat(std::string_view key, float defaultValue);
  static std::string GetString(std::string_view key, std::string_view defaultValue);
  static void SetInt(std::string_view key, int value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);
  static void Clear();  // everything, for good; the game has to start anew
};

class SerializeInt {
 public:
  SerializeInt(std::string name, int def) : _name(std::move(name)), _value(CloudDataStorage::GetInt(_name, def)) {}
  int Get() const { return _value; }
  void Set(int newValue);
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

 private:
  std::string _name;
  float _value;
};

// Stored as text with 15 digits.
class SerializeDouble {
 public:
  SerializeDouble(std::string name, double def);
  double Get() const { return _value; }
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

 private:
  std::string _name;
  std::string _value;
};

namespace detail {
bool LoadJson(const std::string& name, const FieldRef& value);  // false if there is nothing or it does not fit
}

// A record as one JSON text. What is changed through Get() is stored by Save().
template <class T>
class SerializeObject {
 public:
  explicit SerializeObject(std::string name) : _name(std::move(name)) { Load(); }
  SerializeObject(std::string name, T def) : _name(std::move(name)) {
    if (!Load()) Set(std::move(def));
  }
  T& Get() { return _value; }
  const T& Get() const { return _value; }
  void Set(T newValue) {
    _value = std::move(newValue);
    Save();
  }
  void Save() const { CloudDataStorage::SetString(_name, ToJson(_value)); }

 protected:
  std::string _name;
  T _value{};

 private:
  bool Load() {
    T read{};
    if (!detail::LoadJson(_name, {&TypeOf<T>::type, &read})) return false;
    _value = std::move(read);
    return true;
  }
};

// Numbers and pointers are the same when they are equal, records only when they are the very same item.
template <class T>
class SerializeList
    : public SerializeObject<std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>> {
 public:
  using List = std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>;
  using SerializeObject<List>::SerializeObject;

  bool Contains(const T& item) const { return Find(item) != this->_value.end(); }
  void Add(const T& item) {  // unless the list has it
    if (Contains(item)) return;
    this->_value.push_back(item);
    this->Save();
  }
  void Add(const List& items) {  // all of them
    if (items.empty()) return;
    this->_value.insert(this->_value.end(), items.begin(), items.end());
    this->Save();
  }
  void SetValue(std::size_t index, T value) {  // makes the list long enough
    if (index >= this->_value.size()) this->_value.resize(index + 1);
    this->_value[index] = std::move(value);
    this->Save();
  }
  T GetValue(std::size_t index) const { return index < this->_value.size() ? this->_value[index] : T{}; }
  void Remove(const T& item) {
    const auto found = Find(item);
    if (found == this->_value.end()) return;
    this->_value.erase(found);
    this->Save();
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

  std::size_t Count() const { return this->_value.size(); }
  bool ContainsKey(const K& key) const { return this->_value.Contains(key); }
  V GetValue(const K& key, V def = {}) const {
    const V* value = this->_value.Find(key);
    return value ? *value : def;
  }
  void SetValue(const K& key, V value) {
    this->_value[key] = std::move(value);
    this->Save();
  }
  void Remove(const K& key) {
    if (this->_value.Erase(key)) this->Save();
  }
  void Clear() { this->Set({}); }
};
