/*
 * Builds the page that tries out vibrations: fixed strengths, ready patterns and the user's own.
 * What the user writes goes through Clean before it is kept in the Patterns singleton, so an odd
 * text still gives a pattern in bounds. The singleton keeps the patterns over each refresh of the
 * page, but nothing here stores them beyond the run.
 */
#include "services/actions/KorvoSDK.h"
#include "services/panel/KVUIGm.h"

namespace Korvo {
namespace {
// A pause, a strength and a length, "100-125-0", and so on behind ";".
struct Patterns final : Singleton<Patterns> {
  std::vector<std::string> own;
};

// Each number in its bounds; parts that are no three numbers go.
std::string Clean(const std::string& pattern) {
  // Both are in the order pause, strength, length.
  constexpr int MOST[] = {500, 255, 500}, INSTEAD[] = {100, 125, 0};
  std::string clean;
  for (const std::string& part : KVUtil::GetStringBySplit(pattern, ';', pattern.size() + 1)) {
    const auto numbers = KVUtil::GetStringBySplit(part, '-', 3);
    if (numbers.size() < 3) continue;
    // Set only before a part that is kept, so dropped parts leave no stray separator.
    if (!clean.empty()) clean += ';';
    for (std::size_t i = 0; i < 3; ++i) {
      // Starts with the default of its place, which stays if ParseInt writes nothing.
      int number = INSTEAD[i];
      ParseInt(numbers[i], number);
      // "900-300-80;7" becomes "500-255-80": the pause and the strength are cut to their bounds,
      // and the "7" was skipped above.
      clean += (i ? "-" : "") + std::to_string(std::clamp(number, 0, MOST[i]));
    }
  }
  // If no part is left, the default step stands in, so the result has at least one step.
  return clean.empty() ? "100-125-0" : clean;
}
// The hint shows the pattern as it is played, so the user sees what became of the text.
void Play(const std::string& pattern) {
  KorvoSDK::UTVibratePattern(pattern);
  KVUIGm::Hint(pattern);
}
}  // namespace

std::vector<GmLine> VibratorPage() {
  std::vector<GmLine> lines = {
      {.label = "It can vibrate", .value = KorvoSDK::UTHasVibrator() ? "yes" : "no"},
      {.label = "softly and strongly", .value = KorvoSDK::UTIsAmplitudeControl() ? "yes" : "no"}};
  for (const auto& [label, strength] : {std::pair("A tap", 1), {"A merge", 2}, {"A boss falls", 3}})
    lines.push_back({.label = label, .value = std::to_string(strength), .tap = [strength] {
                       KorvoSDK::UTVibrator(strength);
                       KVUIGm::Hint(std::to_string(strength));
                     }});
  // The taps hold a string of their own, which Play takes by reference.
  for (const auto& [label, pattern] : {std::pair("A heart", "0-120-80;90-200-120"),
                                       {"Hurray", "0-80-40;60-120-40;60-180-40;60-255-200"},
                                       {"A knock", "0-255-30;200-255-30"},
                                       {"Far thunder", "0-60-300;0-120-200;0-40-400"},
                                       {"A purr", "0-40-60;20-40-60;20-40-60;20-40-60"},
                                       {"An alarm", "0-255-250;150-255-250"}})
    lines.push_back({.label = label, .value = pattern, .tap = [pattern = std::string(pattern)] { Play(pattern); }});
  lines.push_back(GmHeading("Your own: pause-strength-length;..."));
  lines.push_back({.label = "A new one", .value = "100-125-0", .edit = [](const std::string& pattern) {
                     // Kept first and then played from the list, so what is felt is the cleaned
                     // pattern and not the text as written.
                     Patterns::Instance().own.push_back(Clean(pattern));
                     Play(Patterns::Instance().own.back());
                     KVUIGm::Refresh();
                   }});
  // The actions hold the index and read the list when used. That works because patterns are added
  // at the end and none is removed.
  for (std::size_t i = 0; i < Patterns::Instance().own.size(); ++i)
    lines.push_back({.label = fmt::format("Number {}", i + 1),
                     .value = Patterns::Instance().own[i],
                     .edit =
                         [i](const std::string& pattern) {
                           // A change is kept without being played; the tap plays it.
                           Patterns::Instance().own[i] = Clean(pattern);
                           KVUIGm::Refresh();
                         },
                     .tap = [i] { Play(Patterns::Instance().own[i]); }});
  return lines;
}
}  // namespace Korvo
