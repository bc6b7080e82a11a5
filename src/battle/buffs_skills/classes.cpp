#include "battle/buffs_skills/classes.h"

// By alphabet, one line each.
// clang-format off
constexpr BuffEntry BUFF_CLASSES[] = {
    Buff<class BuffBase>,
    Buff<class BuffDamageAdd>,
};
constexpr SkillEntry SKILL_CLASSES[] = {
    Skill<class SkillBase>,
    Skill<class SkillEnemy>,
    Skill<class SkillTower>,
};
// clang-format on

std::span<const BuffEntry> BuffClasses() { return BUFF_CLASSES; }
std::span<const SkillEntry> SkillClasses() { return SKILL_CLASSES; }

template <class Entry>
static auto Make(std::span<const Entry> classes, std::string_view name, int id) -> decltype(classes[0].make(id)) {
  for (const Entry& entry : classes)
    if (entry.name == name) return entry.make(id);
  return nullptr;
}
std::unique_ptr<BuffBase> CreateBuff(std::string_view name, int id) { return Make(BuffClasses(), name, id); }
std::unique_ptr<SkillBase> CreateSkill(std::string_view name, int id) { return Make(SkillClasses(), name, id); }
