#pragma once
#include "config/Config.h"
#include "pack/Packer.h"

// The tables as people write them: fills the live tables out of CSV and remembers where every cell stands.
class TableRows {
 public:
  explicit TableRows(Packer& packer) : _packer(packer) {}

  // Adds the rows of a file to a table. The names in them must exist somewhere.
  void Read(TableBase& table, const std::string& file);
  // After all files of a table: its keys are known to everybody.
  void Finish(TableBase& table);

  // A problem with a record of a table's list, where that field stands in the file.
  template <class T>
  void Report(const T& record, std::string_view field, std::string reason) const {
    _packer.Report(Where(TypeOf<T>::type, &record, field), std::move(reason));
  }
  void Report(const Type& type, const void* record, std::string_view field, std::string reason) const {
    _packer.Report(Where(type, record, field), std::move(reason));
  }
  // A name in it that must exist.
  template <class T>
  void Refer(const T& record, std::string_view field, std::string_view kind, std::string_view name) const {
    _packer.Refer(kind, name, Where(TypeOf<T>::type, &record, field));
  }

 private:
  struct Row {
    const std::string* file;
    int line;
    std::vector<int> columns;  // by field, 0 for what the file does not hold
  };
  struct Table {
    const TableBase* table;
    std::vector<Row> rows;
  };
  Place Where(const Type& type, const void* record, std::string_view field) const;

  Packer& _packer;
  std::set<std::string> _files;
  std::map<const Type*, Table> _tables;  // by the type of their records
};

// The rows of a table as CSV, with the columns that say anything.
std::string WriteTable(const TableBase& table);
