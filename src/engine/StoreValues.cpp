#include "engine/StoreValues.h"

#include <cstring>
#include <ctime>

namespace {
// Every step can be undone, so one changed bit always changes the end.
void Mix(std::uint64_t& sum, std::uint64_t word) {
  sum = (sum ^ word) * 0x9E3779B97F4A7C15u;
  sum ^= sum >> 32;
}
void Mix(std::uint64_t& sum, std::string_view text) {
  Mix(sum, text.size());
  for (std::uint64_t word = 0; !text.empty(); text.remove_prefix(std::min(text.size(), sizeof word)), word = 0) {
    std::memcpy(&word, text.data(), std::min(text.size(), sizeof word));
    Mix(sum, word);
  }
}
}  // namespace

void StoreValues::Add(Entry& entry) {
  auto& [key, value] = entry;
  std::uint64_t sum = value.held.index();
  if (sum != 0) Mix(sum, key);
  if (const int* number = std::get_if<int>(&value.held)) Mix(sum, static_cast<std::uint32_t>(*number));
  if (const float* number = std::get_if<float>(&value.held)) {
    const float plain = *number + 0.f;  // no file keeps a negative zero
    std::uint32_t bits = 0;
    std::memcpy(&bits, &plain, sizeof bits);
    Mix(sum, bits);
  }
  if (const std::string* text = std::get_if<std::string>(&value.held)) Mix(sum, *text);
  stamp.sum = static_cast<std::int64_t>(static_cast<std::uint64_t>(stamp.sum) + sum - std::exchange(value.sum, sum));
}

bool StoreValues::Check(const Stamp& stored) {
  stamp.commits = stored.commits;
  return stamp.sum == stored.sum;
}

std::string StoreValues::NameOfCopy(const std::string& newest) {
  const std::time_t now = std::time(nullptr);
  std::tm day{};
  gmtime_r(&now, &day);
  char today[16];
  std::strftime(today, sizeof today, "%Y-%m-%d", &day);
  return newest.ends_with(today) ? newest : fmt::format("{:04}-{}", std::atoi(newest.c_str()) + 1, today);
}
