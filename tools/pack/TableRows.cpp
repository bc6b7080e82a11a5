/*
 * Moves tables between CSV and their records in memory, led by the type descriptions of the
 * fields, so no table needs code of its own. Read matches the titles to fields, then passes each
 * filled cell to ReadField, which converts it in place and tells the packer which names it refers
 * to. Finish comes after the last file of a table and defines the keys those names are looked up
 * by. The positions kept by Read let Where find the place of a record later. WriteTable goes the
 * other way through ToCell.
 */
#include "pack/TableRows.h"

#include "pack/Csv.h"

namespace {
bool IsListText(const Type& type) { return !type.separators.empty(); }

// Between the items of a list, as rows write them.
char Separator(const Type& list) {
  // A list of number lists reads 1 2/3 4. Texts may hold blanks, so they need a separator of their
  // own.
  return list.itemType->kind == Type::Text ? '|' : list.itemType->kind == Type::List ? '/' : ' ';
}

// ---- from a cell to a field
struct Cell {
  Packer& packer;
  Place place;            // its line
  std::string_view name;  // of the field

  void Report(const CsvText& at, std::string_view reason) const {
    packer.Report({place.file, place.line, at.column}, fmt::format("{}: {}", name, reason));
  }
  // The type is passed in because the list around a field, not the field, may say what is named.
  void Refer(const Type& type, const CsvText& at) const {
    packer.Refer(type.refers, fmt::format("{}{}", type.folder, at.text), {place.file, place.line, at.column});
  }
};

// The pieces of a text between separators. Blanks count once, other separators each time.
std::vector<CsvText> Split(const CsvText& from, char separator) {
  std::vector<CsvText> pieces;
  // Reaching the size itself lets a separator at the end yield an empty last piece: a/ gives a and
  // an empty text, and an empty text split at / gives one empty piece, but split at blanks none.
  for (std::size_t start = 0; start <= from.text.size();) {
    const std::size_t end = std::min(from.text.find(separator, start), from.text.size());
    if (separator != ' ' || end > start)
      pieces.push_back({from.text.substr(start, end - start), from.column + static_cast<int>(start)});
    start = end + 1;
  }
  return pieces;
}

// `2101:8 2102:2` with the separators of the asset.
void ReadListText(const Cell& cell, const FieldRef& field, const CsvText& from) {
  // Rewrites the text level by level. With the separators | ; , the cell 2101:8 2102:2 is stored
  // as 2101,8;2102,2. A type with separators must have three: between groups, entries and parts.
  const Type& type = *field.type;
  if (from.text.find_first_of(";|") != from.text.npos)
    return cell.Report(from, "lists are written like `1:20 2:5`, with / between groups");
  std::string& text = field.As<std::string>();
  text.clear();
  const char* const LEVELS = "/ :";
  const auto add = [&](auto& self, const CsvText& part, std::size_t level, bool isFirst) -> void {
    if (level < 3) {
      const auto pieces = Split(part, LEVELS[level]);
      // A blank as separator means that the asset has no such level, so only one piece may stand
      // there.
      if (pieces.size() > 1 && type.separators[level] == ' ')
        cell.Report(pieces[1], fmt::format("no place for a second entry \"{}\"", pieces[1].text));
      for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (i) text += type.separators[level];
        // Stays true just for the first part of every entry: 2101 and 2102 are looked up as names,
        // while 8 and 2 only have to be numbers.
        self(self, pieces[i], level + 1, isFirst && (level < 2 || i == 0));
      }
      return;
    }
    text += part.text;
    int number = 0;
    // A list that refers to nothing may hold parts that are no numbers.
    if (type.refers.empty()) return;
    if (!ParseInt(part.text, number))
      cell.Report(part, fmt::format("\"{}\" is no number", part.text));
    else if (isFirst && number > 0)
      cell.Refer(type, part);
  };
  if (!from.text.empty()) add(add, from, 0, true);
}

// Refers: what the list holds names of.
void ReadField(const Cell& cell, const FieldRef& field, const CsvText& from, const Type* refers = nullptr) {
  const Type& type = *field.type;
  if (type.kind == Type::List) {
    std::size_t count = 0;
    if (from.text.empty()) return type.resize(field.value, 0);
    for (const CsvText& piece : Split(from, Separator(type))) {
      type.resize(field.value, count + 1);
      // The innermost list that says what it refers to decides for its items; otherwise the one
      // further out does.
      ReadField(cell, type.item(field.value, count++), piece, type.refers.empty() ? refers : &type);
    }
    return;
  }
  if (IsListText(type)) return ReadListText(cell, field, from);
  if (!FromText(field, from.text)) {
    std::string members;
    // Longer enums are not spelled out, to keep the message readable.
    if (type.kind == Type::Enum && type.members().size() <= 12)
      for (const EnumMember& m : type.members())
        members += fmt::format("{}{}", members.empty() ? ", one of " : " ", m.name);
    return cell.Report(from, fmt::format("\"{}\" does not fit{}", from.text, members));
  }
  // Whoever uses an attribute needs its row.
  if (type.members == EnumMembers<EAttr> && field.As<int>())
    cell.packer.Refer("AttributeCfg", fmt::to_string(field.As<int>()), {cell.place.file, cell.place.line, from.column});
  // Outside such a list the field's own type says what it names. Empty texts and numbers up to 0
  // name nothing.
  if (!refers) refers = &type;
  const bool names = type.kind == Type::Text ? !from.text.empty() : type.kind == Type::Int && field.As<int>() > 0;
  if (names && !refers->refers.empty()) cell.Refer(*refers, from);
}

