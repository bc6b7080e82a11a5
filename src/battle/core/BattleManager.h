#pragma once
// The room battle/: everything in a fight, and its rules without a window.

#include <glm/vec2.hpp>
#include <string>

class ActorBase;
class ActorHome;
class BattleActors;
class BattleBuffs;
class BattleBuildings;
class BattleMap;
class BattleModeBase;
class PlayerSide;
struct CreateMonsterInfo;
struct DamageData;
struct GuideCfg;
enum class EBattleState;
enum class EBattleType;

// The one way into a battle. At most one runs; without one every question answers nothing and every request does
// nothing, so nobody else needs to ask whether there is a battle.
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
  static bool AgainstDragon();  // and not in a level
  static bool InFight();        // actors act in this frame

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
  static ActorHome* Home();
  static ActorBase* GetActor(int insID);
  static bool HasBoss();
  static const BattleMap& Map();
  static const PlayerSide& Player();
  static int CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info);  // its instance id, 0 for none

  // ---- the run
  static std::string GetShowWave();
  static const GuideCfg* GuideStep();  // what the tutorial asks for on the screen, if it does
  static void AddBuff(int buff, int target, DamageData& hit);
  // At most `max` icons fly from there to where the battle window counts them.
  static void DropReward(int prop, int num, glm::vec2 screenPos, int max);
  inline static int LastPlayedLevel = 0;  // the last Hero or Epic level, until the level window has shown it
};
