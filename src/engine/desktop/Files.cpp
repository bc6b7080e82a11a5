#include "engine/Files.h"

void Files::Keep(const std::string&) {}  // the disk does
