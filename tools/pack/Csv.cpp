#include "pack/Csv.h"

std::vector<CsvRow> ReadCsv(std::string_view text, int& unclosed) {
  std::vector<CsvRow> rows;
  unclosed = 0;
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  for (int number = 1; !text.empty(); ++number) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with('#') || line.starts_with("\"#") || line.find_first_not_of(", ") == line.npos) continue;

    CsvRow row{number, {}};
    for (std::size_t at = 0; at <= line.size(); ++at) {
      CsvText& cell = row.cells.emplace_back("", static_cast<int>(at) + 1);
      bool isQuoted = at < line.size() && line[at] == '"';
      if (isQuoted) ++at, ++cell.column;
      for (; at < line.size() && (isQuoted || line[at] != ','); ++at) {
        if (isQuoted && line[at] == '"' && (++at == line.size() || line[at] != '"')) {
          isQuoted = false;
          --at;
        } else {
          cell.text += line[at];
        }
      }
      if (isQuoted) {
        unclosed = number;
        return rows;
      }
    }
    rows.push_back(std::move(row));
  }
  return rows;
}

std::string CsvCell(std::string_view text) {
  if (text.find_first_of(",\"") == text.npos && !text.starts_with('#')) return std::string(text);
  std::string cell = "\"";
  for (char c : text) {
    if (c == '"') cell += '"';
    cell += c;
  }
  return cell + '"';
}
