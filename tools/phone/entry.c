// Clang 16 gives main another name than emcc 3.1.6 expects.
int Play(int count, char** arguments) __asm__("__main_argc_argv");
int Enter(int count, char** arguments) __asm__("main");
int Enter(int count, char** arguments) { return Play(count, arguments); }
