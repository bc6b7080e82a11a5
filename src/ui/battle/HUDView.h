#pragma once
#include "engine/Image.h"
#include "engine/Task.h"
#include "ui/battle/ActorBars.h"

class ActorEnemyBase;
class ActorSpeechBubble;
class BattleFloatView;
class Clips;
enum class EDamageType;

// What floats over the fight: bars of health, numbers, what enemies say, the warning of a boss, and what was earned on
// its way to where it is counted. All of it is kept and used again, and nothing of it changes the battle.
class HUDView final : public Component {
 public:
  static constexpr int MOST_FLOATS = 51, MOST_DROPS = 40;

  // Until `shown` ends. Sparks fly to the one object, Pennies to the other.
  void Show(const Life& shown, Object* sparks, Object* pennies);

  FIELDS_OF(Component, bars, floats, bubbles, drops, bossComes, bossModel)

 private:
  void OnCreateHpBar(int insID);
  void OnFloat(std::string_view text, EDamageType type, glm::vec2 screen);
  Task<> Speech(Ref<const ActorEnemyBase> enemy);
  void ShowBossWarn(int monster);
  void OnDrop(int prop, int icons, glm::vec2 screen);

  Bound<Object> bars, floats, bubbles, drops;
  Bound<Clips> bossComes;
  Bound<Image> bossModel;
  const Life* _shown = nullptr;
  Object *_sparks = nullptr, *_pennies = nullptr;
  std::vector<ActorBar*> _listHpEnemy, _listHpMyself, _listHpBoss, _listHpHome;
  std::vector<BattleFloatView*> _listFloat;
  std::vector<ActorSpeechBubble*> _bubblePool;
  std::vector<Image*> _listDrop;
  Life _bossWarn;
};
