/*
 * Carries one request over HTTP and unpacks its answer. Seal prepares body and headers;
 * IEWebRequest sends them, waits across frames and undoes the scrambling with the same bundle_id.
 */
#include "services/ranking/KVRWebRequest.h"

#include "services/ranking/SignTools.h"

namespace Korvo {
// The order matters: scrambled bytes would hardly compress, and the signature covers the bytes as
// sent. 1024 bytes still go plain, 1025 are compressed.
Download::Message Seal(const KVRWebRequest& request, const std::string& nid) {
  constexpr std::size_t LONGEST_PLAIN = 1024;
  const bool isLong = request.bytes.size() > LONGEST_PLAIN;
  Download::Message message{.bytes = isLong ? SignTools::compress(request.bytes) : request.bytes,
                            .patience = request.patience,
                            .authorities = request.authorities};
  SignTools::simple_xor(message.bytes, request.bundle_id);
  message.headers = {
      {"x-ass-bid", request.bundle_id}, {"x-ass-nid", nid}, {"x-ass-sn", SignTools::getMD5Byte(message.bytes, nid)}};
  if (isLong) message.headers.emplace_back("content-encoding", "gzip");
  return message;
}

Task<KVRWebAnswer> IEWebRequest(KVRWebRequest request) {
  constexpr std::size_t LARGEST = 16 << 20;
  Download transfer(request.url, LARGEST, Seal(request, SignTools::MakeGuid()));
  co_await Until([&] { return transfer.Continue(); });
  // Both early exits leave bytes unset, which is how readers recognise a failure.
  if (!transfer.IsWhole()) co_return KVRWebAnswer{.error = transfer.Problem()};
  if (transfer.Status() != KVRWebAnswer::OK) co_return KVRWebAnswer{.code = transfer.Status()};
  std::string answer = transfer.Bytes();
  SignTools::simple_xor(answer, request.bundle_id);
  // Initialisers run from left to right, so empty() is asked before answer is moved away.
  co_return KVRWebAnswer{.code = answer.empty() ? KVRWebAnswer::EMPTY : KVRWebAnswer::OK, .bytes = std::move(answer)};
}
}  // namespace Korvo
