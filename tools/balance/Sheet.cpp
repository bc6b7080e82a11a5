#include "balance/Sheet.h"

#include <algorithm>

#include "engine/Fields.h"
#include "pack/Csv.h"

Sheet::Sheet(std::string_view text) {
  while (!text.empty()) {
    std::string line(text.substr(0, text.find('\n')));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    int unclosed = 0;
    auto rows = ReadCsv(line, unclosed);
    std::vector<std::string> cells;
    if (!rows.empty())
      for (CsvText& cell : rows[0].cells) cells.push_back(std::move(cell.text));
    if (cells.empty()) {
      _columns.empty() ? _head += line + '\n' : _lines.emplace_back(Line{.note = line}).note;
    } else if (_columns.empty()) {
      _columns = std::move(cells);
    } else {
      int key = 0;
      ParseInt(cells[0], key);
      _lines.push_back({"", std::move(cells), key});
    }
  }
}

std::vector<int> Sheet::Keys() const {
  std::vector<int> keys;
  for (const Line& line : _lines)
    if (!line.cells.empty()) keys.push_back(line.key);
  return keys;
}

std::string Sheet::Get(int key, std::string_view column) const {
  auto at = static_cast<std::size_t>(std::find(_columns.begin(), _columns.end(), column) - _columns.begin());
  for (const Line& line : _lines)
    if (line.key == key && at < line.cells.size()) return line.cells[at];
  return "";
}

void Sheet::Set(int key, std::string_view column, std::string value) {
  if (value.empty() && Get(key, column).empty()) return;
  auto found = std::find(_columns.begin(), _columns.end(), column);
  auto at = static_cast<std::size_t>(found - _columns.begin());
  if (found == _columns.end()) _columns.emplace_back(column);
  auto line = std::find_if(_lines.begin(), _lines.end(), [&](const Line& l) { return l.key == key; });
  if (line == _lines.end()) {
    auto lower =
        std::find_if(_lines.rbegin(), _lines.rend(), [&](const Line& l) { return !l.cells.empty() && l.key < key; });
    line = _lines.insert(lower.base(), {"", {std::to_string(key)}, key});
  }
  if (line->cells.size() <= at) line->cells.resize(at + 1);
  line->cells[at] = std::move(value);
}

std::string Sheet::Text() const {
  std::string text = _head;
  auto add = [&](const std::vector<std::string>& cells) {
    std::size_t used = cells.size();
    while (used > 0 && cells[used - 1].empty()) --used;
    for (std::size_t i = 0; i < used; ++i) text += (i ? "," : "") + CsvCell(cells[i]);
    text += '\n';
  };
  add(_columns);
  for (const Line& line : _lines) line.cells.empty() ? void(text += line.note + '\n') : add(line.cells);
  return text;
}
