#include "ui/battle/DragonView.h"

#include "battle/flow/BattleModeDragon.h"
#include "battle/run/BattleModule.h"
#include "config/Props.h"
#include "engine/Layout.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "ui/Faces.h"

void CollectView::Show(int prop, int count) {
  _prop = prop;
  if (const PropCfg* row = PropConfig::Get(prop)) imgIcon->SetSprite(PictureOf(*row));
  textNum->SetText(Extend::ToShort(count));
}
EXPORT_CLASS(CollectView)

void DragonView::Show(const Life& shown) {
  const bool isDragon = dynamic_cast<BattleModeDragon*>(BattleManager::BattleMode());
  object->SetActive(isDragon);
  if (!isDragon) return;
  GlobalEvent::AddEvent<EGameEvent::BattleWave>(shown, [this] { ShowProgress(); });
  GlobalEvent::AddEvent<EGameEvent::BattleEnemyCreate>(shown, [this] { ShowProgress(); });
  GlobalEvent::AddEvent<EGameEvent::BattleCollect>(shown, [this] { ShowCollected(); });
  line->SetValue(0);
  ShowProgress();
  ShowCollected();
}

// His head hops at each new ball.
void DragonView::ShowProgress() {
  const auto* mode = dynamic_cast<BattleModeDragon*>(BattleManager::BattleMode());
  if (!mode) return;
  textProgress->SetText(mode->GetShowWave());
  const float share =
      static_cast<float>(mode->CreatedEnemyCount()) / static_cast<float>(std::max(1, mode->TotalEnemyCount()));
  if (share <= line->value) return;
  line->SetValue(share);
  UIExtension::Swell(icon->object, {.12f, .18f}, .2f);
}

void DragonView::OnFrame() {
  const auto* mode = dynamic_cast<BattleModeDragon*>(BattleManager::BattleMode());
  const bool isHot = mode && mode->IsInRage();
  if (std::exchange(_isHot, isHot) == isHot) return;
  icon->SetSprite(isHot ? "battle/coil_head_hot" : "battle/coil_head");
  line->fill->Get<Image>()->SetSprite(isHot ? "common/level_orange" : "common/level_green");
}

void DragonView::ShowCollected() {
  const BattleData* run = BattleModule::Instance().Data();
  std::vector<std::pair<int, int>> all;
  if (run) all.assign(run->DicCollect.begin(), run->DicCollect.end());
  _rows = ShowRows(collectTemp, all,
                   [](CollectView& row, const std::pair<int, int>& entry) { row.Show(entry.first, entry.second); });
  Layout::Rebuild(collectTemp->object->Parent());  // something is on its way there
}

Object* DragonView::CounterOf(int prop) const {
  for (const CollectView* row : _rows)
    if (row->Prop() == prop) return row->object;
  return nullptr;
}
EXPORT_CLASS(DragonView)
