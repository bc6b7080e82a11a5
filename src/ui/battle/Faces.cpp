#include "ui/battle/Faces.h"

#include "config/Levels.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Image.h"

namespace {
void Show(Image& frame, Image& icon, int quality, const IconName& picture) {
  if (const QualityCfg* row = QualityConfig::Get(quality)) frame.SetSprite(row->FrameQuality);
  icon.SetSprite(picture);
}
}  // namespace

void ShowFace(Image& frame, Image& icon, const TowerInfoCfg& tower) {
  Show(frame, icon, tower.Quality, tower.IconQuality.empty() ? IconName() : tower.IconQuality.front());
}
void ShowFace(Image& frame, Image& icon, const MonsterInfoCfg& monster) {
  Show(frame, icon, static_cast<int>(monster.Quality), monster.Icon);
}
