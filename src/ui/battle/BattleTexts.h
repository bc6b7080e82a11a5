#pragma once
#include <string>

struct BuffCfg;
struct SkillCfg;

// Texts that several windows of a battle show.

std::string TimesLeft(int counter);  // "2/3", green as long as something is left

// What a buff does, with its numbers.
class BuffExt {
 public:
  static std::string GetDesc(const BuffCfg& buff);
};

std::string GetSkillDesc(const SkillCfg& skill);  // the same for a skill
