#include <gtest/gtest.h>

#include "bench/Budget.h"
#include "config/ConfigLoader.h"
#include "engine/Pack.h"

namespace {
// All tables of the game, every row ten times.
TEST(Bench, TenfoldTablesLoad) {
  ASSERT_EQ(GamePack().Open("build/release/hearthwall.pack"), "");
  std::vector<std::pair<TableBase*, std::vector<std::byte>>> assets;
  for (TableBase* table : ConfigLoader::Tables()) {
    table->Load();
    const FieldRef& rows = table->Rows();
    const std::size_t count = rows.type->count(rows.value);
    rows.type->resize(rows.value, count * 10);
    for (std::size_t i = count; i < count * 10; ++i) {
      const FieldRef row = rows.type->item(rows.value, i);
      CopyField(row, rows.type->item(rows.value, i % count));
      const FieldRef key = FindField(*row.type, row.value, row.type->names()[0]);
      if (key.type->kind == Type::Text)
        key.As<std::string>() += fmt::format("#{}", i / count);
      else
        key.As<int>() += static_cast<int>(i / count) * 10'000'000;
    }
    assets.emplace_back(table, table->Bytes());
  }
  TimeBudget("tables_tenfold_load", Milliseconds([&] {
               for (const auto& [table, bytes] : assets) {
                 table->Rows().type->resize(table->Rows().value, 0);
                 table->Read(bytes);
               }
             }),
             10);
}
}  // namespace