// What a combined column such as `A:B` holds for one of its fields. The others are blanked out, so that places stay
// exact.
CsvText PartOf(const Cell& cell, const CsvText& from, std::size_t index, std::size_t count) {
  // For a column A:B, the cell 1:20 2:5 keeps 1 and 2 for index 0, and 20 and 5 for index 1.
  // Everything else turns into blanks of the same length, which Split then skips.
  CsvText part = from;
  std::size_t at = 0, start = 0;
  for (std::size_t i = 0; i <= from.text.size(); ++i) {
    // The blank added past the end closes the last entry like any other.
    const char c = i < from.text.size() ? from.text[i] : ' ';
    if (c == ' ' || c == '/') {
      // Checked for the first field only, so that an entry with a wrong number of parts is
      // reported once, not once for each field.
      if (index == 0 && i > start && at + 1 != count)
        cell.Report({"", from.column + static_cast<int>(start)},
                    fmt::format("\"{}\" needs {} parts, joined by :", from.text.substr(start, i - start), count));
      at = 0, start = i + 1;
    } else if (c == ':' || at != index) {
      part.text[i] = ' ';
      at += c == ':';
    }
  }
  return part;
}

// ---- from a field to a cell
std::string ToCell(const FieldRef& field) {
  // The inverse of ReadField: what it writes has the separators that people use in cells.
  const Type& type = *field.type;
  if (type.kind == Type::List) {
    std::string text;
    for (std::size_t i = 0; i < type.count(field.value); ++i) {
      if (i) text += Separator(type);
      text += ToCell(type.item(field.value, i));
    }
    return text;
  }
  std::string text = ToText(field);
  if (!IsListText(type)) return text;
  int parts = 0;
  // If entries and parts share a separator, the entries are taken as pairs: 1,20,2,5 becomes 1:20
  // 2:5. The count starts again with each group.
  for (char& c : text) {
    if (c == type.separators[0])
      c = '/', parts = 0;
    else if (c == type.separators[1] && c == type.separators[2])
      c = ++parts % 2 ? ':' : ' ';
    else if (c == type.separators[1])
      c = ' ';
    else if (c == type.separators[2])
      c = ':';
  }
  return text;
}

// Which fields each column fills, by their number in the record; empty if the line cannot be used.
std::vector<std::vector<std::size_t>> ReadTitles(Packer& packer, const TableBase& table, const std::string& file,
                                                 const CsvRow& line) {
  const auto& names = table.Rows().type->itemType->names();
  std::vector<std::vector<std::size_t>> columns;
  std::set<std::size_t> seen;
  bool isSound = true;
  const auto report = [&](int column, std::string reason) {
    packer.Report({file, line.line, column}, std::move(reason));
    isSound = false;
  };
  for (const CsvText& title : line.cells) {
    auto& fields = columns.emplace_back();
    for (const CsvText& name : Split(title, ':')) {
      // A name that is not found gets the number names.size(), which is no field. It never leaves
      // this function, because any problem makes the result empty.
      fields.push_back(static_cast<std::size_t>(std::find(names.begin(), names.end(), name.text) - names.begin()));
      if (fields.back() == names.size())
        report(name.column, fmt::format("{} has no column \"{}\"", table.Name(), name.text));
      else if (!seen.insert(fields.back()).second)
        report(name.column, fmt::format("a second column \"{}\"", name.text));
    }
  }
  // Field 0 is the key by which rows are told apart, so no file can do without it.
  if (!seen.contains(0)) report(1, fmt::format("the column \"{}\" is missing", names[0]));
  return isSound ? columns : decltype(columns)();
}

}  // namespace

