#include "ui/battle/HelpersView.h"

#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/ShowRows.h"
#include "player/TowerModule.h"

void HelpersView::Show(const MonsterCfg& monster) {
  constexpr std::size_t MOST = 2;
  std::vector<std::string> icons;
  for (int kind : monster.RecommendTower)
    if (const TowerInfoCfg* tower = TowerInfoConfig::Get(kind);
        tower && TowerModule::Instance().IsTowerUnlock(kind) && icons.size() < MOST)
      icons.push_back(FullName(tower->IconQuality.front()));
  object->SetActive(!icons.empty());
  ShowRows(helperTemp, icons, [](Image& image, const std::string& icon) { image.SetSprite(icon); });
}
EXPORT_CLASS(HelpersView)
