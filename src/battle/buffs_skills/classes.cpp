#include "battle/core/classes.h"

// By alphabet, one line each.
// clang-format off
constexpr BuffEntry BUFF_CLASSES[] = {
    Buff<class BuffAddAttr>,
    Buff<class BuffAddCoin>,
    Buff<class BuffAddHpShield>,
    Buff<class BuffAddProp>,
    Buff<class BuffAddSkill>,
    Buff<class BuffAreaDamage>,
    Buff<class BuffAreaSpeed>,
    Buff<class BuffAreaTrigger>,
    Buff<class BuffBack>,
    Buff<class BuffBackOffAttacker>,
    Buff<class BuffBase>,
    Buff<class BuffBleed>,
    Buff<class BuffBurn>,
    Buff<class BuffChange>,
    Buff<class BuffChangeYang>,
    Buff<class BuffCreateArea>,
    Buff<class BuffDamage>,
    Buff<class BuffDamageAccInTime>,
    Buff<class BuffDamageAdd>,
    Buff<class BuffDamageAdditional>,
    Buff<class BuffDamageByEnemyType>,
    Buff<class BuffDamageData>,
    Buff<class BuffDamageDataReplace>,
    Buff<class BuffDamageExtra>,
    Buff<class BuffDamageInTime>,
    Buff<class BuffDianWang>,
    Buff<class BuffDoSplash>,
    Buff<class BuffDodge>,
    Buff<class BuffDuration>,
    Buff<class BuffDurationAddAttr>,
    Buff<class BuffFlashInTime>,
    Buff<class BuffGiddy>,
    Buff<class BuffGlobal>,
    Buff<class BuffHeal>,
    Buff<class BuffHealInTime>,
    Buff<class BuffHealOnce>,
    Buff<class BuffHomeInvincible>,
    Buff<class BuffHurtAndGiddy>,
    Buff<class BuffIgnoreControl>,
    Buff<class BuffInvincible>,
    Buff<class BuffLimitGain>,
    Buff<class BuffRevive>,
    Buff<class BuffSecKill>,
    Buff<class BuffSlowDefense>,
    Buff<class BuffSpeed>,
    Buff<class BuffStopMove>,
    Buff<class BuffSummon>,
    Buff<class BuffSummonInTime>,
    Buff<class BuffTransport>,
    Buff<class BuffTriggerBuff>,
    Buff<class BuffTriggerBuffByAccDamage>,
    Buff<class BuffTriggerBuffByStage>,
    Buff<class BuffTriggerBullet>,
    Buff<class BuffWang>,
};
constexpr SkillEntry SKILL_CLASSES[] = {
    {"Skill.SkillActive", &MakeSkill<class SkillActive>},
    Skill<class SkillAddAttr>,
    Skill<class SkillAddBuff>,
    Skill<class SkillBSZL>,
    Skill<class SkillBase>,
    Skill<class SkillBoss_06>,
    Skill<class SkillEnemy>,
    Skill<class SkillGw_09>,
    Skill<class SkillGw_10>,
    Skill<class SkillHero>,
    Skill<class SkillHeroLS>,
    Skill<class SkillHeroMY>,
    Skill<class SkillHeroSD>,
    Skill<class SkillHomeLaser>,
    Skill<class SkillJGJQ>,
    Skill<class SkillLaser>,
    Skill<class SkillPassiveHero>,
    Skill<class SkillSSFY>,
    Skill<class SkillTower>,
    Skill<class SkillTowerAroundBuff>,
    Skill<class SkillTowerDJ_1>,
    Skill<class SkillTowerDJ_2>,
    Skill<class SkillTowerGL_1>,
    Skill<class SkillTowerNoTarget>,
    Skill<class SkillTowerSummon>,
    Skill<class SkillTowerSummonNoTarget>,
    Skill<class SkillTowerSummoner>,
    Skill<class SkillTowerTrigger>,
    Skill<class SkillTowerWRJ_2>,
    Skill<class SkillTowerWS>,
    Skill<class SkillZDZY>,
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
