#include "engine/Log.h"

// Runs before the first input of every fuzz target: complaints about bad input are what we expect there.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  Log::Listen([](Log::Level, std::string_view) { return false; });
  return 0;
}
