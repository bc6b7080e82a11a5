#pragma once
#include <map>
#include <set>

#include "engine/Image.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "ui/battle/ActorBars.h"

class ActorEnemyBase;
class ActorSpeechBubble;
class BattleFloatView;
class Clips;
class DragonView;
struct LevelCfg;
struct MonsterCfg;
enum class EDamageType;

// Where what was earned is counted.
struct DropTargets {
  Object *sparks = nullptr, *pennies = nullptr, *tickets = nullptr;
  const DragonView* others = nullptr;
};

// What floats over the fight: bars of health, numbers, what enemies say, the warning of a boss, and what was earned on
// its way to where it is counted. All of it is kept and used again, and nothing of it changes the battle.
class HUDView final : public Component {
 public:
  static constexpr int MOST_FLOATS = 51;

  void Show(const Life& shown, const DropTargets& targets);  // until `shown` ends
  // With a band across the board, one after the other: a boss or somebody new, and what he does; a new place, and what
  // it asks of the player.
  void Announce(int monster);
  void Announce(const LevelCfg& firstLevel);
  void OnLateFrame() override;

  FIELDS_OF(Component, bars, floats, bubbles, comes, comesBand, comesModel, comesKind, comesName, comesTrick)

 private:
  Affine BoardToBars() const;
  void OnCreateHpBar(int insID);
  void OnFloat(std::string_view text, EDamageType type, glm::vec2 screen);
  Task<> Speech(Ref<const ActorEnemyBase> enemy);
  struct Announcement {
    std::string_view band;
    std::string picture, kind, name, text;
    int sound = 0;
    glm::vec2 size{180, 180};  // of the picture
  };
  Task<> Tell(Announcement what);
  Object* TargetOf(int prop) const;
  void OnDrop(int prop, int icons, glm::vec2 screen);

  Bound<Object> bars, floats, bubbles;
  Bound<Clips> comes;
  Bound<Image> comesBand, comesModel;
  Bound<Text> comesKind, comesName, comesTrick;
  const Life* _shown = nullptr;
  DropTargets _targets;
  std::map<std::string_view, std::vector<ActorBar*>> _listHp;  // by template
  std::vector<BattleFloatView*> _listFloat;
  std::vector<ActorSpeechBubble*> _bubblePool;
  std::set<std::string> _said;  // in this wave
};
