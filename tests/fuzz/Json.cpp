// JSON comes from saved values, layouts and other players: anything may come in, and what was understood once is
// understood again.
#include "engine/Json.h"

namespace {
// The numbers 1 to 3 lie between the two values and have no name, so input can hit such a gap.
enum class EMood { Calm, Angry = 4 };
struct Small {
  int ID = 0;
  std::vector<float> Places;
  FIELDS(ID, Places)
};
// One field for each kind of value, so that a single input can reach them all, nested ones and
// both kinds of map key included.
struct Everything {
  bool Flag = false;
  int Number = 0;
  std::int64_t Large = 0;
  float Share = 0;
  double Precise = 0;
  EMood Mood = EMood::Calm;
  std::string Word;
  glm::vec2 Place{};
  Colour Tint;
  std::vector<Small> List;
  std::optional<Small> One;
  std::shared_ptr<std::vector<int>> Shared;
  OrderedMap<int, Small> Map;
  OrderedMap<std::string, int> Names;
  FIELDS(Flag, Number, Large, Share, Precise, Mood, Word, Place, Tint, List, One, Shared, Map, Names)
};
}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const auto value = FromJson<Everything>({reinterpret_cast<const char*>(data), size});
  if (!value) return 0;
  // The input may be spaced or ordered differently, so the first writing, not the input, is what
  // later ones are measured against.
  const std::string written = ToJson(*value);
  const auto again = FromJson<Everything>(written);
  if (!again || ToJson(*again) != written) __builtin_trap();
  const auto indented = FromJson<Everything>(ToIndentedJson(*value));
  if (!indented || ToJson(*indented) != written) __builtin_trap();
  return 0;
}
