#pragma once
#include <tuple>

// Gives tables back the rows they had, whatever a test put into them: KeepTables<WaveConfig, LevelConfig> keep;
template <class... Tables>
class KeepTables {
 public:
  ~KeepTables() {
    std::apply([](auto&... rows) { (Tables::SetList(std::move(rows)), ...); }, _rows);
  }

 private:
  std::tuple<std::remove_cvref_t<decltype(Tables::GetList())>...> _rows{Tables::GetList()...};
};
