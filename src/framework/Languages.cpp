/*
 * Holds the table that ties each language to its text column, code and letter forms, and looks up
 * rows by type.
 */
#include "framework/Languages.h"

using enum ELanguageType;

static constexpr Language LANGUAGES[] = {
    {Chinese, &LanguageCfg::zh, "zh-CN"},
    {English, &LanguageCfg::en, "en-US"},
    {ZhChinese, &LanguageCfg::tc, "zh-TW", ELetterForms::Traditional},
    {French, &LanguageCfg::fr, "fr-FR"},
    {German, &LanguageCfg::de, "de-DE"},
    {Japanese, &LanguageCfg::ja, "ja-JP", ELetterForms::Japanese},
    {Korean, &LanguageCfg::ko, "ko-KR"},
    {Spanish, &LanguageCfg::es, "es-ES"},
    {Portuguese, &LanguageCfg::pt, "pt-PT"},
};

std::span<const Language> Languages() { return LANGUAGES; }

const Language& LanguageOf(ELanguageType type) {
  const auto* found = std::ranges::find(LANGUAGES, type, &Language::type);
  // The fallback calls the function again, which ends after one step only because English has a
  // row; that row must stay.
  return found == std::end(LANGUAGES) ? LanguageOf(English) : *found;
}
