#pragma once

class Image;
struct MonsterInfoCfg;
struct TowerInfoCfg;

// Whom a card or a row is about: his picture, in a frame of his quality.
void ShowFace(Image& frame, Image& icon, const TowerInfoCfg& tower);
void ShowFace(Image& frame, Image& icon, const MonsterInfoCfg& monster);
