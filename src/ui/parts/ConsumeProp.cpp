#include "ui/parts/ConsumeProp.h"

#include "config/Props.h"
#include "framework/DelayTimer.h"
#include "framework/GameEvents.h"
#include "framework/UIExtension.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/StaminaModule.h"
#include "ui/Faces.h"
#include "ui/parts/MainTab.h"

class UIStaminaChargePop;

void ConsumeProp::SetData(int propId, double number) {
  _propId = propId;
  const PropCfg* prop = PropConfig::Get(propId);
  if (!prop) return;
  Icon->SetSprite(PictureOf(*prop));
  _number = number;
  CountFrom(Seen());
}

void ConsumeProp::Await(double gain, float seconds) {
  _coming += gain;
  CountFrom(Seen());
  DelayTimer::Add(life, seconds, true, [this, gain] {
    const double before = Seen();
    _coming -= gain;
    CountFrom(before);
  });
}
void ConsumeProp::CountFrom(double before) {
  constexpr float SECONDS = .4f;
  const std::string format =
      _propId == BagModule::STAMINA ? fmt::format("{{0}}/{}", StaminaModule::MaxStamina()) : "{0}";
  Tween::Stop(Num->object);
  Num->SetText(Util::Format(format, Extend::ToShort(before, true)));
  if (before != Seen()) UIExtension::DOTextNumberFormat(Num, before, Seen(), SECONDS, format).Unscaled();
}

void ConsumeProp::OnClickAdd() {
  const auto go = [](EMainTab tab, EShopType shop = EShopType::None) {
    GlobalEvent::DispatchEvent<EGameEvent::MainTab>(tab, static_cast<int>(shop));
    UIManager::CloseAllByLayer(EWindowLayer::Popup);
  };
  const PropCfg* prop = PropConfig::Get(_propId);
  switch (prop ? prop->RewardType : ERewardType::None) {
    case ERewardType::Coin: return go(EMainTab::Shop, EShopType::Resource);
    case ERewardType::Diamond:
    case ERewardType::VipExp: return go(EMainTab::Shop, EShopType::Diamond);
    case ERewardType::Talent: return go(EMainTab::Talent);
    case ERewardType::HeroChip:
    case ERewardType::Hero:
    case ERewardType::Tower: return go(EMainTab::Shop, EShopType::Box);
    case ERewardType::NoAdCard: return go(EMainTab::Shop, EShopType::Ticket);
    case ERewardType::Stamina: return UIManager::OpenPop<UIStaminaChargePop>();
    default: return;
  }
}
EXPORT_CLASS(ConsumeProp)
