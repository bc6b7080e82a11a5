#include "ui/menus/ResourceBar.h"

#include "config/Progress.h"
#include "engine/Template.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/PlayerModule.h"
#include "player/StaminaModule.h"
#include "ui/menus/MainTab.h"

class UILevelSettingPop;
class UIProfilePop;

namespace {
constexpr int SHOWN[] = {BagModule::COIN, BagModule::DIAMOND, BagModule::STAMINA, BagModule::NO_AD_CARD};
}

void ResourceBar::OnEnabled() {
  GlobalEvent::AddEvent<EGameEvent::PropChange>(active, [this](std::span<const int> props) {
    for (int id : props) SetProp(id);
  });
  GlobalEvent::AddEvent<EGameEvent::BuyMonthCard>(active, [this] { SetProp(BagModule::STAMINA); });
  GlobalEvent::AddEvent<EGameEvent::HeadChanged>(active, [this] { RefreshHead(); });
  GlobalEvent::AddEvent<EGameEvent::FrameChanged>(active, [this] { RefreshHead(); });
  for (int id : SHOWN) SetProp(id);
  RefreshHead();
}

void ResourceBar::OnFrame() {
  const double left = StaminaModule::Instance().GetNaturalRecoverRemainingTime();
  staminaCountdownText->object->SetActive(left > 0);
  if (left <= 0) return;
  const auto seconds = static_cast<float>(left);
  staminaCountdownText->SetText(left < 3600 ? TimeHelper::SecondsToMS(seconds) : TimeHelper::SecondsToHMS(seconds));
}

void ResourceBar::ShowFor(EMainTab tab) {
  settingBtn->SetActive(tab == EMainTab::Level);
  frame->object->SetActive(tab == EMainTab::Level);
  consumePropsRoot->SetActive(tab != EMainTab::BaseCultivate);
}

void ResourceBar::SetProp(int id) {
  ConsumeProp* const counters[] = {coin, diamond, stamina, noAdCard};
  const auto index = static_cast<std::size_t>(std::find(std::begin(SHOWN), std::end(SHOWN), id) - std::begin(SHOWN));
  if (index == std::size(SHOWN)) return;
  const double number = BagModule::Instance().GetPropNum(id);
  counters[index]->SetData(id, number);
  counters[index]->object->SetActive(id != BagModule::NO_AD_CARD || number > 0);
}

void ResourceBar::RefreshHead() {
  const PlayerModule& player = PlayerModule::Instance();
  if (const HeadCfg* row = HeadConfig::Get(player.HeadId())) avatar->SetSprite(row->Atlas + "/" + row->Sprite);
  if (const HeadFrameCfg* row = HeadFrameConfig::Get(player.FrameId()))
    frame->SetSprite(row->Atlas + "/" + row->Sprite);
}

// Who the player is; until there is more to tell, a word.
void ResourceBar::OnClickAvatar() {
  if (!HasTemplate("UIProfilePop")) return Util::FloatTips("profile_soon");
  UIManager::OpenPop<UIProfilePop>();
}
void ResourceBar::OnClickSetting() { UIManager::OpenPop<UILevelSettingPop>(); }
EXPORT_CLASS(ResourceBar)
