#pragma once
#include <span>

#include "config/Texts.h"
#include "engine/Font.h"

// A language that the game speaks, and how it differs from the others besides its texts.
struct Language {
  ELanguageType type;
  std::string LanguageCfg::*column;  // of content/texts/
  std::string_view code;             // as devices and the support chat know it
  ELetterForms forms = ELetterForms::Chinese;
};
std::span<const Language> Languages();           // as the player finds them when he chooses
const Language& LanguageOf(ELanguageType type);  // English for none
