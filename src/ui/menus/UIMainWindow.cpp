#include "config/Levels.h"
#include "config/Texts.h"
#include "engine/Pictures.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/Toggle.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/SdkManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModule.h"
#include "player/UnlockManager.h"
#include "ui/menus/ResourceBar.h"
#include "ui/parts/MainTab.h"
#include "ui/parts/RedTipsView.h"

namespace {
struct Tab {
  std::string_view window;
  ERedType red;
  int unlock = 0;
};
constexpr Tab TABS[] = {{"ShopWindow", ERedType::SHOP},
                        {"UICollectWindow", ERedType::COLLECT},
                        {"UILevelWindow", ERedType::LEVEL},
                        {"TalentWindow", ERedType::TALENT, UnlockManager::TALENT},
                        {"BaseCultivateWindow", ERedType::BASE_CULTIVATE, UnlockManager::BASE_UPGRADE}};
const Tab& Of(EMainTab tab) { return TABS[static_cast<std::size_t>(tab)]; }
bool IsUnlocked(EMainTab tab) { return !Of(tab).unlock || UnlockManager::GetIsUnlockById(Of(tab).unlock); }
}  // namespace

// The frame of the menu: what the player has above, five tabs below. Each tab is a window behind this one. Arguments,
// both may be missing: the EMainTab to begin with and its detail, as in the event MainTab.
class UIMainWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (std::size_t i = 0; i < std::size(TABS); ++i)
      ToggleOf(static_cast<EMainTab>(i)).changed.Add(life, [this, i](bool on) {
        if (on) OnSelectTabs(static_cast<EMainTab>(i));
      });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    SdkManager::Instance().OnMainWindowShow();
    AddListener<EGameEvent::MainTab>([this](EMainTab tab, int detail) { OnSelectTabs(tab, detail); });
    AddListener<EGameEvent::FunctionUnlock>([this] { SetTabState(); });
    AddListener<EGameEvent::Update>([] { ShineUnderFinger(); });
    UIManager::CloseAllByLayer(EWindowLayer::Base);
    ExpectPictures({"shop", "album"});
    _isFresh = true;
    OnSelectTabs(HasArg<EMainTab>(0) ? Arg<EMainTab>(0) : EMainTab::Level, HasArg<int>(1) ? Arg<int>(1) : 0);
    if (_isFresh) OnSelectTabs(EMainTab::Level);  // the other is locked
  }

  FIELDS_OF(WindowBase, togTabs, resourceBar)

 private:
  Toggle& ToggleOf(EMainTab tab) const { return *togTabs[static_cast<std::size_t>(tab)]; }

  void OnSelectTabs(EMainTab tab, int detail = 0) {
    if (!IsUnlocked(tab)) {
      Util::FloatTips(UnlockManager::GetUnlockTip(Of(tab).unlock));
      return ToggleOf(_selected).SetOn(true, false);
    }
    ToggleOf(tab).SetOn(true, false);
    if (_isFresh) {
      _isFresh = false;
      Open(tab, detail ? WindowArgs::Of(true, detail) : WindowArgs());
    } else if (tab != _selected) {
      const bool isToTheRight = _selected < tab;
      UIManager::CloseWindow(Of(_selected).window, WindowArgs::Of(isToTheRight));
      Open(tab, WindowArgs::Of(isToTheRight, detail));
    } else if (detail) {
      Open(tab, WindowArgs::Of(0, detail));  // it stays in its place
    }
    _selected = tab;
    SetTabState();
    resourceBar->ShowFor(tab);
  }
  static void Open(EMainTab tab, WindowArgs args) {
    PlayMusic(tab);
    UIManager::OpenWindowWithOrder(Of(tab).window, EWindowLayer::Base, UIManager::TOP, std::move(args));
  }

  // The shop has its own, everything else that of the newest chapter.
  static void PlayMusic(EMainTab tab) {
    if (tab == EMainTab::Shop) return AudioManager::PlayAudio(EAudio::MusicShop);
    const LevelCfg* level = LevelConfig::Get(LevelModule::Instance().CurrLevel());
    AudioManager::PlayAudio(AudioManager::LevelMusic(level ? level->Music.value : 0).Menu);
  }

  // The tab in front needs no red dot: what waits in it has one of its own.
  void SetTabState() {
    for (std::size_t i = 0; i < std::size(TABS); ++i) {
      const Object* tab = togTabs[i]->object;
      const bool isThere = IsUnlocked(static_cast<EMainTab>(i));
      const bool isInFront = static_cast<EMainTab>(i) == _selected;
      tab->Find("lock")->SetActive(!isThere);
      tab->Find("red")->Get<RedTipsView>()->Show(isThere && !isInFront ? TABS[i].red : ERedType::None);
      tab->Find("off/icon")->alpha = isThere ? 1 : .55f;
    }
  }

  static void ShineUnderFinger() {
    if (!Pointer::Get().wentDown) return;
    EffectManager::PlayEffect("eff_ui_light", EWindowLayer::Guide, UIManager::UICamera().ToWorld(Pointer::Get().at),
                              {.duration = .4f, .unscaleTime = true});
  }

  std::vector<Bound<Toggle>> togTabs;
  Bound<ResourceBar> resourceBar;
  EMainTab _selected = EMainTab::Level;
  bool _isFresh = true;  // no tab was opened yet
};
EXPORT_CLASS(UIMainWindow)
