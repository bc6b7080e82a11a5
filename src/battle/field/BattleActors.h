#pragma once
#include "battle/core/ActorBase.h"
#include "battle/core/ActorList.h"
#include "battle/core/BattleManager.h"

class ActorBuilding;
class ActorEnemyBase;
class ActorHeroBase;
class ActorTower;
class ActorTowerSummonBase;
class ActorWall;
enum class EBuildingType;
struct Rect;

// The live actors of one kind in the order in which they came, and the ids they go by.
template <class T>
class ActorRegistry {
 public:
  explicit ActorRegistry(EActorType kind) : _kind(static_cast<int>(kind)) {}

  // One that nobody has: the numbers of a kind are used again when they run out.
  int NewID() {
    do _last = _last % (INS_LEVEL - 1) + 1;
    while (Slot(_last));
    return _kind * INS_LEVEL + _last;
  }
  void Add(T& actor) {
    _list.push_back(&actor);
    Slot(actor.InsID() % INS_LEVEL) = &actor;
  }
  T* Find(int insID) const {
    const auto number = static_cast<std::size_t>(insID % INS_LEVEL);
    return insID / INS_LEVEL == _kind && number < _byNumber.size() ? _byNumber[number] : nullptr;
  }
  // Hides it, unless it did that itself.
  void Remove(T& actor) {
    const auto found = std::find(_list.begin(), _list.end(), &actor);
    if (found == _list.end()) return;
    _list.erase(found);
    (actor.IsShown() ? Slot(actor.InsID() % INS_LEVEL) : *std::find(_byNumber.begin(), _byNumber.end(), &actor)) =
        nullptr;
    if (actor.IsShown()) actor.Hide();
  }
  void Clear() {
    while (!_list.empty()) Remove(*_list.back());
  }
  std::span<T* const> All() const { return _list; }
  bool Empty() const { return _list.empty(); }

 private:
  static constexpr int INS_LEVEL = 10000;
  T*& Slot(int number) {
    const auto at = static_cast<std::size_t>(number);
    if (at >= _byNumber.size()) _byNumber.resize(at + 1);
    return _byNumber[at];
  }

  const int _kind;
  int _last = 0;
  std::vector<T*> _list, _byNumber;
};

// Who is in the battle: creates everybody but enemies and buildings, finds them by id and by place, and takes them out.
//
// Distances count on the board; targetTypes as in DamageData: 0 hits every kind. Among equals the one who came first.
class BattleActors {
 public:
  Life life;  // as long as the battle: for what waits in nobody's name

  ActorRegistry<ActorHeroBase> heroes{EActorType::Hero};
  ActorRegistry<ActorEnemyBase> enemies{EActorType::Enemy};
  ActorRegistry<ActorBuilding> buildings{EActorType::Building};  // the home among them
  ActorRegistry<ActorTowerSummonBase> summons{EActorType::TowerSummon};
  ActorRegistry<ActorWall> walls{EActorType::Wall};
  ActorBase* GetActor(int insID) const;
  void Remove(int insID);
  Ref<ActorEnemyBase> boss;  // the last who came

  bool HasBoss() const;

  void CreateHero();  // the player's line-up, in rows of three
  int CreateSummon(int monster, int parent, glm::vec2 pos, double hp = -1);
  ActorWall* CreateWall(glm::vec2 pos);
  void AddBullet(int bullet, glm::vec2 start, glm::vec2 dir, const DamageData& hit);
  void CreateArea(std::string_view res, glm::vec2 pos, const DamageData& hit);
  void Clear();
  void ClearShots();  // bullets, areas and boxes

  ActorEnemyBase* GetNearestEnemy(glm::vec2 pos, float distance, int targetTypes) const;
  ActorBase* GetNearestEnemy(glm::vec2 pos, float distance, int targetTypes, std::span<const EActorType> kinds) const;
  ActorEnemyBase* GetAreaNearestEnemy(glm::vec2 pos, float minRadius, float maxRadius, int targetTypes) const;
  ActorEnemyBase* GetNearBoss(int targetTypes) const;
  ActorEnemyBase* GetEnemyDensest(glm::vec2 pos, float distance, int targetTypes) const;
  ActorTower* GetNearestTower(glm::vec2 pos, float distance) const;
  ActorTowerSummonBase* GetNearestSummon(glm::vec2 pos, float distance, int targetTypes) const;
  ActorWall* GetNearestWell(glm::vec2 pos, float distance) const;
  ActorList<ActorEnemyBase> GetAreaEnemy(glm::vec2 pos, float radius, int targetTypes, bool useBodyPos = false) const;
  ActorList<ActorEnemyBase> GetBoundsEnemy(const Rect& bounds, int targetTypes) const;
  ActorList<ActorEnemyBase> GetEnemyInDistance(glm::vec2 pos, float distance, int targetTypes) const;
  ActorList<ActorEnemyBase> GetAllEnemy(int targetTypes) const;
  ActorList<ActorBase> GetAreaTarget(glm::vec2 pos, float radius, int targetTypes, std::span<const EActorType> kinds,
                                     std::span<const EBuildingType> types = {}) const;
};
