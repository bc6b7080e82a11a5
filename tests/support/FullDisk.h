#pragma once
#include <sys/resource.h>

#include <csignal>

// As long as it lives the disk is full, as a program sees that: no file grows beyond `size`.
class FullDisk {
 public:
  explicit FullDisk(rlim_t size) {
    getrlimit(RLIMIT_FSIZE, &_before);
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full{size, _before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_before); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit _before{};
};
