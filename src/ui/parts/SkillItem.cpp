/*
 * Shows a hero's skill by its icon, grey and masked while locked, and opens its description above
 * the item on a touch. The id kept by SetHeroSkill is what OnClick looks up.
 */
#include "ui/parts/SkillItem.h"

#include "config/Heroes.h"
#include "config/Skills.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/Popups.h"
#include "ui/Texts.h"

std::vector<int> SkillItem::SkillsOf(int hero) {
  std::vector<int> shown;
  // An unknown hero gives an empty list. Ids without a row and skills of the zero type are left
  // out; the others keep the hero's order.
  if (const RoleCfg* row = RoleConfig::Get(hero))
    for (int id : row->Skills)
      if (const SkillCfg* skill = SkillConfig::Get(id); skill && skill->SkillType != ESkillTargetType{})
        shown.push_back(id);
  return shown;
}

void SkillItem::SetHeroSkill(int skill, bool isUnlock) {
  const SkillCfg* row = SkillConfig::Get(skill);
  // An unknown id changes nothing: the former skill stays, also for a touch.
  if (!row) return;
  _skill = skill;
  skillIcon->SetSprite(row->Icon);
  skillIcon->object->grey = isUnlock ? 0 : 1;
  mask->SetActive(!isUnlock);
}

void SkillItem::OnClick() {
  if (const SkillCfg* row = SkillConfig::Get(_skill))
    UIManager::OpenPop<UITipsPop>(TipsData{.Title = Util::GetLocalize(row->Name), .ListTips = {GetSkillDesc(*row)}},
                                  object->WorldPosition(), EArrowType::Bottom);
}
EXPORT_CLASS(SkillItem)
