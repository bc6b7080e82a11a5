#pragma once
#include <map>

#include "engine/Image.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "ui/battle/ActorBars.h"

class ActorEnemyBase;
class ActorSpeechBubble;
class BattleFloatView;
class Clips;
class DragonView;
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
  void OnLateFrame() override;

  FIELDS_OF(Component, enemyBars, unitBars, bars, floats, bubbles, bossComes, bossModel, bossName, bossTrick)

 private:
  Affine BoardToBars() const;
  void OnCreateHpBar(int insID);
  void OnFloat(std::string_view text, EDamageType type, glm::vec2 screen);
  Task<> Speech(Ref<const ActorEnemyBase> enemy);
  void OrderBubbles();
  Task<> ShowBossWarn(int monster);
  float FreeHeight() const;
  Object* TargetOf(int prop) const;
  void OnDrop(int prop, int num, int mostIcons, glm::vec2 screen);

  Bound<CrowdBars> enemyBars, unitBars;
  Bound<Object> bars, floats, bubbles;
  Bound<Clips> bossComes;
  Bound<Image> bossModel;
  Bound<Text> bossName, bossTrick;
  DropTargets _targets;
  std::map<std::string_view, std::vector<ActorBar*>> _listHp;  // by template
  std::vector<BattleFloatView*> _listFloat;
  std::vector<ActorSpeechBubble*> _bubblePool;
};
