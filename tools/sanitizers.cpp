// Part of every program of the presets `debug` and `threads`.
#include <errno.h>

#include <string_view>

// Drivers stay loaded until the end, or what they still hold then would count as leaked.
extern "C" int dlclose(void*) { return 0; }

// The search for leaks itself crashes now and then at the end of a game, nobody knows why. So only tests do it.
extern "C" int __lsan_is_turned_off() {
  const std::string_view program = program_invocation_short_name;
  return program != "unit_tests" && !program.starts_with("fuzz_");
}

// Libraries that were built without it seem to race with themselves, as the one that draws pictures does.
extern "C" const char* __tsan_default_options() { return "ignore_noninstrumented_modules=1"; }
