/*
 * Keeps the counters, the player's picture and the stamina countdown at the top of the menu up to
 * date. OnEnabled subscribes to the events and then draws everything once; after that SetProp and
 * RefreshHead redraw only what an event names, while the countdown is read each frame. ShowFor and
 * SetProp both end in Centre, since either can change what is visible.
 */
#include "ui/menus/ResourceBar.h"

#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "player/PlayerModule.h"
#include "player/ProfileData.h"
#include "player/StaminaModule.h"
#include "ui/Faces.h"
#include "ui/parts/MainTab.h"
#include "ui/parts/UIWaitingPop.h"

class UILevelSettingPop;
class UIProfilePop;

namespace {
// In the same order as the counters in SetProp, which finds a counter by the place of its id here.
constexpr int SHOWN[] = {BagModule::COIN, BagModule::DIAMOND, BagModule::STAMINA, BagModule::NO_AD_CARD};
}

void ResourceBar::OnEnabled() {
  const auto showAll = [this] {
    for (int id : SHOWN) SetProp(id);
  };
  GlobalEvent::AddEvent<EGameEvent::PropChange>(active, [this](std::span<const int> props) {
    for (int id : props) SetProp(id);
  });
  // There may be more of it as long as a pass runs.
  GlobalEvent::AddEvent<EGameEvent::BuyMonthCard>(active, [this] { SetProp(BagModule::STAMINA); });
  GlobalEvent::AddEvent<EGameEvent::DayChange>(active, [this] { SetProp(BagModule::STAMINA); });
  GlobalEvent::AddEvent<EGameEvent::LanguageChange>(active, showAll);
  GlobalEvent::AddEvent<EGameEvent::HeadChanged>(active, [this] { RefreshHead(); });
  GlobalEvent::AddEvent<EGameEvent::FrameChanged>(active, [this] { RefreshHead(); });
  // Catches up with whatever changed while the bar was off and heard no events.
  showAll();
  RefreshHead();
}

void ResourceBar::OnFrame() {
  const double left = StaminaModule::Instance().GetNaturalRecoverRemainingTime();
  staminaCountdownText->object->SetActive(left > 0);
  if (left <= 0) return;
  const auto seconds = static_cast<float>(left);
  // From 3600 seconds on the hours are shown too.
  staminaCountdownText->SetText(left < 3600 ? TimeHelper::SecondsToMS(seconds) : TimeHelper::SecondsToHMS(seconds));
}

void ResourceBar::ShowFor(EMainTab tab) {
  settingBtn->SetActive(tab == EMainTab::Level);
  frame->object->SetActive(tab == EMainTab::Level);
  consumePropsRoot->SetActive(tab != EMainTab::BaseCultivate);
  // Has to come last, because Centre reads whether the frame is visible.
  Centre();
}

// Without the player and the settings beside them the counters stand in the middle.
void ResourceBar::Centre() {
  const Object* last = noAdCard->object->IsActiveSelf() ? noAdCard->object : stamina->object;
  // Left and right margin become equal. With a bar 1000 wide, coin at 20 and the last counter at
  // 500 with a width of 180, ends is 700 and the root moves to 150, leaving 170 on both sides.
  const float ends = coin->object->position.x + last->position.x + last->size.x;
  consumePropsRoot->position.x = frame->object->IsActiveSelf() ? 0 : (object->size.x - ends) / 2;
}

void ResourceBar::SetProp(int id) {
  ConsumeProp* const counters[] = {coin, diamond, stamina, noAdCard};
  const auto index = static_cast<std::size_t>(std::find(std::begin(SHOWN), std::end(SHOWN), id) - std::begin(SHOWN));
  // Events may name props that have no counter here; they are passed over.
  if (index == std::size(SHOWN)) return;
  const double number = BagModule::Instance().GetPropNum(id);
  counters[index]->SetData(id, number);
  // Only the ad card's counter disappears at 0. That changes which counter is last, so the row is
  // centred again.
  counters[index]->object->SetActive(id != BagModule::NO_AD_CARD || number > 0);
  Centre();
}

void ResourceBar::RefreshHead() {
  const PlayerModule& player = PlayerModule::Instance();
  ShowPlayer(*frame, *avatar, player.FrameId(), player.HeadId());
}

// The services may still be asking who he is.
Task<> ResourceBar::ShowProfile() {
  // Waits until the player has an ID. If that fails, a short tip takes the place of the profile.
  if (!co_await UIWaitingPop::Show([] { return !PlayerModule::Instance().ID().empty(); }))
    co_return Util::FloatTips("profile_unknown");
  UIManager::OpenPop<UIProfilePop>(
      ProfileData::GenerateSelfData(ELevelMode::Normal, LevelModule::Instance().CurrLevel()));
}
void ResourceBar::OnClickSetting() { UIManager::OpenPop<UILevelSettingPop>(); }
EXPORT_CLASS(ResourceBar)