void TableRows::Read(TableBase& table, const std::string& fileName) {
  // The rows keep pointers to this name. They stay valid because a set does not move its elements
  // when it grows.
  const std::string& file = *_files.insert(fileName).first;
  int unclosed = 0;
  const auto lines = ReadCsv(_packer.Read(file), unclosed);
  if (unclosed) _packer.Report({file, unclosed, 1}, "a quote is not closed");
  if (lines.empty()) return;
  const auto columns = ReadTitles(_packer, table, file, lines[0]);
  if (columns.empty()) return;

  const FieldRef& rows = table.Rows();
  const Type& record = *rows.type->itemType;
  // Further files of a table append here just as they do to the table, so entry n of the rows
  // describes record n. Where depends on that: whoever adds or removes records in between breaks
  // the places.
  Table& places = _tables[&record];
  places.table = &table;
  std::vector<FieldRef> fields;
  for (const CsvRow& line : std::span(lines).subspan(1)) {
    const std::size_t index = rows.type->count(rows.value);
    rows.type->resize(rows.value, index + 1);
    fields.clear();
    // Asked for anew with each record, after the resize, because these point into the record
    // itself.
    record.fields(rows.type->item(rows.value, index).value, fields);
    Row& row = places.rows.emplace_back(Row{&file, line.line, std::vector<int>(fields.size())});
    for (std::size_t i = 0; i < line.cells.size(); ++i) {
      const CsvText& text = line.cells[i];
      // The record keeps its default here, and the column stays 0.
      if (text.text.empty()) continue;
      if (i >= columns.size()) {
        _packer.Report({file, line.line, text.column}, "more cells than columns");
        break;
      }
      const auto& titles = columns[i];
      for (std::size_t part = 0; part < titles.size(); ++part) {
        const Cell cell{_packer, {file, line.line}, record.names()[titles[part]]};
        // Noted before reading, so that a cell with a bad value still has its place.
        row.columns[titles[part]] = text.column;
        ReadField(cell, fields[titles[part]], titles.size() > 1 ? PartOf(cell, text, part, titles.size()) : text);
      }
    }
    if (!row.columns[0]) _packer.Report({file, line.line, 1}, fmt::format("{} is empty", record.names()[0]));
  }
}

void TableRows::Finish(TableBase& table) {
  const Type& record = *table.Rows().type->itemType;
  const std::vector<int> repeated = table.Index();
  for (int row : repeated)
    _packer.Report(Where(record, table.Record(row), record.names()[0]),
                   fmt::format("a second row with the {} {}", record.names()[0], table.KeyText(row)));
  // These kinds must match those that fields refer to: a table Attribute defines AttributeCfg,
  // which ReadField asks for.
  const std::string kind = table.Name() == "Language" ? "Text" : table.Name() + "Cfg";
  const int count = static_cast<int>(table.Rows().type->count(table.Rows().value));
  for (int row = 0; row < count; ++row) _packer.Define(kind, table.KeyText(row));
}

// The record must lie in the table's own list, since its row number is derived from its address or
// key by RowOf. An unknown type gives an empty place; a field that the file does not hold gives
// column 1.
Place TableRows::Where(const Type& type, const void* record, std::string_view field) const {
  const auto found = _tables.find(&type);
  if (found == _tables.end()) return {};
  const auto& [table, rows] = found->second;
  const Row& row = rows[static_cast<std::size_t>(table->RowOf(record))];
  const auto& names = type.names();
  const auto at = static_cast<std::size_t>(std::find(names.begin(), names.end(), field) - names.begin());
  return {*row.file, row.line, at < names.size() ? std::max(row.columns[at], 1) : 1};
}

std::string WriteTable(const TableBase& table) {
  const FieldRef& rows = table.Rows();
  const Type& record = *rows.type->itemType;
  const std::size_t count = rows.type->count(rows.value);
  // What a new record holds needs no cell, and a column without cells is left out.
  rows.type->resize(rows.value, count + 1);
  // The last line of cells belongs to the blank record and serves as the measure for all others.
  std::vector<std::vector<std::string>> cells(count + 1);
  for (std::size_t row = 0; row <= count; ++row) {
    std::vector<FieldRef> fields;
    record.fields(rows.type->item(rows.value, row).value, fields);
    for (const FieldRef& field : fields) cells[row].push_back(ToCell(field));
  }
  // The blank record was added to the live list, so it has to go again before anyone sees the
  // table.
  rows.type->resize(rows.value, count);

  // The key is written even if it equals the default, as ReadTitles and Read insist on it.
  std::vector<std::size_t> columns{0};
  for (std::size_t column = 1; column < record.names().size(); ++column)
    if (std::any_of(cells.begin(), cells.end(), [&](const auto& row) { return row[column] != cells[count][column]; }))
      columns.push_back(column);
  std::string text;
  const auto add = [&](std::size_t i, const std::string& cell) { text += (i ? "," : "") + CsvCell(cell); };
  for (std::size_t i = 0; i < columns.size(); ++i) add(i, std::string(record.names()[columns[i]]));
  for (std::size_t row = 0; row < count; ++row) {
    text += '\n';
    for (std::size_t i = 0; i < columns.size(); ++i) {
      const std::string& cell = cells[row][columns[i]];
      // With a default of 1, the values 1 and 5 are written as an empty cell and 5; reading leaves
      // the default in the empty one.
      add(i, i && cell == cells[count][columns[i]] ? "" : cell);
    }
  }
  return text + '\n';
}
