#include "ui/menus/FlyHome.h"

#include "config/Props.h"
#include "engine/Tween.h"
#include "framework/Geometry.h"
#include "framework/UIManager.h"
#include "ui/menus/MainTab.h"

void FlyHome(const Image& picture, Object* home) {
  if (!home || !home->IsActive() || !picture.object->IsActive()) return;
  constexpr float FLIGHT = .55f, END = .4f;
  Object* flying = Scene::Make("flying", UIManager::Layer(EWindowLayer::Float));
  flying->sorting = SortingOf("Default");
  flying->order = static_cast<std::int16_t>(UIManager::GetMaxOrder(EWindowLayer::Float));
  flying->size = picture.object->Size();
  Image* image = flying->Add<Image>();
  image->touch = false;
  image->SetSprite(picture.sprite);
  flying->SetWorldPosition(picture.object->WorldPosition());
  Tween::Scale(flying, END).For(FLIGHT).Ease(EEase::InCubic).Unscaled();
  Tween::Path(flying, Util::GenerateRandomPath(flying->WorldPosition(), home->WorldPosition()))
      .For(FLIGHT)
      .Ease(EEase::InCubic)
      .Unscaled()
      .OnEnd([flying, home = Ref<Object>(home)] {
        flying->Destroy();
        if (!home) return;
        Tween::Stop(home.Get(), true);
        Tween::Scale(home.Get(), 1).From(1.2f).For(.2f).Unscaled();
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
