#pragma once
#include <any>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Fields.h"

// What a window is opened or closed with: values of any type, by position. Any whole number may be read as another
// kind of whole number, any text as a std::string, a lambda as the std::function that fits it.
class WindowArgs {
 public:
  template <class... A>
  static WindowArgs Of(A&&... args) {
    WindowArgs all;
    all._values.reserve(sizeof...(A));
    (all._values.emplace_back(typename Kept<std::decay_t<A>>::Type(std::forward<A>(args))), ...);
    return all;
  }

  // Whether there is one of that kind.
  template <class T>
  bool Has(std::size_t index) const {
    return Find<T>(index) != nullptr;
  }
  // An empty value if none was given.
  template <class T>
  T Get(std::size_t index) const {
    if (const auto* value = Find<T>(index)) return static_cast<T>(*value);
    if (index < _values.size()) TellWrongKind(index, detail::NameOf<T>());
    return T{};
  }

 private:
  template <class T>
  struct Kept {
    using Type = T;
  };
  template <class T>
    requires(std::integral<T> && !std::same_as<T, bool>)
  struct Kept<T> {
    using Type = std::int64_t;
  };
  template <std::floating_point T>
  struct Kept<T> {
    using Type = double;
  };
  template <class T>
    requires std::convertible_to<T, std::string_view>
  struct Kept<T> {
    using Type = std::string;
  };
  template <class T>
    requires requires(T call) { std::function(call); }
  struct Kept<T> {
    using Type = decltype(std::function(std::declval<T>()));
  };

  template <class T>
  const typename Kept<T>::Type* Find(std::size_t index) const {
    return index < _values.size() ? std::any_cast<typename Kept<T>::Type>(&_values[index]) : nullptr;
  }
  static void TellWrongKind(std::size_t index, std::string_view wanted);

  std::vector<std::any> _values;
};
