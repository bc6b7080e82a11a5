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

// His game may be newer than ours.
template <class Config>
static void ShowOr0(Image& image, int id) {
  const auto* row = Config::Get(id);
  if (!row) row = Config::Get(0);
  if (row) image.SetSprite(row->Atlas + "/" + row->Sprite);
}
void ShowPlayer(Image& frame, Image& head, int frameId, int headId) {
  ShowOr0<HeadFrameConfig>(frame, frameId);
  ShowOr0<HeadConfig>(head, headId);
}
