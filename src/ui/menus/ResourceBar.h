/*
 * Declares the bar with the player's face and counters. The menu calls ShowFor with the open tab,
 * and the rest is driven by events and frames.
 */
#pragma once
#include "engine/Image.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "ui/parts/ConsumeProp.h"

// Enough for ShowFor's parameter, as a scoped enum has int beneath it unless told otherwise.
enum class EMainTab;

// Along the top of the menu: who the player is and what he has.
class ResourceBar final : public Component {
 public:
  void ShowFor(EMainTab tab);

  void OnEnabled() override;
  void OnFrame() override;
  void OnClickSetting();
  // ShowProfile may have to wait, so it runs as a task tied to active.
  void OnClickAvatar() { Start(active, ShowProfile()); }

  FIELDS_OF(Component, consumePropsRoot, coin, diamond, stamina, noAdCard, staminaCountdownText, avatar, frame,
            settingBtn)
  ACTIONS(&ResourceBar::OnClickSetting, &ResourceBar::OnClickAvatar)

 private:
  void Centre();
  void SetProp(int id);
  void RefreshHead();
  Task<> ShowProfile();

  Bound<Object> consumePropsRoot, settingBtn;
  Bound<ConsumeProp> coin, diamond, stamina, noAdCard;
  Bound<Text> staminaCountdownText;
  Bound<Image> avatar, frame;
};
