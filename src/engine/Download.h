#pragma once
#include <atomic>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Fetches a file from a server, "https://...", or from this machine, "file:///...", while the game goes on:
//
//   Download file(address, 1 << 20);
//   co_await Until([&] { return file.Continue(); });
//   if (file.IsWhole()) Read(file.Bytes());
//
// Given up if next to nothing comes for some seconds, or if it is larger than allowed.
class Download {
 public:
  // What may come over an open line, since it is no secret and does no harm, names "http,https".
  Download(const std::string& address, std::size_t largest, const char* protocols = "https,file");

  // A message to a service, sent as it is. Whatever comes back from that very address is the answer, with any status.
  struct Message {
    std::string bytes;
    std::vector<std::pair<std::string, std::string>> headers;  // in this order
    int patience = 8;                                          // seconds for all of it
    std::string authorities;  // a file with certificates of who vouches for it; the system's if empty
  };
  Download(const std::string& address, std::size_t largest, Message message);
  ~Download();

  // As if this machine had no network, for who tries that out.
  static inline std::atomic<bool> IsCutOff = false;

  bool Continue();           // true once it is over
  std::size_t Size() const;  // bytes that have come so far

  // ---- once it is over
  bool IsWhole() const;
  const std::string& Bytes() const;
  int Status() const;           // of HTTP; 0 if nobody answered
  const char* Problem() const;  // why it did not come whole

 private:
  explicit Download(std::size_t largest);
  struct Impl;
  std::unique_ptr<Impl> _impl;
};
