/*
 * Connects the engine to the game: the constructor registers classes, sorting layers, the check of
 * text keys and the sound of controls, then turns both update steps of a frame into global events.
 * Calls from the system become events only while SetInit has set the flag, but sound and
 * TimeHelper follow a pause even before that.
 */
#include "framework/GameManager.h"

#include "config/Texts.h"
#include "engine/Button.h"
#include "engine/Engine.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/AudioManager.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/classes.h"

GameManager::GameManager() {
  RegisterGameClasses();
  NameSortingLayers({"Default", "Game"});  // the ground, and what stands on it
  // Until LanguageConfig is loaded each key passes, so none is reported merely because the table
  // is not there yet.
  CheckNames("Text",
             [](std::string_view key) { return !LanguageConfig::Instance().IsLoad() || LanguageConfig::Get(key); });
  SetControlSound([](std::string_view clip) { AudioManager::PlaySound(clip); });
  Engine::SetUpdate([] { GlobalEvent::DispatchEvent<EGameEvent::Update>(); },
                    [] { GlobalEvent::DispatchEvent<EGameEvent::LateUpdate>(); });
}
GameManager::~GameManager() { Engine::SetUpdate({}, {}); }

void GameManager::SetProgress(float progress) {
  _progress = progress;
  Log::Info("GameManager.SetProgress: {0} TimeScale: {1}", progress, GameTime::Scale());
}

void GameManager::OnApplicationQuit() {
  if (_isInit) GlobalEvent::DispatchEvent<EGameEvent::AppQuit>();
}

void GameManager::OnApplicationPause(bool isPaused) {
  Sound::SetPaused(isPaused);
  isPaused ? TimeHelper::OnPause() : TimeHelper::OnResume();
  // Sound and TimeHelper have been told before the listeners of AppPause run. Resuming sends no
  // event from here.
  if (isPaused && _isInit) GlobalEvent::DispatchEvent<EGameEvent::AppPause>();
}

void GameManager::OnApplicationFocus(bool hasFocus) {
  if (hasFocus && _isInit) GlobalEvent::DispatchEvent<EGameEvent::AppFocus>();
}
