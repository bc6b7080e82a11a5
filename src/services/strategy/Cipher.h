#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace Korvo {
// The shipped strategy is enciphered: AES-256 in CBC mode with a vector of zeros, the key being the SHA-256 of a text,
// the whole in Base64. That keeps curious eyes away and nothing more.
std::string Encrypt(std::string_view text, std::string_view key);
std::optional<std::string> Decrypt(std::string_view text, std::string_view key);  // nothing if the key is another
}  // namespace Korvo
