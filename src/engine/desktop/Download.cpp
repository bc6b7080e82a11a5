#include "engine/Download.h"

#include <curl/curl.h>

#include <mutex>
#include <thread>

#include "engine/Log.h"

namespace {
// What libcurl keeps between two transfers: open connections and the certificates of who vouches for a server, which
// take longer to read than most answers. A transfer borrows a set of its own, since only one thread may use it.
class Connections {
 public:
  // Never destroyed: a transfer may end after everything static has gone.
  static Connections& Kept() {
    static Connections& kept = *new Connections;
    return kept;
  }
  CURLM* Borrow() {
    const std::lock_guard lock(_mutex);
    if (_idle.empty()) return curl_multi_init();
    CURLM* last = _idle.back();
    _idle.pop_back();
    return last;
  }
  void Return(CURLM* connections) {
    constexpr std::size_t MOST = 4;
    const std::lock_guard lock(_mutex);
    if (_idle.size() < MOST)
      _idle.push_back(connections);
    else
      curl_multi_cleanup(connections);
  }

 private:
  std::mutex _mutex;
  std::vector<CURLM*> _idle;
};
}  // namespace

struct Download::Impl {
  // Called with a piece of the file. Taking less than all of it ends the transfer.
  static std::size_t Take(char* piece, std::size_t, std::size_t size, void* self) {
    Impl& impl = *static_cast<Impl*>(self);
    if (size > impl.largest - impl.bytes.size()) return 0;
    impl.bytes.append(piece, size);
    impl.size = impl.bytes.size();
    return size;
  }

  template <class T>
  void Set(CURLoption option, T value) {
    curl_easy_setopt(transfer, option, value);
  }

  // The certificates of who vouches for servers alone take longer to read than a frame. Files of this machine are
  // there.
  void Begin(const std::string& address) {
    Set(CURLOPT_URL, address.c_str());
    if (IsCutOff) return End(CURLE_COULDNT_CONNECT);
    if (address.starts_with("file:")) return Transfer({});
    try {
      thread = std::jthread([this](const std::stop_token& stop) { Transfer(stop); });
    } catch (const std::system_error&) {  // the system has no more threads
      End(CURLE_FAILED_INIT);
    }
  }
  void Transfer(const std::stop_token& stop) {
    CURLM* transfers = Connections::Kept().Borrow();
    curl_multi_add_handle(transfers, transfer);
    CURLcode how = CURLE_FAILED_INIT;
    {
      const std::stop_callback wake(stop, [transfers] { curl_multi_wakeup(transfers); });
      int running = 1, left = 0;
      while (curl_multi_perform(transfers, &running) == CURLM_OK && running && !stop.stop_requested())
        curl_multi_poll(transfers, nullptr, 0, 1000, nullptr);
      if (const CURLMsg* message = curl_multi_info_read(transfers, &left)) how = message->data.result;
    }
    curl_multi_remove_handle(transfers, transfer);
    Connections::Kept().Return(transfers);
    if (!stop.stop_requested()) End(how);
  }
  void End(CURLcode how) {
    result = how;
    if (result != CURLE_OK) Log::Info("download: {0}", curl_easy_strerror(result));
    isOver = true;
  }

  CURL* transfer = curl_easy_init();
  curl_slist* headers = nullptr;
  Message message;
  std::string bytes;
  std::size_t largest;
  CURLcode result = CURLE_FAILED_INIT;
  std::atomic<std::size_t> size = 0;
  std::atomic<bool> isOver = false;  // until then the others belong to the thread
  std::jthread thread;               // the last member, so that it ends before the others go
};

Download::Download(std::size_t largest) : _impl(std::make_unique<Impl>()) {
  _impl->largest = largest;
  _impl->Set(CURLOPT_NOSIGNAL, 1L);
  _impl->Set(CURLOPT_QUICK_EXIT, 1L);  // without waiting for whoever still looks up the server's name
  _impl->Set(CURLOPT_WRITEFUNCTION, Impl::Take);
  _impl->Set(CURLOPT_WRITEDATA, _impl.get());
}

Download::Download(const std::string& address, std::size_t largest, const char* protocols) : Download(largest) {
  constexpr long PATIENCE = 5;       // seconds
  constexpr long SLOWEST = 1 << 10;  // bytes a second; who trickles would keep the player waiting for days
  _impl->Set(CURLOPT_PROTOCOLS_STR, protocols);
  _impl->Set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
  _impl->Set(CURLOPT_FOLLOWLOCATION, 1L);
  _impl->Set(CURLOPT_FAILONERROR, 1L);
  _impl->Set(CURLOPT_CONNECTTIMEOUT, PATIENCE);
  _impl->Set(CURLOPT_LOW_SPEED_TIME, PATIENCE);
  _impl->Set(CURLOPT_LOW_SPEED_LIMIT, SLOWEST);
  _impl->Begin(address);
}

Download::Download(const std::string& address, std::size_t largest, Message message) : Download(largest) {
  _impl->message = std::move(message);
  const Message& kept = _impl->message;
  const auto add = [&](const std::string& line) { _impl->headers = curl_slist_append(_impl->headers, line.c_str()); };
  for (const auto& [name, value] : kept.headers) add(value.empty() ? name + ";" : name + ": " + value);
  for (const char* unasked : {"Content-Type:", "Expect:"}) add(unasked);  // libcurl would send its own
  _impl->Set(CURLOPT_PROTOCOLS_STR, "https");
  _impl->Set(CURLOPT_HTTPHEADER, _impl->headers);
  _impl->Set(CURLOPT_POSTFIELDS, kept.bytes.data());
  _impl->Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(kept.bytes.size()));
  _impl->Set(CURLOPT_ACCEPT_ENCODING, "");  // all that libcurl can unpack
  _impl->Set(CURLOPT_TIMEOUT, static_cast<long>(kept.patience));
  if (!kept.authorities.empty()) _impl->Set(CURLOPT_CAINFO, kept.authorities.c_str());
  _impl->Begin(address);
}

Download::~Download() {
  _impl->thread = {};
  curl_easy_cleanup(_impl->transfer);
  curl_slist_free_all(_impl->headers);
}

bool Download::Continue() {
  if (IsCutOff && !_impl->isOver) {
    _impl->thread = {};
    _impl->End(CURLE_COULDNT_CONNECT);
  }
  return _impl->isOver;
}

std::size_t Download::Size() const { return _impl->size; }
bool Download::IsWhole() const { return _impl->isOver && _impl->result == CURLE_OK; }
const std::string& Download::Bytes() const { return _impl->bytes; }
const char* Download::Problem() const { return curl_easy_strerror(_impl->result); }
int Download::Status() const {
  long status = 0;
  curl_easy_getinfo(_impl->transfer, CURLINFO_RESPONSE_CODE, &status);
  return static_cast<int>(status);
}
