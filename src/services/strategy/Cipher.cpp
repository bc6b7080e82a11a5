#include "services/strategy/Cipher.h"

#include <mbedtls/aes.h>
#include <mbedtls/base64.h>
#include <mbedtls/sha256.h>

#include <vector>

namespace Korvo {
namespace {
constexpr std::size_t BLOCK = 16;
using Bytes = std::vector<unsigned char>;

const unsigned char* Data(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// Whole blocks, in place.
void Run(bool encrypts, Bytes& bytes, std::string_view key) {
  unsigned char digest[32], vector[BLOCK] = {};
  mbedtls_sha256_ret(Data(key), key.size(), digest, 0);
  mbedtls_aes_context aes;
  mbedtls_aes_init(&aes);
  (encrypts ? mbedtls_aes_setkey_enc : mbedtls_aes_setkey_dec)(&aes, digest, 256);
  mbedtls_aes_crypt_cbc(&aes, encrypts ? MBEDTLS_AES_ENCRYPT : MBEDTLS_AES_DECRYPT, bytes.size(), vector, bytes.data(),
                        bytes.data());
  mbedtls_aes_free(&aes);
}
}  // namespace

// The last block is filled up with bytes that say how many they are.
std::string Encrypt(std::string_view text, std::string_view key) {
  Bytes bytes(text.begin(), text.end());
  const std::size_t filled = BLOCK - bytes.size() % BLOCK;
  bytes.insert(bytes.end(), filled, static_cast<unsigned char>(filled));
  Run(true, bytes, key);
  std::string base64((bytes.size() + 2) / 3 * 4 + 1, '\0');
  std::size_t size = 0;
  mbedtls_base64_encode(reinterpret_cast<unsigned char*>(base64.data()), base64.size(), &size, bytes.data(),
                        bytes.size());
  base64.resize(size);
  return base64;
}

std::optional<std::string> Decrypt(std::string_view text, std::string_view key) {
  while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ') text.remove_suffix(1);
  Bytes bytes(text.size());
  std::size_t size = 0;
  if (mbedtls_base64_decode(bytes.data(), bytes.size(), &size, Data(text), text.size()) != 0) return {};
  if (size == 0 || size % BLOCK) return {};
  bytes.resize(size);
  Run(false, bytes, key);
  const std::size_t filled = bytes.back();
  if (filled == 0 || filled > BLOCK ||
      !std::all_of(bytes.end() - static_cast<std::ptrdiff_t>(filled), bytes.end(),
                   [&](unsigned char byte) { return byte == filled; }))
    return {};
  return std::string(bytes.begin(), bytes.end() - static_cast<std::ptrdiff_t>(filled));
}
}  // namespace Korvo
