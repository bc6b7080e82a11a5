#include "battle/AutoPlaces.h"

#include <glm/geometric.hpp>

#include "battle/field/BattleActors.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTowerSummoner.h"
#include "engine/Random.h"

namespace {
// What makes a place good for a kind.
enum class Wish {
  See,     // much of the ways home
  Line,    // many cells behind one another
  Drag,    // what lies late on the road in reach, and itself beside an early part of it
  Lie,     // on the road, early: all come by
  Send,    // such a cell near by, for its flag
  Help,    // strong neighbours
  Nothing  // what nobody else wants
};
constexpr Wish WISHES[] = {Wish::See,                                          // no kind
                           Wish::See,     Wish::See,  Wish::See,  Wish::Send,  // Archer, Soaker, Rocket, Camp
                           Wish::See,     Wish::Send, Wish::See,  Wish::Lie,   // Frost, Whirl, Wand, Trap
                           Wish::Nothing, Wish::See,  Wish::See,  Wish::Line,  // Scholar, Mortar, Storm, Boomerang
                           Wish::Send,    Wish::Drag, Wish::Help,              // Hangar, Hook, Beacon
                           Wish::See,     Wish::Line, Wish::See};              // Seer, Prism, Ember
Wish WishOf(const ActorTower& tower) {
  const auto kind = static_cast<std::size_t>(tower.TowerID());
  return kind < std::size(WISHES) ? WISHES[kind] : Wish::See;
}

float ReachOf(const ActorBuilding& tower) { return std::max(1.f, tower.GetAttr(EAttr::AtkRange)); }
bool IsSeen(int cell, glm::vec2 from, float reach) { return glm::distance(from, GetGridPos(cell)) <= reach; }

template <class F>
void EachTower(F use) {
  for (ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->BuildingType() == EBuildingType::Tower && building->InBattle())
      use(static_cast<ActorTower&>(*building));
}

// The cells of a way that lie close to the line from here through the target.
int InLine(const CellList& way, glm::vec2 from, glm::vec2 target) {
  constexpr float WIDTH = GRID_SIZE / 2;
  const glm::vec2 dir = glm::normalize(target - from);
  return static_cast<int>(std::count_if(way.begin(), way.end(), [&](int cell) {
    const glm::vec2 to = GetGridPos(cell) - from;
    return glm::dot(to, dir) > 0 && std::abs(to.x * dir.y - to.y * dir.x) < WIDTH;
  }));
}

// How far back along the way those come whom it drags to its side, all together.
float Dragged(const CellList& way, glm::vec2 from, float reach) {
  int beside = 0;
  for (int i = 1; i < way.Count(); ++i)
    if (glm::distance(from, GetGridPos(way[i])) < glm::distance(from, GetGridPos(way[beside]))) beside = i;
  float sum = 0;
  for (int i = beside + 1; i < way.Count(); ++i)
    if (IsSeen(way[i], from, reach)) sum += static_cast<float>(i - beside);
  return sum;
}
}  // namespace

AutoPlaces::AutoPlaces(bool byEye) : _byEye(byEye) {
  for (const CellList& road : BattleManager::Map().RoadPath()) _ways.push_back({road});
  const std::vector<RaidHoleData>& holes = BattleModule::Instance().Data()->MapData.raids;
  for (int i = 0; i < static_cast<int>(holes.size()); ++i)
    if (!byEye || BattleManager::BattleMode()->waves.raids.Find(i)) AddGrass(holes[static_cast<std::size_t>(i)]);
  EachTower([this](const ActorTower& tower) {
    for (int cell = 0; cell < GRID_MAX; ++cell)
      if (IsSeen(cell, tower.WorldPos(), ReachOf(tower)))
        _guard[static_cast<std::size_t>(cell)] += tower.GetAttr(EAttr::Atk);
  });
  constexpr float ALONE = .3f;
  for (Way& way : _ways) {
    for (int cell : way.cells) way.guard += _guard[static_cast<std::size_t>(cell)];
    if (byEye) way.guard = way.guard > 1 ? 1 : ALONE;
  }
}

