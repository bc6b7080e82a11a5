#include "start/GameManager.h"

#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/ConfigLoader.h"
#include "config/Texts.h"
#include "engine/Button.h"
#include "engine/Engine.h"
#include "engine/Store.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/AudioManager.h"
#include "framework/GameEvents.h"
#include "framework/SavedValues.h"
#include "framework/SdkManager.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/GuideModule.h"
#include "player/LevelModule.h"
#include "player/Popups.h"
#include "services/actions/KorvoSDK.h"
#include "services/profile/KVDUserData.h"
#include "start/classes.h"
#include "start/modules.h"

class GuideWindow;
class UIBackground;
class UIMainWindow;

GameManager::GameManager() {
  RegisterGameClasses();
  NameSortingLayers({"Default", "Game"});  // the ground, and what stands on it
  CheckNames("Text",
             [](std::string_view key) { return !LanguageConfig::Instance().IsLoad() || LanguageConfig::Get(key); });
  SetControlSound(AudioManager::PlayControl);
  Engine::SetUpdate([] { GlobalEvent::DispatchEvent<EGameEvent::Update>(); },
                    [] { GlobalEvent::DispatchEvent<EGameEvent::LateUpdate>(); }, CloudDataStorage::WriteEdited);
  GlobalEvent::AddEvent<EGameEvent::Leave>(_life, [this] { Quit(); });
}
GameManager::~GameManager() { Engine::SetUpdate({}, {}, {}); }

void GameManager::SetProgress(float progress) {
  _progress = progress;
  Log::Info("GameManager.SetProgress: {0} TimeScale: {1}", progress, GameTime::Scale());
}

void GameManager::OnApplicationQuit() {
  if (_isInit) GlobalEvent::DispatchEvent<EGameEvent::AppQuit>();
  CloudDataStorage::Save();
}

void GameManager::OnApplicationPause(bool isPaused) {
  if (isPaused == std::exchange(_isPaused, isPaused)) return;
  Sound::SetPaused(isPaused);
  isPaused ? TimeHelper::OnPause() : TimeHelper::OnResume();
  if (!isPaused) return;
  if (_isInit) GlobalEvent::DispatchEvent<EGameEvent::AppPause>();
  CloudDataStorage::Save();
}

void GameManager::OnApplicationFocus(bool hasFocus) {
  if (!_isInit) return;
  hasFocus ? GlobalEvent::DispatchEvent<EGameEvent::AppFocus>() : Korvo::KVDUserData::GetInstance().Save();
}

// ---- the start

Task<bool> GameManager::LoadAssets() {
  _isInit = false;
  SetProgress(0);
  UIManager::HoldPops(_noPops);
  TimeHelper::Init();
  co_await SdkManager::Instance().Init();
  ConfigLoader& tables = ConfigLoader::Instance();
  tables.Load();
  while (tables.GetProgress() < 1) {
    if (const float progress = tables.GetProgress() * .5f; progress > _progress) SetProgress(progress);
    co_await NextFrame();
  }
  if (!HasTemplate("BattleRoot")) co_return false;
  SetProgress(.8f);
  Log::Info("GameManager.InitData");
  StartPlayerModules();
  SdkManager::Instance().OnLanguageChange();
  Log::Info("GameManager.InitManager");
  BattleManager::Init();
  SetProgress(1);
  Korvo::KorvoSDK::AdBannerShow("ad_banner", true);
  _isInit = true;
  co_return true;
}

static void TellOfStore() {
  const auto tell = [](std::string_view key) {
    UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("data_title"),
                                                    .TextContent = Util::GetLocalize(key),
                                                    .TextOk = Util::GetLocalize("btn_ok")});
  };
  switch (GameStore().Notice()) {
    case EStoreNotice::None: break;
    case EStoreNotice::Restored: return tell("data_restored_tips");
    case EStoreNotice::Lost: return tell("data_lost_tips");
    case EStoreNotice::NotSaving: return tell("data_not_saving_tips");
    case EStoreNotice::NotAllowed: return tell("data_not_allowed_tips");
    case EStoreNotice::InUse: return tell("data_in_use_tips");
  }
}

// Who plays on must know that nothing of it may stay. He hears it once, and not in the middle of a fight.
static Task<> WatchStore() {
  const auto isHindered = [] { return GameStore().Notice() >= EStoreNotice::NotSaving; };
  TellOfStore();
  if (isHindered()) co_return;
  co_await Until([isHindered] {
    return isHindered() && BattleManager::State() != EBattleState::Battle && !UIManager::IsOpen<UIMessageBox>();
  });
  TellOfStore();
}

// Whoever does not want to stop it may forget the handle: the routine keeps its own.
static Task<> Keep([[maybe_unused]] std::shared_ptr<Life> handle, Task<> routine) { co_await std::move(routine); }
std::shared_ptr<Life> GameManager::DoCoroutine(Task<> routine) {
  auto handle = std::make_shared<Life>();
  ::Start(*handle, Keep(handle, std::move(routine)));
  return handle;
}

void GameManager::OpenFirstWindow() {
  Log::Info("GameManager.OnLoadComplete, CurLevel:{0}", LevelModule::Instance().CurrLevel());
  Instance()._noPops.End();
  UIManager::OpenWindow<GuideWindow>(EWindowLayer::Guide);
  if (LevelModule::Instance().CurrLevel() == 1) {
    BattleModule::Instance().ClearBattleData();
    GuideModule::Instance().ClearGuideData();
    BattleManager::Start(EBattleType::Main, 1);
  } else {
    UIManager::OpenWindow<UIBackground>(EWindowLayer::Background);
    UIManager::OpenWindow<UIMainWindow>();
  }
  Start(_watch, WatchStore());
}
