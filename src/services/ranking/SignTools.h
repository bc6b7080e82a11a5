#pragma once
#include <string>
#include <string_view>

// How bodies look on their way. It hides them from a glance and proves nothing: what protects them is HTTPS.
namespace Korvo::SignTools {
std::string compress(std::string_view bytes);                          // gzip
void simple_xor(std::string& bytes, std::string_view key);             // the second time it undoes the first
std::string getMD5Byte(std::string_view value, std::string_view nid);  // of both, as text; empty for an empty value
std::string MakeGuid();                                                // "3b241101-e2bb-4255-8caf-4136c566a962"
}  // namespace Korvo::SignTools
