/*
 * Lists what levels and stars bring. Both Refresh methods of TowerUplevelList gather pairs of
 * level and text from the config tables and hand them to one Show, which draws them; TowerStarList
 * draws the buffs that TowerModule gives for a tower.
 */
#include "ui/parts/TowerLists.h"

#include "config/Heroes.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "ui/Texts.h"
#include "ui/parts/StarRow.h"

void TowerUplevelList::Refresh(const TowerData& tower) {
  std::vector<Lesson> lessons;
  // Goes through the whole table, so the lessons come in its order. Level 1 is left out, as are
  // rows whose skill is not found.
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList())
    if (row.TowerInfoId == tower.TowerId && row.Level != 1)
      if (const SkillCfg* skill = SkillConfig::Get(row.UnlockSkill))
        lessons.emplace_back(row.Level, GetSkillDesc(*skill));
  Show(tower.Level, lessons);
}

void TowerUplevelList::Refresh(const HeroData& hero) {
  std::vector<Lesson> lessons;
  // Unlike for towers, level 1 counts here; a buff without a description is skipped.
  for (const RoleUpLevelCfg& row : RoleUpLevelConfig::GetList())
    if (const BuffCfg* buff = BuffConfig::Get(row.BuffId); buff && row.RoleId == hero.ID && !buff->Desc.empty())
      lessons.emplace_back(row.Level, BuffExt::GetDesc(*buff));
  Show(hero.Level, lessons);
}

void TowerUplevelList::Show(int level, const std::vector<Lesson>& lessons) {
  object->SetActive(!lessons.empty());
  ShowRows(itemPrefab, lessons, [level](Object& line, const Lesson& lesson) {
    line.Find("Level")->Get<Text>()->SetText(Util::GetLocalize("tower_uplevel_level", lesson.first));
    line.Find("Desc")->Get<Text>()->SetText(lesson.second);
    // The mask lies on what is still ahead: at level 4 the lesson of level 5 is dark, that of
    // level 4 is clear.
    line.Find("Mask")->SetActive(level < lesson.first);
  });
}
EXPORT_CLASS(TowerUplevelList)

void TowerStarList::Refresh(int towerID) {
  const auto gains = TowerModule::GetStarBuff(towerID);
  object->SetActive(gains.size() > 0);
  ShowRows(starItem, gains, [](Object& line, const std::pair<int, int>& gain) {
    StarRow& row = *line.Find("stars")->Get<StarRow>();
    row.Show(gain.first);
    // Show has lit the first stars and turned off the rest; those are now hidden, so a gain at 3
    // stars shows just three lit ones.
    for (std::size_t i = 0; i < row.stars.size(); ++i)
      row.stars[i]->object->SetActive(static_cast<int>(i) < gain.first);
    const BuffCfg* buff = BuffConfig::Get(gain.second);
    // A gain whose buff is not found keeps its line, with its stars and no text.
    line.Find("text")->Get<Text>()->SetText(buff ? BuffExt::GetDesc(*buff) : "");
  });
}
EXPORT_CLASS(TowerStarList)
