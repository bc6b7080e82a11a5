#pragma once
#include <optional>

#include "engine/Singleton.h"
#include "framework/WindowArgs.h"

class Camera;
class CrossWindow;
class WindowBase;

// From back to front.
enum class EWindowLayer { Background, Base, Normal, Popup, Float, Guide };

// Opens, stacks, queues and closes all windows. A window goes by the name of its class, of which a declaration is
// enough, so that rules may open what they do not know:
//
//   class UIRanking;
//   UIManager::OpenPop<UIRanking>(mode);
//
// - It is made of the template of that name, at the beginning of the next frame. Until then further requests for it are
//   dropped. A closed window is kept for a minute and opens within the call.
// - Opening one that is shown closes it and opens it with the new arguments; it keeps its place.
// - In a layer the window opened last lies on top.
class UIManager final : public MonoSingleton<UIManager> {
 public:
  static constexpr int TOP = -1;  // above all that is shown on the layer

  template <class T, class... A>
  static void OpenWindow(EWindowLayer layer, A&&... args) {
    OpenWindowWithOrder<T>(layer, TOP, std::forward<A>(args)...);
  }
  template <class T, class... A>
  static void OpenWindow(A&&... args) {
    OpenWindow<T>(EWindowLayer::Normal, std::forward<A>(args)...);
  }
  template <class T, class... A>
  static void OpenPop(A&&... args) {
    OpenWindow<T>(EWindowLayer::Popup, std::forward<A>(args)...);
  }
  template <class T, class... A>
  static void OpenWindowWithOrder(EWindowLayer layer, int order, A&&... args) {
    OpenWindowWithOrder(detail::NameOf<T>(), layer, order, WindowArgs::Of(std::forward<A>(args)...));
  }
  static void OpenWindowWithOrder(std::string_view name, EWindowLayer layer, int order = TOP, WindowArgs args = {});

  template <class T, class... A>
  static void CloseWindow(A&&... args) {
    CloseWindow(detail::NameOf<T>(), WindowArgs::Of(std::forward<A>(args)...));
  }
  // One that is about to open does not; who waits for it hears that it closed.
  static void CloseWindow(std::string_view name, WindowArgs args = {});
  // Neither closes windows whose template says that they stay open, such as the tutorial.
  static void CloseAll();  // also those about to be shown
  static void CloseAllByLayer(EWindowLayer layer, const WindowArgs& args = {});
  static void CloseOther(std::string_view name);  // all but that one

  // ---- looks
  // Grey with all below; with `isBtnEnabled` its buttons take no click as long as they are.
  static void SetImageGray(Object* tf, bool isGray, bool isBtnEnabled = false);

  // ---- what is open
  static WindowBase* HasOpenedWindow(std::string_view name);  // closed ones as well, as long as they are kept
  static WindowBase* GetOpenedWindow(std::string_view name);  // nullptr if it is not shown
  template <class T>
  static T* GetOpenedWindow() {
    return dynamic_cast<T*>(GetOpenedWindow(detail::NameOf<T>()));
  }
  static bool IsOpen(std::string_view name);  // shown, or about to be
  template <class T>
  static bool IsOpen() {
    return IsOpen(detail::NameOf<T>());
  }
  static bool HasOpeningWindow(std::optional<EWindowLayer> layer = {});  // on any, or on that one
  // Whether something covers what lies there. Some windows cover nothing, as their templates say.
  static bool HasUpLayerUI(EWindowLayer layer);  // on that layer or above it
  static bool HasUpUI(int order);                // above that order
  static bool HasPops();                         // something covers menu or battle, or is about to
  static int GetMaxOrder(EWindowLayer layer);

  // ---- pop-ups that wait for their turn: rewards, offers, unlocked things. The highest index comes first, 0.2 s after
  // whatever covered the screen has closed. One with `showInMain` waits until no battle runs.
  template <class T, class... A>
  static void PushPop(int popIndex, bool showInMain, A&&... args) {
    PushPop(detail::NameOf<T>(), popIndex, showInMain, WindowArgs::Of(std::forward<A>(args)...));
  }
  static void PushPop(std::string_view name, int popIndex, bool showInMain, WindowArgs args);
  template <class T>
  static bool HasPushPop() {
    return HasPushPop(detail::NameOf<T>());
  }
  static bool HasPushPop(std::string_view name);
  static bool HasNextPop();  // the turn of one has come
  static void ClearWaitPop();
  static void HoldPops(const Life& reason);  // none comes as long as it lives: the player is asked for something else
  static void LeaveMain(const Life& until);  // a battle runs

  // ---- for what is shown beside the windows
  static Object* Layer(EWindowLayer layer);  // fills the screen
  static Camera& UICamera();
  static CrossWindow& Cross();  // what covers the way between menu and battle

  void OnCreated() override;
  void OnFrame() override;

 private:
  struct Opening {
    std::string name;
    EWindowLayer layer;
    int order;
    WindowArgs args;
  };
  struct PopData {
    std::string name;
    int index;
    bool showInMain;
    WindowArgs args;
  };
  std::vector<WindowBase*> Shown() const;
  static void CloseThose(const std::function<bool(const WindowBase&)>& test, const WindowArgs& args = {});
  void Make(Opening wanted);
  static void TakeBack(const std::function<bool(std::string_view name)>& test);
  std::vector<PopData>::iterator NextPop();
  void WaitForPop();
  void ShowNextPop();
  void OnWindowClose(std::string_view name);

  Camera* _camera = nullptr;
  CrossWindow* _cross = nullptr;
  std::vector<Object*> _layers;
  std::vector<Ref<WindowBase>> _listWindows;
  std::vector<Opening> _dicOpeningWindows;
  std::vector<PopData> _listWaitPop;
  std::string _curShowPop;  // out of the queue and not yet closed
  Life _showPop;            // of the next look into the queue
  Halt _noPops, _notInMain;
};
