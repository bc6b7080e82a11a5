#pragma once
#include_next <limits.h>
#undef PAGE_SIZE  // a name of the game's own
