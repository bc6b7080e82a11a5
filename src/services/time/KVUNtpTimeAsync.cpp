#include "services/time/KVUNtpTimeAsync.h"

namespace Korvo {
std::optional<std::int64_t> KVUNtpTimeAsync::Read(std::span<const unsigned char> reply) {
  constexpr std::int64_t FROM_1900 = 2'208'988'800, HALF = std::int64_t{1} << 31;
  constexpr int SERVER = 4;
  if (reply.size() < SIZE || (reply[0] & 7) != SERVER || reply[1] < 1 || reply[1] > 15) return {};
  std::int64_t seconds = 0;
  for (const unsigned char byte : reply.subspan(40, 4)) seconds = seconds * 256 + byte;
  if (seconds == 0) return {};
  return seconds + (seconds < HALF ? 2 * HALF : 0) - FROM_1900;  // the count begins anew in 2036
}
}  // namespace Korvo
