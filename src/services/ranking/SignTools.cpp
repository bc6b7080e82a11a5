#include "services/ranking/SignTools.h"

#include <mbedtls/md5.h>
#include <zlib.h>

#include <random>

namespace Korvo {
static std::string ToHex(std::span<const unsigned char> bytes) {
  std::string hex;
  for (const unsigned char byte : bytes) hex += fmt::format("{:02x}", byte);
  return hex;
}

std::string SignTools::compress(std::string_view bytes) {
  constexpr int GZIP = 16 + MAX_WBITS, MEMORY = 8;
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP, MEMORY, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  std::string packed(deflateBound(&stream, bytes.size()), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = reinterpret_cast<Bytef*>(packed.data());
  stream.avail_out = static_cast<uInt>(packed.size());
  deflate(&stream, Z_FINISH);
  packed.resize(stream.total_out);
  deflateEnd(&stream);
  return packed;
}

void SignTools::simple_xor(std::string& bytes, std::string_view key) {
  if (key.empty()) return;
  for (std::size_t i = 0, k = 0; i < bytes.size(); ++i) {
    bytes[i] = static_cast<char>(bytes[i] ^ key[k]);
    if (++k == key.size()) k = 0;
  }
}

std::string SignTools::getMD5Byte(std::string_view value, std::string_view nid) {
  if (value.empty()) return {};
  const std::string both = std::string(value).append(nid);
  unsigned char sum[16];
  mbedtls_md5_ret(reinterpret_cast<const unsigned char*>(both.data()), both.size(), sum);
  return ToHex(sum);
}

std::string SignTools::MakeGuid() {
  unsigned char bytes[16];
  std::random_device device;
  for (unsigned char& byte : bytes) byte = static_cast<unsigned char>(device());
  bytes[6] = (bytes[6] & 0x0F) | 0x40;  // a random one,
  bytes[8] = (bytes[8] & 0x3F) | 0x80;  // as the standard has it
  std::string guid = ToHex(bytes);
  for (const std::size_t place : {8, 13, 18, 23}) guid.insert(place, 1, '-');
  return guid;
}
}  // namespace Korvo
