#include "ui/battle/HUDView.h"

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Props.h"
#include "config/Texts.h"
#include "engine/Clips.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/Faces.h"
#include "ui/battle/ActorSpeechBubble.h"
#include "ui/battle/BattleFloatView.h"
#include "ui/battle/DragonView.h"
#include "ui/parts/ConsumeProp.h"

namespace {
glm::vec2 InWindow(glm::vec2 screen) { return UIManager::UICamera().ToWorld(screen); }

// One that is not in use, or a new one; nothing if there are `most` already.
template <class T>
T* Take(std::vector<T*>& pool, std::string_view name, Object* parent, std::size_t most = SIZE_MAX) {
  for (T* one : pool)
    if (!one->object->IsActiveSelf()) return one;
  if (pool.size() >= most) return nullptr;
  return pool.emplace_back(Instantiate(name, parent)->template Get<T>());
}
}  // namespace

void HUDView::Show(const Life& shown, const DropTargets& targets) {
  _targets = targets;
  for (Object* group : {bars.target, floats.target, bubbles.target})
    for (Object* one : group->Children()) one->SetActive(false);
  for (CrowdBars* crowd : {enemyBars.target, unitBars.target}) crowd->Clear();
  bossComes->object->SetActive(false);
  bossComes->ended.Add(shown, [this](std::string_view) { bossComes->object->SetActive(false); });
  GlobalEvent::AddEvent<EGameEvent::BattleHpBar>(shown, [this](int insID) { OnCreateHpBar(insID); });
  GlobalEvent::AddEvent<EGameEvent::BattleFloat>(
      shown, [this](std::string_view text, EDamageType type, glm::vec2 screen) { OnFloat(text, type, screen); });
  BattleEvent::AddEvent<EBattleEvent::CreateMonster>(shown, [this, &shown](ActorEnemyBase& enemy, bool speaks) {
    if (speaks) Start(shown, Speech(&enemy));
  });
  GlobalEvent::AddEvent<EGameEvent::BattleBossWarn>(
      shown, [this, &shown](int monster) { Start(shown, ShowBossWarn(monster)); });
  GlobalEvent::AddEvent<EGameEvent::BattleDrop>(
      shown, [this](int prop, int num, int mostIcons, glm::vec2 screen) { OnDrop(prop, num, mostIcons, screen); });

  // They were there before this window: a fight that goes on has begun, and some homes begin with a shield.
  for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All()) {
    if (enemy->EnemyQuality() == EEnemyQuality::Boss) Start(shown, ShowBossWarn(enemy->CfgID()));
    if (enemy->CreateInfo().IfSpeech) Start(shown, Speech(enemy));
  }
  if (const ActorBase* home = BattleManager::Home(); home && home->Shield() > 0) OnCreateHpBar(home->InsID());
}

// ---- bars

// They all hang on one object that fills the window, so this is found once for hundreds of them.
Affine HUDView::BoardToBars() const {
  const Affine onScreen = BattleRoot::Instance().sceneCamera->Projection();
  return bars->World().Inverse() * UIManager::UICamera().Projection().Inverse() * onScreen;
}

void HUDView::OnLateFrame() {
  const Affine fromBoard = BoardToBars();
  for (CrowdBars* crowd : {enemyBars.target, unitBars.target}) crowd->Follow(fromBoard);
  for (const auto& [name, pool] : _listHp)
    for (ActorBar* bar : pool)
      if (bar->object->IsActiveSelf()) bar->Follow(fromBoard);
  OrderBubbles();
}

void HUDView::OnCreateHpBar(int insID) {
  const ActorBase* actor = BattleManager::GetActor(insID);
  if (!actor) return;
  if (actor->ActorType() == EActorType::TowerSummon) return unitBars->Add(*actor);
  const auto* enemy = dynamic_cast<const ActorEnemyBase*>(actor);
  if (!enemy && actor != BattleManager::Home()) return;
  const std::string_view name = !enemy                                        ? "HpHomeBarView"
                                : enemy->Cfg().Quality == EEnemyQuality::Boss ? "BossBarView"
                                : !enemy->Cfg().ChangeOrder.empty()           ? "ChangeBarView"
                                : enemy->CreateInfo().BoxType >= 0            ? "BoxBarView"
                                                                              : "";
  if (name.empty()) return enemyBars->Add(*actor);
  ActorBar* bar = Take(_listHp[name], name, bars);
  bar->Show(*actor);
  bar->Follow(BoardToBars());
}

void HUDView::OnFloat(std::string_view text, EDamageType type, glm::vec2 screen) {
  if (BattleFloatView* view = Take(_listFloat, "BattleFloatView", floats, MOST_FLOATS))
    view->Show(text, type, InWindow(screen));
}

// ---- who comes

