// Rows of a ranking are what other players' games and a foreign server made of them.
#include "engine/Utf8.h"
#include "player/RankingData.h"
#include "services/ranking/ReadRanking.h"

static void Rank(std::span<const Korvo::KVRankingInfo> infos) {
  // The limit of 256 counts bytes, not letters.
  for (const RankingData& row : ToRanking(infos))
    if (row.Info.Name.size() > 256 || row.Info.TopWave < 0) __builtin_trap();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string bytes(reinterpret_cast<const char*>(data), size);
  // The raw bytes go straight into a row here, past ReadRanking, so ToRanking also meets text that
  // is not valid UTF-8.
  Rank({{{.user_id = "a", .extends_info = bytes}}});
  const auto rows = Korvo::ReadRanking(bytes);
  if (!rows) return 0;
  Rank(*rows);
  for (const Korvo::KVRankingInfo& row : *rows)
    for (const std::string& text : {row.user_id, row.extends_info}) {
      // RepairUtf8 works in place, hence the copy; if it changes nothing, ReadRanking had already
      // handed out valid text.
      std::string repaired = text;
      RepairUtf8(repaired);
      if (repaired != text) __builtin_trap();
    }
  return 0;
}
