#pragma once
#include "engine/Object.h"
#include "engine/ProgressBar.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "start/UpdateAA.h"

// What is seen first: our picture, while newer content is looked for and the game starts behind it. A bar appears only
// if that takes long, and if it fails or stands still, a question whether to try again. Newer content is asked for only
// once: who goes on without it plays with what he has.
class UILoading final : public Component {
 public:
  // Starts the game, and shows the picture for so many seconds at least. Without any it goes as soon as it can.
  static void Show(float seconds);

  void OnCreated() override;
  void OnFrame() override;

  void OnClickContinue();
  void OnClickCancel();
  FIELDS_OF(Component, bar, sliderProgress, TxtProgress, TxtVersion, popTips)
  ACTIONS(&UILoading::OnClickContinue, &UILoading::OnClickCancel)

 private:
  enum class EState { None, UpdateCatalog, InitGame };
  void StartLoad();
  Task<> Load();
  void OnError();
  float Target() const;

  Bound<Object> bar, popTips;
  Bound<ProgressBar> sliderProgress;
  Bound<Text> TxtProgress, TxtVersion;

  EState _state = EState::None;
  float _curPercent = 0, _checkTime = 0;  // what the bar tends to, and how long that has not risen
  double _start = 0;
  float _seconds = 0;
  bool _hasAsked = false;  // whether to fetch anew what did not come
  UpdateAA _updateAA;
  Life _run;  // one at a time
};
