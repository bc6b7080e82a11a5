/*
 * Compares each language of a text with the English one: it must not be empty, its placeholders
 * and tags must be well formed and the same, and it must contain the numbers of the English. Marks
 * and Numbers turn a sentence into sorted lists, so translations may put things in another order.
 * CheckTexts gives at most one report for each language of a row, the first that applies.
 */
#include "config/Texts.h"

#include "pack/checks/checks.h"

namespace {
// The placeholders and tags of a text in a fixed order, such as "</color> <color=#F8AE60> {0}".
std::string Marks(std::string_view text, std::string& broken) {
  std::vector<std::string_view> marks;
  for (std::size_t at = 0; at < text.size(); ++at) {
    // A < counts only before a letter or a slash, so "<3" stays plain text.
    const bool isTag = text[at] == '<' && at + 1 < text.size() && (std::isalpha(text[at + 1]) || text[at + 1] == '/');
    if (text[at] == '}') broken = "a } without {";
    if (!isTag && text[at] != '{') continue;
    const std::size_t end = text.find(isTag ? '>' : '}', at);
    const std::string_view mark = text.substr(at, end == text.npos ? end : end - at + 1);
    int number = 0;
    // For "{0:F1}" the colon is at 2, so the substring is "0" and parses.
    if (end == text.npos || (!isTag && !ParseInt(mark.substr(1, mark.find_first_of(":}") - 1), number)))
      broken = fmt::format("\"{}\" is no {}", mark, isTag ? "tag" : "placeholder like {0}");
    marks.push_back(mark);
    // Jumps to the last character of the mark; otherwise its own } would be taken for one without
    // {.
    at += mark.size() - 1;
  }
  std::sort(marks.begin(), marks.end());
  return fmt::format("{}", fmt::join(marks, " "));
}

// The numbers of a text in a fixed order, without those of its placeholders and tags.
std::vector<std::string> Numbers(std::string_view text) {
  std::vector<std::string> numbers;
  bool isMark = false, isNumber = false;
  for (char c : text) {
    if (c == '{' || c == '<') isMark = true;
    if (c == '}' || c == '>') isMark = false;
    const bool isDigit = !isMark && std::isdigit(static_cast<unsigned char>(c));
    // A new number begins where a digit follows something else: "1,000" gives "1" and "000", just
    // as "1.000" does.
    if (isDigit && !isNumber) numbers.emplace_back();
    if (isDigit) numbers.back() += c;
    isNumber = isDigit;
  }
  // std::ranges::includes in CheckTexts needs both lists sorted.
  std::sort(numbers.begin(), numbers.end());
  return numbers;
}
}  // namespace

void CheckTexts(const TableRows& rows) {
  for (const LanguageCfg& text : LanguageConfig::GetList()) {
    std::string broken;
    const std::string english = Marks(text.en, broken);
    const std::vector<std::string> numbers = Numbers(text.en);
    const auto columns = const_cast<LanguageCfg&>(text).FieldRefs();
    for (std::size_t i = 1; i < columns.size(); ++i) {  // behind the key
      const std::string_view language = LanguageCfg::FieldNames()[i];
      const std::string& sentence = *static_cast<const std::string*>(columns[i].value);
      // Marks writes to broken only when it finds something, so the finding of the column before
      // would otherwise stay.
      broken.clear();
      const std::string marks = Marks(sentence, broken);
      if (sentence.empty())
        rows.Report(text, language, fmt::format("{} has no text in {}", text.key, language));
      else if (!broken.empty())
        rows.Report(text, language, broken);
      else if (marks != english)
        rows.Report(text, language, fmt::format("{} has [{}], en has [{}]", language, marks, english));
      else if (!std::ranges::includes(Numbers(sentence), numbers))  // others may write more of them in digits
        rows.Report(text, language, fmt::format("{} lacks a number of en: {}", language, fmt::join(numbers, " ")));
    }
  }
}
