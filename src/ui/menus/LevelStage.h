#pragma once
#include "engine/Image.h"

struct LevelCfg;

// A level on its island: its own road as the player will find it, and who is the strongest guest. While it is locked
// it lies in the dark.
class LevelStage final : public Component {
 public:
  void Show(const LevelCfg& level, bool isLocked);
  FIELDS_OF(Component, imgIsland, imgFoe, board, castle, lock)

 private:
  void LayRoad(const LevelCfg& level, Colour light);
  void ShowGuest(const LevelCfg& level);
  void Lay(std::string_view picture, Colour colour, int cell, int turns = 0);

  Bound<Image> imgIsland, imgFoe, castle;
  Bound<Object> board, lock;
  int _level = 0;
  std::vector<Sprite*> _pictures;  // as many as were needed so far
  std::size_t _count = 0;
};
