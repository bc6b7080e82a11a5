#include "ui/parts/FlyHome.h"

#include "config/Props.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "framework/DelayTimer.h"
#include "framework/EffectManager.h"
#include "framework/UIManager.h"
#include "ui/parts/ConsumeProp.h"
#include "ui/parts/MainTab.h"

namespace {
bool IsCovered(glm::vec2 place) {
  const Object* top = Pointer::Under(UIManager::UICamera().ToScreen(place));
  while (top && top != UIManager::Layer(EWindowLayer::Popup)) top = top->Parent();
  return top;
}
}  // namespace

void FlyHome(const Image& picture, Object* home, const std::string& gain) {
  if (!home || !home->IsActive() || !picture.object->IsActive()) return;
  constexpr float FLIGHT = .55f, END = .4f;
  Object* flying = EffectManager::PlayFlyEffect(
      "DropFlyView", EWindowLayer::Float, picture.object->WorldPosition(), home->WorldPosition(),
      {.duration = FLIGHT, .isRand = true, .ease = EEase::InCubic, .unscaleTime = true, .counter = home});
  flying->Get<Image>()->SetSprite(picture.sprite);
  const glm::vec2 size = picture.object->Size() / flying->Size();
  Tween::Scale(flying, size * END).From(size).For(FLIGHT).Ease(EEase::InCubic).Unscaled();
  if (gain.empty() || !home->Get<ConsumeProp>()) return;  // tabs count nothing
  const glm::vec2 from = home->Middle() - glm::vec2{0, 110};
  DelayTimer::Add(home->life, FLIGHT, true, [from, gain, home] {
    // Another window may have come meanwhile.
    if (!IsCovered(home->Middle())) EffectManager::PlayFloatNumber(gain, {}, EWindowLayer::Float, from);
  });
}

Object* HomeOfTab(int tab) {
  const Object* tabs = UIManager::GetOpenedWindow("UIMainWindow") ? Scene::Find("UIMainWindow/root/tabs") : nullptr;
  return tabs ? tabs->Find(fmt::format("tab_{}", tab)) : nullptr;
}

Object* HomeOfProp(int prop) {
  const PropCfg* row = PropConfig::Get(prop);
  if (!row || !UIManager::GetOpenedWindow("UIMainWindow")) return nullptr;
  const auto counter = [](std::string_view name) {
    return Scene::Find(fmt::format("UIMainWindow/root/resource_bar/props/{}", name));
  };
  switch (row->RewardType) {
    case ERewardType::Coin: return counter("coin");
    case ERewardType::Diamond: return counter("diamond");
    case ERewardType::Stamina: return counter("stamina");
    case ERewardType::NoAdCard: return counter("no_ad_card");
    case ERewardType::Tower:
    case ERewardType::Hero:
    case ERewardType::HeroChip: return HomeOfTab(static_cast<int>(EMainTab::Collect));
    case ERewardType::Talent: return HomeOfTab(static_cast<int>(EMainTab::Talent));
    case ERewardType::SkillPoint: return HomeOfTab(static_cast<int>(EMainTab::BaseCultivate));
    default: return nullptr;
  }
}
