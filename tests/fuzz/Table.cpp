// Stored tables: any bytes may come in, and what was read is written and read again without a change.
#include "config/ConfigLoader.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (!size) return 0;
  const auto& tables = ConfigLoader::Tables();
  TableBase& table = *tables[data[0] % tables.size()];
  table.Read(std::as_bytes(std::span(data + 1, size - 1)));
  if (!table.IsLoad()) return 0;
  const auto bytes = table.Bytes();
  table.Read(bytes);
  if (!table.IsLoad() || table.Bytes() != bytes) __builtin_trap();
  return 0;
}
