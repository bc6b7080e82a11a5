#include "engine/Download.h"

// No page fetches anything yet.
struct Download::Impl {
  std::string bytes;
};
Download::Download(std::size_t) : _impl(std::make_unique<Impl>()) {}
Download::Download(const std::string&, std::size_t largest, const char*) : Download(largest) {}
Download::Download(const std::string&, std::size_t largest, Message) : Download(largest) {}
Download::~Download() = default;

bool Download::Continue() { return true; }
bool Download::IsWhole() const { return false; }
const std::string& Download::Bytes() const { return _impl->bytes; }
int Download::Status() const { return 0; }
const char* Download::Problem() const { return "the page has no network yet"; }
void Download::Rest() {}
void Download::Wake() {}
