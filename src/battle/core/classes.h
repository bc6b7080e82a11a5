#pragma once
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"

// Buffs and skills are made by the class that their row names. A new one is its own file, which ends with
// EXPORT_BUFF(BuffDodge) or EXPORT_SKILL(SkillTower), and one line in the visible table in classes.cpp.

template <class T>
std::unique_ptr<BuffBase> MakeBuff(int id);
template <class T>
std::unique_ptr<SkillBase> MakeSkill(int id);

#define EXPORT_BUFF(T)                            \
  template <>                                     \
  std::unique_ptr<BuffBase> MakeBuff<T>(int id) { \
    return std::make_unique<T>(id);               \
  }
#define EXPORT_SKILL(T)                             \
  template <>                                       \
  std::unique_ptr<SkillBase> MakeSkill<T>(int id) { \
    return std::make_unique<T>(id);                 \
  }

struct BuffEntry {
  std::string_view name;
  std::unique_ptr<BuffBase> (*make)(int id);
};
struct SkillEntry {
  std::string_view name;
  std::unique_ptr<SkillBase> (*make)(int id);
};
template <class T>
constexpr BuffEntry Buff{detail::NameOf<T>(), &MakeBuff<T>};
template <class T>
constexpr SkillEntry Skill{detail::NameOf<T>(), &MakeSkill<T>};

std::span<const BuffEntry> BuffClasses();
std::span<const SkillEntry> SkillClasses();

// nullptr if there is no such class. The row must exist.
std::unique_ptr<BuffBase> CreateBuff(std::string_view name, int id);
std::unique_ptr<SkillBase> CreateSkill(std::string_view name, int id);
