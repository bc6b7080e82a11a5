#pragma once
#include <vector>

#include "config/Config.h"

// Reads all tables at the start, then lets the constants take their values.
class ConfigLoader {
 public:
  static ConfigLoader& Instance();
  static const std::vector<TableBase*>& Tables();  // tables.cpp

  // Starts loading and returns at once. Called again it tries the tables anew that could not be loaded.
  void Load();
  // The share of tables that are loaded. The first query that finds all of them applies the constants.
  float GetProgress();

 private:
  bool _complete = false;
  Life _loading;
};
