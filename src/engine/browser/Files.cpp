#include "engine/Files.h"

extern "C" void KeepFile(const char* path);  // Store.js

void Files::Keep(const std::string& path) { KeepFile(path.c_str()); }
