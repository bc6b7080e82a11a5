#pragma once
#include <string>
#include <string_view>
#include <vector>

// A table's CSV file of which a program fills some cells. Notes and all other cells stay as somebody wrote them.
class Sheet {
 public:
  explicit Sheet(std::string_view text);

  std::vector<int> Keys() const;
  std::string Get(int key, std::string_view column) const;  // empty if there is no such cell
  // Adds the column or the row if it is missing, rows behind the one with the next lower key; nothing for an empty
  // cell.
  void Set(int key, std::string_view column, std::string value);
  std::string Text() const;

 private:
  struct Line {
    std::string note;  // instead of cells
    std::vector<std::string> cells;
    int key = 0;  // the first cell
  };
  std::vector<std::string> _columns;
  std::vector<Line> _lines;  // below the titles
  std::string _head;         // notes above them
};
