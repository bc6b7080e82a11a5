#pragma once
#include <functional>
#include <glm/vec2.hpp>
#include <span>

#include "battle/core/ActorList.h"

class ActorBuilding;
class ActorEnemyBase;
class ActorHeroBase;
class ActorHome;
class ActorTower;
class ActorTowerSummonBase;
class ActorWall;
class BattleActors;
class BattleMap;
class BattleModeBase;
class BuffBase;
class CellList;
class SkillBase;
struct CreateMonsterInfo;
struct DamageData;
struct GuideCfg;
struct Rect;
enum class EActorType;
enum class EBattleState;
enum class EBattleType;
enum class EBuffTargetType;
enum class EBuildingType;

// The one way into a battle. At most one runs; without one every question answers nothing and every request does
// nothing, so nobody else needs to ask whether there is a battle.
//
// Distances count on the board; targetTypes as in DamageData: 0 hits every kind. Among equals the one who came first.
class BattleManager {
 public:
  static constexpr float SPEED[] = {1, 1.5f};

  // ---- its life
  static void Init();  // once, when the game starts
  // Refused, without any change, while a battle runs. A saved run of that level goes on.
  static void Start(EBattleType type, int level);
  static void Out();  // back to the menu
  static BattleModeBase* BattleMode();
  static EBattleState State();
  static bool InFight();  // actors act in this frame

  // ---- what the player does. To let the game stand still: GameTime::Pause with the window's life.
  static void SetSpeed(int index);
  static int SpeedIndex();
  static void Continue();  // the building phase is over
  static void Revive();
  static void Settle(bool isWin);
  static void Choose(int mast);  // a card; at least `mast` of the three are of defence

  // ---- who is there
  static BattleActors& Actors();  // nobody without a battle
  static ActorHome* Home();
  static std::span<ActorBuilding* const> AllBuilding();
  static std::span<ActorHeroBase* const> AllHero();
  static std::span<ActorEnemyBase* const> AllEnemy();
  static ActorBuilding* GetBuilding(int insID);

  // ---- new ones. Each is there when the call returns.
  static int CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info);  // its instance id, 0 for none

  // ---- buffs and skills
  // To all whom the buff's row binds it to; with a target to that one alone.
  static void AddBuff(int buff, int target = 0, DamageData* hit = nullptr);
  static SkillBase* GetSkill(int skill, int actor);
  static SkillBase* CurrActorSkill();  // the one the player is aiming
  static std::vector<BuffBase*> GetBuffListByTarget(int id, EBuffTargetType type);

  // ---- the board
  static const BattleMap& Map();
  static void UpdateMap(int ignore = 0);  // after a change; a building in the player's hand does not count
  static ActorTower* GetTower(int cell);
  static bool CanClearAreaTower(const CellList& cells);           // none of them is locked
  static void ClearAreaTower(const CellList& cells, int ignore);  // back to the standby bar
  static bool MergeTower(int from, int to, int standbyIndex = -1);
  static std::vector<int> GetMergeTower(int insID);  // with whom it can merge

  // ---- the run
  static std::string GetShowWave();
  static const GuideCfg* GuideStep();  // what the tutorial asks for on the screen, if it does
  // At most `max` icons fly from there to where the battle window counts them.
  static void DropReward(int prop, int num, glm::vec2 screenPos, int max);
  inline static int LastPlayedLevel = 0;  // the last Hero or Epic level, until the level window has shown it
};
