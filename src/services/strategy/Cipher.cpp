#include "services/strategy/Cipher.h"

#include <openssl/evp.h>
#include <openssl/sha.h>

#include <memory>
#include <vector>

namespace Korvo {
namespace {
using Bytes = std::vector<unsigned char>;

const unsigned char* Data(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::optional<Bytes> Run(bool encrypts, const Bytes& from, std::string_view key) {
  unsigned char digest[SHA256_DIGEST_LENGTH];
  SHA256(Data(key), key.size(), digest);
  const unsigned char zeros[16] = {};
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                               EVP_CIPHER_CTX_free);
  Bytes to(from.size() + sizeof zeros);
  int size = 0, rest = 0;
  if (EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, digest, zeros, encrypts) != 1 ||
      EVP_CipherUpdate(cipher.get(), to.data(), &size, from.data(), static_cast<int>(from.size())) != 1 ||
      EVP_CipherFinal_ex(cipher.get(), to.data() + size, &rest) != 1)
    return {};
  to.resize(static_cast<std::size_t>(size + rest));
  return to;
}
}  // namespace

std::string Encrypt(std::string_view text, std::string_view key) {
  const Bytes bytes = *Run(true, Bytes(text.begin(), text.end()), key);
  std::string base64((bytes.size() + 2) / 3 * 4 + 1, '\0');
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(base64.data()), bytes.data(), static_cast<int>(bytes.size()));
  base64.pop_back();
  return base64;
}

std::optional<std::string> Decrypt(std::string_view text, std::string_view key) {
  while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ') text.remove_suffix(1);
  if (text.empty() || text.size() % 4) return {};
  Bytes bytes(text.size() / 4 * 3);
  if (EVP_DecodeBlock(bytes.data(), Data(text), static_cast<int>(text.size())) < 0) return {};
  bytes.resize(bytes.size() - (text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0));
  const std::optional<Bytes> plain = Run(false, bytes, key);
  if (!plain) return {};
  return std::string(plain->begin(), plain->end());
}
}  // namespace Korvo
