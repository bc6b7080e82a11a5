// The package naughty-words -> words: what nobody wants to read in the name of a player, a word a line. "=" stands in
// front of those that count only alone. Names hold Latin letters, so these are the languages that use them.
#include <hb.h>

#include <fstream>

#include "engine/Json.h"
#include "engine/Utf8.h"
#include "pack/Packer.h"

namespace {
constexpr const char* LANGUAGES[] = {"en", "de", "fr", "es", "pt"};

// In small letters without accents and blanks, as it can be typed.
std::string Plain(std::string_view word) {
  std::string plain;
  while (!word.empty()) {
    hb_codepoint_t letter = NextCharacter(word), mark = 0;
    hb_unicode_decompose(hb_unicode_funcs_get_default(), letter, &letter, &mark);
    if (letter < 0x80 && std::isalnum(static_cast<int>(letter)))
      plain += static_cast<char>(std::tolower(static_cast<int>(letter)));
  }
  return plain;
}

// Many good names hold a short one: Butter, Grape, Hancock.
bool CountsAlone(std::string_view word) { return word.size() < 5 && word != "fuck"; }
}  // namespace

void PackWords(Packer& packer) {
  std::set<std::string> words;
  for (const char* language : LANGUAGES) {
    const std::filesystem::path path = packer.packages / fmt::format("naughty-words/{}.json", language);
    std::ifstream file(path, std::ios::binary);
    const auto list = FromJson<std::vector<std::string>>(std::string(std::istreambuf_iterator<char>(file), {}));
    if (!list) return packer.Report({path.string()}, "is missing or no list; `npm ci` fetches it");
    for (const std::string& word : *list)
      if (std::string plain = Plain(word); !plain.empty()) words.insert((CountsAlone(plain) ? "=" : "") + plain);
  }
  std::string text;
  for (const std::string& word : words) text += word + "\n";
  packer.Add({"words", BytesOf(text)});
}
