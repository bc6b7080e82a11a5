// The strategy as it is shipped: damaged, cut off, or made with another key.
#include "engine/Log.h"
#include "services/strategy/Cipher.h"

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
  const std::string text(reinterpret_cast<const char*>(data), size);
  Korvo::Decrypt(text, "key");
  const auto back = Korvo::Decrypt(Korvo::Encrypt(text, "key"), "key");
  if (back != text) __builtin_trap();
  return 0;
}
