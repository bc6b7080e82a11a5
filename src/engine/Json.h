#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/Fields.h"

// Everything that a member of FIELDS(...) may be, to and from JSON text: records as objects with their
// members in order, maps as objects with their keys as names, enums by number, what is absent as null.

std::string ToJson(const FieldRef& value);
// One member or item a line with the names aligned: the form in which players' profiles travel.
std::string ToIndentedJson(const FieldRef& value);
// Members the record does not know are skipped, those the text does not have keep their value. False if the text is not
// JSON, which leaves the value partly filled, or if something in it does not fit, which leaves out just that.
bool FromJson(const FieldRef& value, std::string_view text);

// Where a text stops being JSON; npos if it is.
std::size_t FindJsonError(std::string_view text);

template <class T>
std::string ToJson(const T& value) {
  return ToJson(FieldRef{&TypeOf<T>::type, const_cast<T*>(&value)});
}
template <class T>
std::string ToIndentedJson(const T& value) {
  return ToIndentedJson(FieldRef{&TypeOf<T>::type, const_cast<T*>(&value)});
}
template <class T>
std::optional<T> FromJson(std::string_view text) {
  std::optional<T> value(std::in_place);
  if (!FromJson(FieldRef{&TypeOf<T>::type, &*value}, text)) value.reset();
  return value;
}
