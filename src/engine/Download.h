#pragma once
#include <memory>
#include <string>

// Fetches a file from a server, "https://...", or from this machine, "file:///...", a little in every frame:
//
//   Download file(address, 1 << 20);
//   co_await Until([&] { return file.Continue(); });
//   if (file.IsWhole()) Read(file.Bytes());
//
// Given up if nothing comes for some seconds, or if it is larger than allowed.
class Download {
 public:
  // What may come over an open line, since it is no secret and does no harm, names "http,https".
  Download(const std::string& address, std::size_t largest, const char* protocols = "https,file");
  ~Download();

  bool Continue();  // true once it is over
  bool IsWhole() const;
  const std::string& Bytes() const;

 private:
  struct Impl;
  std::unique_ptr<Impl> _impl;
};
