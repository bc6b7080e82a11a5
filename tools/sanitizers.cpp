// Part of every program of the debug build. Drivers stay loaded until the end, or what they still hold then would
// count as leaked.
extern "C" int dlclose(void*) { return 0; }
