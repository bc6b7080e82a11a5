#pragma once
#include <string>
#include <string_view>
#include <vector>

// A part of a cell and the column of the file where it begins, counted from 1.
struct CsvText {
  std::string text;
  int column = 0;
};
struct CsvRow {
  int line = 0;
  std::vector<CsvText> cells;
};

// Cells parted by commas; one that holds a comma or a quote stands in quotes, with its own quotes doubled. A line that
// begins with # is a note. Empty lines are skipped, and so are the commas that spreadsheets put behind a note.
// A quote that is not closed in its line ends the reading: `unclosed` is that line, otherwise 0.
std::vector<CsvRow> ReadCsv(std::string_view text, int& unclosed);

std::string CsvCell(std::string_view text);  // in quotes where it needs them
