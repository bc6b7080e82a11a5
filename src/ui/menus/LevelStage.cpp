/*
 * Draws a level as a small island with its road, castle, lock and strongest guest. Show is the way
 * in: it sets the lock, and goes on only when the level or its lock has changed. LayRoad then
 * reads the layout, lets FindFit choose size and place, and fills _pictures through Lay. ShowGuest
 * has to come after it, because it stands the guest on the last picture in use.
 */
#include "ui/menus/LevelStage.h"

#include "battle/board/LayoutCheck.h"
#include "battle/board/RoadTiles.h"
#include "battle/buildings/Scenery.h"
#include "battle/core/BattleLook.h"
#include "config/Levels.h"
#include "engine/Json.h"
#include "engine/Pack.h"
#include "player/LevelModule.h"

namespace {
constexpr glm::vec2 TOP{236, 144};  // half of the island's upper side, a diamond
constexpr float FLAT = .61f;        // how it lies: heights against widths
constexpr Colour DARK = Colour::Hex(0x6A6296);

struct Fit {
  float scale;       // pixels for a unit of the board
  glm::vec2 castle;  // from the diamond's middle
};
// As large as road and castle find room on the grass, and there with the castle as far in front as it can be.
Fit FindFit(const BattleMap& map, glm::vec2 home) {
  // The castle alone passes at all places tried: at the farthest, 80 aside and 70 in front, 80/236
  // + 70/144 is about .825, still below RIM. So it is the road that decides.
  constexpr float LARGEST = 64, SMALLEST = 20, RIM = .84f, FRONT = -70, BACK = 40, SIDE = 80, STEP = 10;
  const auto isOnGrass = [](glm::vec2 at) { return std::abs(at.x) / TOP.x + std::abs(at.y) / TOP.y < RIM; };
  const auto fits = [&](const Fit& fit) {
    return isOnGrass(fit.castle) &&
           std::all_of(map.RoadPath().begin(), map.RoadPath().end(), [&](const CellList& path) {
             return std::all_of(path.begin(), path.end(), [&](int cell) {
               // A cell 3 units aside and 2 up from home, at scale 50 with the castle at (0, -70),
               // lands at (150, -9): 150/236 + 9/144 is about .70, on the grass.
               return isOnGrass(fit.castle + (GetGridPos(cell) - home) * glm::vec2{fit.scale, fit.scale * FLAT});
             });
           });
  };
  // The order of the loops is the order of wishes: size first, then far in front, then near the
  // middle. The first fit wins, so swapping loops changes the result.
  for (float scale = LARGEST; scale > SMALLEST; scale -= 2)
    for (float y = FRONT; y <= BACK; y += STEP)
      for (float x = 0; x <= SIDE; x += STEP)
        for (float side : {-x, x})
          if (const Fit fit{scale, {side, y}}; fits(fit)) return fit;
  // The smallest scale is not tested, so here a long road may reach beyond the rim.
  return {SMALLEST, {0, FRONT}};
}
}  // namespace

void LevelStage::Show(const LevelCfg& level, bool isLocked) {
  // Read before SetActive overwrites it. The exchange below also stores the new level when nothing
  // else is left to do.
  const bool wasLocked = lock->IsActiveSelf();
  lock->SetActive(isLocked);
  if (std::exchange(_level, level.ID) == level.ID && wasLocked == isLocked) return;
  const Colour light = isLocked ? DARK : level.IsEvening ? EVENING : Colour();
  imgIsland->SetSprite(level.Icon);
  imgIsland->colour = imgFoe->colour = light;
  // Evening tints island, road and guest, but the castle changes colour only when locked.
  castle->colour = isLocked ? DARK : Colour();
  LayRoad(level, light);
  ShowGuest(level);
}

void LevelStage::LayRoad(const LevelCfg& level, Colour light) {
  const auto layout = FromJson<BattleMapData>(GamePack().FindText("layout/" + level.Map));
  const BattleMap map = layout ? ReadLayout(*layout, BuildingConfig::GetList()) : BattleMap();
  const Rect& home = map.HomeRect();
  const glm::vec2 middle = (home.min + home.max) / 2.f;
  const Fit fit = FindFit(map, middle);
  board->scale = {fit.scale, fit.scale * FLAT};
  castle->object->position = board->position + fit.castle;

  // Counting from 0 again reuses the sprites of the level before. Rims are laid before the first
  // road picture, so they take the earlier places in _pictures.
  _count = 0;
  const Colour rim = LookOf(level.MapBg).rim;
  const std::vector<RoadTile> road = GetRoadTiles(map);
  if (rim.a > 0)
    for (const RoadTile& tile : road) Lay(tile.rim, rim, tile.cell, tile.turns);
  for (const RoadTile& tile : road) Lay(tile.picture, light, tile.cell, tile.turns);
  for (const CellList& path : map.RoadPath()) {
    Lay("battle/hole", light, path[0]);
    Lay("battle/hole_whirl", light, path[0]);
  }
  // Lay has put each used picture at its bare grid position; this moves home's middle to the
  // castle, in board units. Left-over pictures are hidden and shifted too, which does no harm, as
  // Lay sets their position before they are used again.
  for (std::size_t i = 0; i < _pictures.size(); ++i) {
    Object& picture = *_pictures[i]->object;
    picture.SetActive(i < _count);
    picture.position += fit.castle / board->scale - middle;
  }
}

// At the hole that was laid last.
void LevelStage::ShowGuest(const LevelCfg& level) {
  const std::vector<int> guests = LevelModule::GetCurrLevelMonsterList(level.ID);
  const MonsterInfoCfg* strongest = guests.empty() ? nullptr : MonsterInfoConfig::Get(guests.back());
  // Without a picture there is no hole to stand at, and _count - 1 below would wrap around.
  imgFoe->object->SetActive(strongest && _count > 0);
  if (!imgFoe->object->IsActiveSelf()) return;
  imgFoe->SetSprite("icon/" + strongest->Icon);
  imgFoe->object->position = board->position + _pictures[_count - 1]->object->position * board->scale;
}

void LevelStage::Lay(std::string_view picture, Colour colour, int cell, int turns) {
  // The pool only grows. Switching a picture on is left to the loop at the end of LayRoad.
  if (_count == _pictures.size()) _pictures.push_back(Scene::Make("picture", board)->Add<Sprite>());
  Sprite& made = *_pictures[_count++];
  made.SetSprite(picture);
  made.colour = colour;
  made.object->position = GetGridPos(cell);
  made.object->rotation = -90.f * static_cast<float>(turns);
}
EXPORT_CLASS(LevelStage)
