#pragma once
#include <span>
#include <string_view>

// A global event as a table names it. It carries nothing or whole numbers, such as the MainTab and its detail.
struct EventByName {
  std::string_view name;
  std::size_t count = 0;  // of the numbers
  void (*dispatch)(std::span<const int> numbers) = nullptr;

  static const EventByName* Find(std::string_view name, std::size_t count);  // nullptr if there is none
};
