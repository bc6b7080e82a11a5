#include "start/UILoading.h"

#include "config/Texts.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "services/actions/KorvoSDK.h"
#include "start/GameManager.h"

void UILoading::Show(float seconds) {
  LanguageConfig::Instance().Load();
  Instantiate("UILoading", UIManager::Layer(EWindowLayer::Guide))->Get<UILoading>()->_seconds = seconds;
}

void UILoading::OnCreated() {
  TxtVersion->SetText("v" + Korvo::KorvoSDK::UTGetVersionName());
  popTips->SetActive(false);
  bar->SetActive(false);
  _start = GameTime::UnscaledNow();
  StartLoad();
}

// ---- the start

void UILoading::StartLoad() {
  _run.End();
  Start(_run, Load());
}

Task<> UILoading::Load() {
  co_await NextFrame();
  _state = EState::UpdateCatalog;
  if (!co_await _updateAA.DoUpdate()) {
    // Once he is asked. The game is whole without, so then he plays with what he has.
    if (!std::exchange(_hasAsked, true)) {
      OnError();
      co_return;
    }
    UpdateAA::UseKept();
  }
  _state = EState::InitGame;
  if (!co_await GameManager::Instance().LoadAssets()) {
    OnError();
    co_return;
  }
  SetEnabled(false);
  popTips->SetActive(false);
  if (_seconds > 0) co_await Until([this] { return GameTime::UnscaledNow() >= _start + _seconds; });
  GameManager::Instance().OpenFirstWindow();
  if (_seconds > 0) co_await Tween::Fade(object, 0).For(.25f).After(.05f).Unscaled();
  object->Destroy();
}

void UILoading::OnError() {
  _state = EState::None;
  popTips->SetActive(true);
}

void UILoading::OnClickContinue() {
  popTips->SetActive(false);
  _curPercent = _checkTime = 0;
  sliderProgress->SetValue(0);
  StartLoad();
}
void UILoading::OnClickCancel() { GameManager::Instance().Quit(); }

// ---- the bar

float UILoading::Target() const {
  switch (_state) {
    case EState::None: return _curPercent;
    case EState::UpdateCatalog: return _updateAA.Progress() > 0 ? .1f + .7f * _updateAA.Progress() : _curPercent;
    case EState::InitGame: return .8f + .2f * GameManager::Instance().Progress();
  }
  return 0;
}

void UILoading::OnFrame() {
  constexpr float CHECK_TIME = 10, LONG = 1;
  const float before = std::exchange(_curPercent, Target());
  _checkTime = _curPercent > before ? 0 : _checkTime + GameTime::UnscaledDelta();
  // It may only be slow: as soon as it goes on, nobody is asked any more.
  if (_state != EState::None) popTips->SetActive(_checkTime > CHECK_TIME);
  sliderProgress->SetValue(sliderProgress->value + (_curPercent - sliderProgress->value) * .1f);
  bar->SetActive(GameTime::UnscaledNow() > _start + LONG);
  if (bar->IsActive()) TxtProgress->SetText(Util::GetLocalize("loading_progress", sliderProgress->value * 100));
}

EXPORT_CLASS(UILoading)
