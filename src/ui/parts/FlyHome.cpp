#include "ui/parts/FlyHome.h"

#include "config/Props.h"
#include "engine/Time.h"
#include "framework/DelayTimer.h"
#include "framework/EffectManager.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/parts/ConsumeProp.h"
#include "ui/parts/MainTab.h"

template <>
const ClassInfo& ClassOf<class Landing>();

// Where something flies to. Until it has come and was counted, its home lies above whatever window covers the menu, and
// feels no finger there.
class Landing final : public Component {
 public:
  static void Expect(Object& home, float seconds) {
    Landing* landing = home.Get<Landing>();
    if (!landing) landing = home.Add<Landing>();
    landing->_end = GameTime::UnscaledNow() + seconds;
    landing->SetEnabled(true);
  }
  void OnFrame() override {
    if (GameTime::UnscaledNow() >= _end) return SetEnabled(false);
    Raise(UIManager::HasUpLayerUI(EWindowLayer::Popup));
  }
  void OnDisabled() override { Raise(false); }

 private:
  void Raise(bool on) {
    object->sorting = on ? SortingOf("Default") : -1;
    object->order = on ? static_cast<std::int16_t>(UIManager::GetMaxOrder(EWindowLayer::Popup) + 1) : 0;
    if (std::exchange(_isRaised, on) == on) return;
    for (const auto& control : object->Components())
      if (control->Class().pointerCalls) control->SetEnabled(!on);
  }

  double _end = 0;
  bool _isRaised = false;
};
EXPORT_CLASS(Landing)

void FlyHome(const Image& picture, Object* home, int gain) {
  if (!home || !home->IsActive() || !picture.object->IsActive()) return;
  constexpr float FLIGHT = .55f, COUNTED = .75f, END = .4f;
  Object* flying = EffectManager::PlayFlyEffect(
      "DropFlyView", EWindowLayer::Float, picture.object->WorldPosition(), home->WorldPosition(),
      {.duration = FLIGHT, .isRand = true, .ease = EEase::InCubic, .unscaleTime = true, .counter = home});
  flying->Get<Image>()->SetSprite(picture.sprite);
  const glm::vec2 size = picture.object->Size() / flying->Size();
  Tween::Scale(flying, size * END).From(size).For(FLIGHT).Ease(EEase::InCubic).Unscaled();
  Landing::Expect(*home, FLIGHT + COUNTED);
  ConsumeProp* counter = home->Get<ConsumeProp>();
  if (!counter || gain <= 0) return;  // tabs count nothing
  counter->Await(gain, FLIGHT);
  DelayTimer::Add(counter->life, FLIGHT, true, [counter, gain] {
    if (!counter->object->IsActive() || UIManager::HasUpLayerUI(EWindowLayer::Popup)) return;  // it needs free ground
    const glm::vec2 from = counter->object->Middle() - glm::vec2{0, 110};
    EffectManager::PlayFloatNumber("+" + Extend::ToShort(gain, true), {}, EWindowLayer::Float, from);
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
