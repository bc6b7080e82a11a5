#pragma once
// The room battle/: everything in a fight, and its rules without a window.

#include <glm/vec2.hpp>
#include <span>
#include <string>

template <class T>
class ActorList;
class ActorBase;
class ActorWall;
class BattleBuffs;
class BattleBuildings;
class BattleMap;
class BattleModeBase;
class PlayerSide;
struct BattleActors;
struct CreateMonsterInfo;
struct DamageData;
struct GuideCfg;
enum class EBattleState;
enum class EBattleType;
enum class EActorType;
enum class EBuildingType;

// The one way into a battle. At most one runs; without one every question answers nothing and every request does
// nothing, so nobody else needs to ask whether there is a battle.
class BattleManager {
 public:
  static constexpr float SPEED[] = {1, 1.5f};

  // ---- its life
  static void Init();  // once, when the game starts
  // Refused, without any change, while a battle runs. A saved run of that level goes on.
  static void Start(EBattleType type, int level);
  static void Recover();  // the saved run goes on, whichever it is
  static void Out();      // back to the menu
  static BattleModeBase* BattleMode();
  static EBattleState State();
  static bool AgainstDragon();  // and not in a level
  static bool InFight();        // actors act in this frame
  static bool TimePresses();    // in a fight and in the countdown to it: whoever covers the board has to stop it

  // ---- what the player does. To let the game stand still: GameTime::Pause with the window's life.
  static void SetSpeed(int index);
  static int SpeedIndex();
  static void Continue();  // the building phase is over
  static void Revive();
  static void Settle(bool isWin);

  // ---- who and what is there. Without a battle all of these are empty, and do nothing.
  static BattleActors& Actors();
  static BattleBuildings& Buildings();
  static BattleBuffs& Buffs();
  static ActorBase* Home();
  static ActorBase* GetActor(int insID);
  static bool HasBoss();
  static const BattleMap& Map();
  static void UpdateMap(int ignore = 0);  // a building has moved; one in the player's hand does not count
  static const PlayerSide& Player();

  // ---- whom a hit for these kinds finds, by EnemyList's rules. Of buildings only the home can be attacked, unless
  // somebody asks for others.
  static ActorBase* GetNearestTarget(glm::vec2 pos, float distance, int targetTypes, std::span<const EActorType> kinds);
  static ActorList<ActorBase> GetAreaTarget(glm::vec2 pos, float radius, int targetTypes,
                                            std::span<const EActorType> kinds,
                                            std::span<const EBuildingType> types = {});

  // ---- who comes. The answers are instance ids, 0 for none.
  static int CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info);
  static int CreateSummon(int monster, int parent, glm::vec2 pos, double hp = -1);
  static ActorWall* CreateWall(glm::vec2 pos);
  static void AddBullet(int bullet, glm::vec2 start, glm::vec2 dir, const DamageData& hit);
  static void CreateArea(std::string_view res, glm::vec2 pos, const DamageData& hit);

  // ---- the run
  static std::string GetShowWave();
  static const GuideCfg* GuideStep();  // what the tutorial asks for on the screen, if it does
  static void AddBuff(int buff, int target, DamageData& hit);
  // At most `max` icons fly from there to where the battle window counts them. isOnce: a wave that begins anew after a
  // kill does not bring it again.
  static void DropReward(int prop, int num, glm::vec2 screenPos, int max, bool isOnce = false);
  static int TakeLastLevel();  // the Hero or Epic level that was played since somebody asked, or 0
};
