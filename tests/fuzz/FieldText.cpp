// The text form of values, as it stands in tables, templates and play scripts: anything may come in, and what was
// understood once is understood again.
#include "engine/Fields.h"

namespace {
enum class ESize { Tiny, Small = 3, Boss = 100 };
struct Everything {
  bool Flag = false;
  int Number = 0;
  std::int64_t Large = 0;
  double Precise = 0;
  ESize Size = ESize::Tiny;
  glm::vec2 Place{};
  Colour Tint;
  std::vector<int> Numbers;
  std::vector<std::string> Words;
  std::vector<std::vector<int>> Shape;
  FIELDS(Flag, Number, Large, Precise, Size, Place, Tint, Numbers, Words, Shape)
};
}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  std::string_view text(reinterpret_cast<const char*>(data), size);
  Everything value, again;
  for (std::string_view name : Everything::FieldNames()) {
    FieldRef field = FindField(TypeOf<Everything>::type, &value, name);
    if (!FromText(field, text)) continue;
    std::string written = ToText(field);
    FieldRef second = FindField(TypeOf<Everything>::type, &again, name);
    if (!FromText(second, written) || ToText(second) != written) __builtin_trap();
  }
  return 0;
}
