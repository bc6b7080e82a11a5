#include "engine/Download.h"

#include "engine/Log.h"

extern "C" {
int BeginFetch(const char* address, const char* protocols, std::size_t largest);
int BeginMessage(const char* address, std::size_t largest, const char* headers, const char* bytes, std::size_t size,
                 int patience);
// How it goes: 1 once it is whole, -1 if it never will be.
int ContinueFetch(int fetch, std::size_t* size, int* status);
void TakeFetched(int fetch, char* to);  // the bytes, or why they did not come
void EndFetch(int fetch);
}

struct Download::Impl {
  int fetch = 0, status = 0;
  std::size_t largest = 0, size = 0;
  std::string bytes, problem;
  bool isOver = false, isWhole = false;
};

Download::Download(std::size_t largest) : _impl(std::make_unique<Impl>()) { _impl->largest = largest; }

Download::Download(const std::string& address, std::size_t largest, const char* protocols) : Download(largest) {
  if (!IsCutOff) _impl->fetch = BeginFetch(address.c_str(), protocols, _impl->largest);
}

Download::Download(const std::string& address, std::size_t largest, Message message) : Download(largest) {
  std::string headers;
  for (const auto& [name, value] : message.headers) headers += name + "\n" + value + "\n";
  if (!IsCutOff)
    _impl->fetch = BeginMessage(address.c_str(), _impl->largest, headers.c_str(), message.bytes.data(),
                                message.bytes.size(), message.patience);
}

Download::~Download() { EndFetch(_impl->fetch); }

bool Download::Continue() {
  Impl& impl = *_impl;
  if (impl.isOver) return true;
  std::string text = "there is no network";
  if (!IsCutOff && impl.fetch) {
    const int state = ContinueFetch(impl.fetch, &impl.size, &impl.status);
    if (state == 0) return false;
    impl.isWhole = state > 0;
    text.resize(impl.size);
    TakeFetched(impl.fetch, text.data());
  }
  (impl.isWhole ? impl.bytes : impl.problem) = std::move(text);
  if (!impl.isWhole) Log::Info("download: {0}", impl.problem);
  return impl.isOver = true;
}

std::size_t Download::Size() const { return _impl->size; }
bool Download::IsWhole() const { return _impl->isWhole; }
const std::string& Download::Bytes() const { return _impl->bytes; }
const char* Download::Problem() const { return _impl->problem.c_str(); }
int Download::Status() const { return _impl->status; }