void AutoPlaces::AddGrass(const RaidHoleData& hole) {
  const glm::vec2 from = glm::vec2(hole.PosX, hole.PosY) / 1000.f, to = BattleManager::Map().GetNearHomePos(from);
  CellList& way = _ways.emplace_back().cells;
  constexpr int STEPS = 2 * GRID_COL;
  for (int step = 0; step <= STEPS; ++step) {
    const int cell = GetGridIndexByPos(from + (to - from) * (static_cast<float>(step) / STEPS));
    if (cell >= 0 && !way.Contains(cell)) way.Add(cell);
  }
}

int AutoPlaces::Find(const ActorTower& tower) const {
  int best = -1;
  float most = 0;
  for (int cell = 0; cell < GRID_MAX; ++cell) {
    const bool isFree = WishOf(tower) == Wish::Lie ? tower.CheckShapeValid(tower.Cfg().Shape, cell)
                                                   : BattleManager::Map().CheckTowerCanSet(cell, tower.Cfg().Shape);
    if (!isFree) continue;
    const float worth = Worth(tower, cell) * (_byEye ? Random::Looks().Float(.85f, 1.15f) : 1);
    if (best < 0 || worth > most) best = cell, most = worth;
  }
  return best;
}

float AutoPlaces::Worth(const ActorTower& tower, int cell) const {
  const glm::vec2 from = GetGridPos(cell);
  const float reach = ReachOf(tower);
  // Above all it should see those ways that few others see.
  const auto sum = [&](auto worth) {
    float all = 0;
    for (const Way& way : _ways) all += static_cast<float>(worth(way.cells)) / way.guard;
    return all;
  };
  const auto seen = [&](const CellList& way) {
    return std::count_if(way.begin(), way.end(), [&](int other) { return IsSeen(other, from, reach); });
  };
  const Wish wish = WishOf(tower);
  switch (_byEye && (wish == Wish::Line || wish == Wish::Drag || wish == Wish::Send) ? Wish::See : wish) {
    case Wish::See: return sum(seen);
    case Wish::Line:
      return sum([&](const CellList& way) {
        int hit = 0;
        for (int target : way)
          if (IsSeen(target, from, reach)) hit += InLine(way, from, GetGridPos(target));
        return hit;
      });
    case Wish::Drag: return sum([&](const CellList& way) { return Dragged(way, from, reach); });
    case Wish::Lie:
      return sum([&](const CellList& way) { return way.Contains(cell) ? way.Count() - way.Find(cell) : 0; });
    case Wish::Send: {
      float most = 0;
      for (int near : GetAroundIndex(cell, tower.GetAttrInt(EAttr::CircleRange)))
        if (IsRoadState(BattleManager::Map().GetGridState(near))) most = std::max(most, Guard(near));
      return most;
    }
    case Wish::Help: {
      float helped = 0;
      const CellList around = GetAroundIndex(cell, tower.GetAttrInt(EAttr::CircleRange));
      EachTower([&](const ActorTower& other) {
        if (around.Contains(other.OffsetIndex())) helped += other.GetAttr(EAttr::Atk) * other.GetAttr(EAttr::AtkSpeed);
      });
      return helped;
    }
    case Wish::Nothing: return -sum(seen);
  }
  return 0;
}

void AutoPlaces::PlantFlags() const {
  EachTower([this](ActorTower& tower) {
    const auto* summoner = WishOf(tower) == Wish::Send ? dynamic_cast<const ActorTowerSummoner*>(&tower) : nullptr;
    if (!summoner) return;
    int best = tower.FlagIndex();
    for (int cell : GetAroundIndex(tower.OffsetIndex(), tower.GetAttrInt(EAttr::CircleRange)))
      if (summoner->CheckFlagValid(cell) && (!summoner->CheckFlagValid(best) || Guard(cell) > Guard(best))) best = cell;
    tower.SetFlag(best);
  });
}

glm::vec2 AutoPlaces::Post() const {
  constexpr float SIGHT = 2;
  int best = 0, most = -1;
  for (const Way& way : _ways)
    for (int post : way.cells) {
      int seen = 0;
      for (const Way& other : _ways)
        seen += static_cast<int>(std::count_if(other.cells.begin(), other.cells.end(),
                                               [&](int cell) { return IsSeen(cell, GetGridPos(post), SIGHT); }));
      if (seen > most) best = post, most = seen;
    }
  return GetGridPos(best);
}
