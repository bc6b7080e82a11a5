#pragma once
// The room ui/: what the player sees and taps, one file a window. It asks and shows; the rules are below.

#include <string>

enum class EAd;
struct BuffCfg;
struct SkillCfg;

// Texts that many windows show.

// Green if there is enough, red if not.
template <class T>
std::string Enough(bool isEnough, const T& text) {
  return fmt::format("<color={}>{}</color>", isEnough ? "enough" : "lacking", text);
}
std::string TimesLeft(int counter);  // "2/3", green as long as something is left
std::string StarRule(int star);      // what the first, second or third star of a level asks for
std::string TimesLeft(EAd ad);

// What a buff does, with its numbers, which may have a colour of their own.
class BuffExt {
 public:
  static std::string GetDesc(const BuffCfg& buff, std::string_view numberColour = {});
};

std::string GetSkillDesc(const SkillCfg& skill);  // the same for a skill
