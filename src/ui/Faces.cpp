#include "ui/Faces.h"

#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Image.h"

void ShowFace(Image& frame, Image& icon, int quality, std::string_view picture) {
  if (const QualityCfg* row = QualityConfig::Get(quality)) frame.SetSprite(row->FrameQuality);
  icon.SetSprite(picture);
}
void ShowFace(Image& frame, Image& icon, const TowerInfoCfg& tower) {
  ShowFace(frame, icon, tower.Quality, tower.IconQuality.empty() ? std::string() : FullName(tower.IconQuality.front()));
}
void ShowFace(Image& frame, Image& icon, const MonsterInfoCfg& monster) {
  ShowFace(frame, icon, static_cast<int>(monster.Quality), FullName(monster.Icon));
}
void ShowFace(Image& frame, Image& icon, const PropCfg& prop) { ShowFace(frame, icon, prop.Quality, PictureOf(prop)); }

void ShowPlayer(Image& frame, Image& head, int frameId, int headId) {
  if (const HeadFrameCfg* row = HeadFrameConfig::Get(frameId)) frame.SetSprite(row->Atlas + "/" + row->Sprite);
  if (const HeadCfg* row = HeadConfig::Get(headId)) head.SetSprite(row->Atlas + "/" + row->Sprite);
}
