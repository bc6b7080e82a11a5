// A system that lacks something, "threads" or "locks", for the program that loads it: LD_PRELOAD=... LACKS=threads.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <fcntl.h>
#include <pthread.h>
#include <stdarg.h>
#include <stdlib.h>
#include <string.h>

static int Lacks(const char* what) {
  // Read anew at each call. The whole word has to match, so one run lacks one thing at most.
  const char* lacking = getenv("LACKS");
  return lacking && strcmp(lacking, what) == 0;
}

int pthread_create(pthread_t* thread, const pthread_attr_t* how, void* (*run)(void*), void* with) {
  // The error is the result itself here; fcntl64 below has to set errno.
  if (Lacks("threads")) return EAGAIN;
  // RTLD_NEXT finds the definition behind this library; the plain name would lead back here.
  int (*create)(pthread_t*, const pthread_attr_t*, void* (*)(void*), void*) = dlsym(RTLD_NEXT, "pthread_create");
  return create(thread, how, run, with);
}

int fcntl64(int file, int command, ...) {
  va_list more;
  va_start(more, command);
  void* what = va_arg(more, void*);
  va_end(more);
  // Waiting for a lock, F_SETLKW, still goes through.
  if ((command == F_SETLK || command == F_GETLK) && Lacks("locks")) {
    errno = ENOLCK;
    return -1;
  }
  int (*call)(int, int, ...) = dlsym(RTLD_NEXT, "fcntl64");
  return call(file, command, what);
}
int fcntl(int file, int command, ...) __attribute__((alias("fcntl64")));
