#include "ui/battle/LostLessonView.h"

#include <glm/geometric.hpp>

#include "battle/buildings/ActorHole.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "ui/Faces.h"

namespace {
// Of the kind that pressed hardest on the gate, the one who stands nearest. Nobody if the home fell to something else.
const ActorEnemyBase* WhoGotThrough() {
  constexpr float AT_THE_GATE = 2.4f;
  const ActorBase* home = BattleManager::Home();
  std::map<int, int> pressure;  // by kind
  const ActorEnemyBase* worst = nullptr;
  for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All()) {
    if (!home || glm::distance(enemy->WorldPos(), home->WorldPos()) > AT_THE_GATE) continue;
    pressure[enemy->CfgID()] += enemy->Cfg().Atk;
    if (!worst || pressure[enemy->CfgID()] > pressure[worst->CfgID()]) worst = enemy;
  }
  return worst;
}

// Where he came from, if there was more than one way.
std::string_view WayOf(const ActorEnemyBase& enemy) {
  const auto& holes = BattleManager::Buildings().Holes();
  ActorHole* const* hole = holes.Find(enemy.CreateInfo().Line);
  if (enemy.IsRaid()) return "lost_who_grass";
  if (holes.size() < 2 || !hole) return "lost_who";
  return (*hole)->WorldPos().x < BattleManager::Home()->WorldPos().x ? "lost_who_left" : "lost_who_right";
}
}  // namespace

void LostLessonView::Show(const BattleData& run) {
  const LevelCfg* level = LevelConfig::Get(run.Level);
  textWave->SetText(Util::GetLocalize("lost_wave", run.Wave, level ? level->WaveID.size() : 0));
  const ActorEnemyBase* enemy = WhoGotThrough();
  const MonsterInfoCfg* kind = enemy ? MonsterInfoConfig::Get(enemy->Cfg().MonsterInfoId) : nullptr;
  if (kind) {
    ShowFace(*imgQuality, *imgIcon, *kind);
    textWho->SetText(Util::GetLocalize(WayOf(*enemy), Util::GetLocalize(kind->Name)));
    helpers->Show(enemy->Cfg());
    whoHelps->SetActive(helpers->object->IsActiveSelf());
  } else {
    ShowFace(*imgQuality, *imgIcon, 1, "icon/light-bulb");
    textWho->SetText(Util::GetLocalize("lost_tip"));
    whoHelps->SetActive(false);
  }
}
EXPORT_CLASS(LostLessonView)