Task<> HUDView::Speech(Ref<const ActorEnemyBase> enemy) {
  Log::Info("{0} will speech.", enemy->object->Name());
  const MonsterCfg& row = enemy->Cfg();
  const bool isBoss = row.Quality == EEnemyQuality::Boss;
  const glm::vec2 interval = isBoss ? ConstValue::BossSpeechInterval : ConstValue::MonsterSpeechInterval;
  while (!row.Speech.empty()) {
    co_await Seconds(Random::Looks().Float(interval.x, interval.y));
    co_await Until([&enemy] { return !enemy || !enemy->IsAway(); });  // nobody speaks under water
    if (!enemy || !enemy->IsAlive()) co_return;
    const int line = Random::Looks().Int(0, static_cast<int>(row.Speech.size()));
    ActorSpeechBubble* bubble = Take(_bubblePool, "ActorSpeechBubble", bubbles);
    bubble->Show(*enemy.Get(), Util::GetLocalize(row.Speech[static_cast<std::size_t>(line)]),
                 isBoss ? ConstValue::BossSpeechDuration : ConstValue::MonsterSpeechDuration);
    co_await Until([bubble] { return bubble->IsEnd(); });
  }
}

// One step a frame is enough: they hardly ever pass each other.
void HUDView::OrderBubbles() {
  const auto& all = bubbles->Children();
  for (std::size_t i = 1; i < all.size(); ++i)
    if (all[i]->Get<ActorSpeechBubble>()->IsBehind(*all[i - 1]->Get<ActorSpeechBubble>()))
      all[i]->SetSiblingIndex(static_cast<int>(i) - 1);
}

// With a band where nobody walks, for one boss after the other.
Task<> HUDView::ShowBossWarn(int monster) {
  const MonsterCfg* row = MonsterConfig::Get(monster);
  const MonsterInfoCfg* info = row ? MonsterInfoConfig::Get(row->MonsterInfoId) : nullptr;
  if (!info) co_return;
  co_await NextFrame();  // he is there by then
  co_await Until(
      [this] { return !bossComes->object->IsActiveSelf() && !UIManager::HasUpLayerUI(EWindowLayer::Popup); });
  bossModel->SetSprite(FullName(info->Icon));
  bossName->SetText(Util::GetLocalize(info->Name));
  bossTrick->SetText(Util::GetLocalize(info->Desc));
  bossComes->object->position = {0, FreeHeight()};
  bossComes->object->SetActive(true);
  bossComes->Play("animation", false, false);
  AudioManager::PlayAudio(BattleModule::Instance().Music().Boss);
}

// Under the bars at the top, or above the skills while a boss walks up there.
float HUDView::FreeHeight() const {
  constexpr float TOP = 252, BOTTOM = 396;  // from the edges
  constexpr float WALK = 200;               // how far he gets while it is there
  const float half = object->Size().y / 2, high = half - TOP;
  for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
    if (enemy->EnemyQuality() == EEnemyQuality::Boss &&
        BattleRoot::ToInterface(enemy->HeadPos()).y - object->WorldPosition().y > high - WALK)
      return BOTTOM - half;
  return high;
}

// ---- what was earned

// Props for the player's bag are brought home.
Object* HUDView::TargetOf(int prop) const {
  switch (prop) {
    case RunProp::SPARKS:
    case RunProp::CHOICE:
    case RunProp::DEFENCE_CHOICE: return _targets.sparks;
    case RunProp::PENNIES: return _targets.pennies;
    case RunProp::TICKETS: return _targets.tickets;
    default: return _targets.others ? _targets.others->CounterOf(prop) : nullptr;
  }
}

// A further choice is more than a coin, and few things come out of a dragon.
static float SizeOf(int prop) {
  switch (prop) {
    case RunProp::CHOICE: return 1.2f;
    case RunProp::DEFENCE_CHOICE: return 1.6f;
    case RunProp::SPARKS: return 1;
    default: return BattleManager::AgainstDragon() ? 1.5f : 1;
  }
}

void HUDView::OnDrop(int prop, int num, int mostIcons, glm::vec2 screen) {
  const PropCfg* row = PropConfig::Get(prop);
  Object* to = TargetOf(prop);
  const ActorBase* home = BattleManager::Home();
  if (!to && !home) return;
  const glm::vec2 end = to ? to->WorldPosition() : BattleRoot::ToInterface(home->WorldPos());
  ConsumeProp* counter = to ? to->Get<ConsumeProp>() : nullptr;
  const int icons = std::min(num, mostIcons);
  for (int i = 0; row && i < icons; ++i) {
    Random& random = Random::Looks();
    const float after = random.Float(.1f, .5f), time = random.Float(.5f, 1.5f);
    Object* icon = EffectManager::PlayFlyEffect(
        "DropFlyView", EWindowLayer::Base, InWindow(screen) + random.InCircle(15), end,
        {.duration = time, .delay = after, .isRand = true, .ease = EEase::InCubic, .unscaleTime = true, .counter = to});
    if (counter) counter->Await(num * (i + 1) / icons - num * i / icons, after + time);
    icon->Get<Image>()->SetSprite(prop == RunProp::SPARKS ? "battle/star" : PictureOf(*row));
    icon->scale = glm::vec2(SizeOf(prop));
    Tween::Scale(icon, 1.2f * SizeOf(prop))
        .For(time / 2)
        .After(after)
        .Ease(EEase::OutCubic)
        .Loop(2, ELoop::Yoyo)
        .Unscaled();
  }
}
EXPORT_CLASS(HUDView)
