#include "engine/Download.h"

#include <curl/curl.h>

#include "engine/Log.h"

struct Download::Impl {
  // Called with a piece of the file. Taking less than all of it ends the transfer.
  static std::size_t Take(char* piece, std::size_t, std::size_t size, void* self) {
    Impl& impl = *static_cast<Impl*>(self);
    if (size > impl.largest - impl.bytes.size()) return 0;
    impl.bytes.append(piece, size);
    return size;
  }

  CURLM* transfers = curl_multi_init();
  CURL* transfer = curl_easy_init();
  std::string bytes;
  std::size_t largest;
  bool isOver = false, isWhole = false;
};

Download::Download(const std::string& address, std::size_t largest, const char* protocols)
    : _impl(std::make_unique<Impl>()) {
  constexpr long PATIENCE = 5;  // seconds
  _impl->largest = largest;
  CURL* transfer = _impl->transfer;
  curl_easy_setopt(transfer, CURLOPT_URL, address.c_str());
  curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, protocols);
  curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR, "https");
  curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(transfer, CURLOPT_FAILONERROR, 1L);
  curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, PATIENCE);
  curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_TIME, PATIENCE);
  curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, Impl::Take);
  curl_easy_setopt(transfer, CURLOPT_WRITEDATA, _impl.get());
  curl_multi_add_handle(_impl->transfers, transfer);
}

Download::~Download() {
  curl_multi_remove_handle(_impl->transfers, _impl->transfer);
  curl_easy_cleanup(_impl->transfer);
  curl_multi_cleanup(_impl->transfers);
}

bool Download::Continue() {
  int running = 0, left = 0;
  if (_impl->isOver || curl_multi_perform(_impl->transfers, &running) != CURLM_OK) return _impl->isOver = true;
  while (const CURLMsg* message = curl_multi_info_read(_impl->transfers, &left))
    if (message->msg == CURLMSG_DONE) {
      _impl->isOver = true;
      _impl->isWhole = message->data.result == CURLE_OK;
      if (!_impl->isWhole) Log::Info("download: {0}", curl_easy_strerror(message->data.result));
    }
  return _impl->isOver;
}

bool Download::IsWhole() const { return _impl->isWhole; }
const std::string& Download::Bytes() const { return _impl->bytes; }
