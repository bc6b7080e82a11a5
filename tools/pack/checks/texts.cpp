#include "config/Texts.h"

#include "pack/checks/checks.h"

namespace {
// The placeholders and tags of a text in a fixed order, such as "</color> <color=#F8AE60> {0}".
std::string Marks(std::string_view text, std::string& broken) {
  std::vector<std::string_view> marks;
  for (std::size_t at = 0; at < text.size(); ++at) {
    const bool isTag = text[at] == '<' && at + 1 < text.size() && (std::isalpha(text[at + 1]) || text[at + 1] == '/');
    if (text[at] == '}') broken = "a } without {";
    if (!isTag && text[at] != '{') continue;
    const std::size_t end = text.find(isTag ? '>' : '}', at);
    const std::string_view mark = text.substr(at, end == text.npos ? end : end - at + 1);
    int number = 0;
    if (end == text.npos || (!isTag && !ParseInt(mark.substr(1, mark.find_first_of(":}") - 1), number)))
      broken = fmt::format("\"{}\" is no {}", mark, isTag ? "tag" : "placeholder like {0}");
    marks.push_back(mark);
    at += mark.size() - 1;
  }
  std::sort(marks.begin(), marks.end());
  return fmt::format("{}", fmt::join(marks, " "));
}
}  // namespace

void CheckTexts(const TableRows& rows) {
  for (const LanguageCfg& text : LanguageConfig::GetList()) {
    std::string broken;
    const std::string english = Marks(text.en, broken);
    const auto columns = const_cast<LanguageCfg&>(text).FieldRefs();
    for (std::size_t i = 1; i < columns.size(); ++i) {  // behind the key
      const std::string_view language = LanguageCfg::FieldNames()[i];
      const std::string& sentence = *static_cast<const std::string*>(columns[i].value);
      broken.clear();
      const std::string marks = Marks(sentence, broken);
      if (sentence.empty())
        rows.Report(text, language, fmt::format("{} has no text in {}", text.key, language));
      else if (!broken.empty())
        rows.Report(text, language, broken);
      else if (marks != english)
        rows.Report(text, language, fmt::format("{} has [{}], en has [{}]", language, marks, english));
    }
  }
}
