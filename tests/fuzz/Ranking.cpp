// Rows of a ranking are what other players' games and a foreign server made of them.
#include "engine/Utf8.h"
#include "services/ranking/ReadRanking.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const auto rows = Korvo::ReadRanking({reinterpret_cast<const char*>(data), size});
  if (!rows) return 0;
  for (const Korvo::KVRankingInfo& row : *rows)
    for (const std::string& text : {row.user_id, row.extends_info}) {
      std::string repaired = text;
      RepairUtf8(repaired);
      if (repaired != text) __builtin_trap();
    }
  return 0;
}
