#pragma once
#include <string>

class Image;
struct MonsterInfoCfg;
struct PropCfg;
struct TowerInfoCfg;

// Whom or what a card or a row is about: its picture, in a frame of its quality.
void ShowFace(Image& frame, Image& icon, int quality, std::string_view picture);
void ShowFace(Image& frame, Image& icon, const TowerInfoCfg& tower);
void ShowFace(Image& frame, Image& icon, const MonsterInfoCfg& monster);
void ShowFace(Image& frame, Image& icon, const PropCfg& prop);

// A player's picture, in its frame; the first ones for those that we don't know.
void ShowPlayer(Image& frame, Image& head, int frameId, int headId);

// The picture of a row that names it by its atlas.
template <class Row>
std::string PictureOf(const Row& row) {
  return row.Atlas + "/" + row.Icon;
}
