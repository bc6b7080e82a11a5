#pragma once
#include "engine/Tween.h"
#include "framework/DataBase.h"
#include "framework/UIManager.h"

class Button;

enum class EWindowState { Init, Show, Hide };

// How a window comes and goes.
enum class EAnimatorType {
  Normal,  // at once
  Scale,   // its child "Content", or else "root", or else all of it grows out of nothing; a child "mask" fades with it
  Slide,   // from the side and to the side, if its first argument says so: true is from the right, out to the left
};

// A window: the main component of the template that bears its name. docs/windows.md shows how to write one.
class WindowBase : public Component, public Listeners {
 public:
  Life shown;  // from open to close: for tasks, listeners, pauses

  const std::string& WindowName() const { return object->Name(); }
  EWindowState State() const { return _state; }
  EWindowLayer Layer() const { return _layer; }
  int CurOrder() const { return _curOrder; }
  int MaxOrder() const { return _curOrder + totalOrder; }
  bool IsTweening() const { return _isLeaving || _glide.IsPlaying(); }

  // ---- hooks. An override calls the base first.
  virtual void OnInit() {}  // once, when it was made
  virtual void OnOpen();    // each time; Arg<T>(0) is what it was opened with
  virtual void PlayGlide(EAnimatorType type);
  virtual void OnClose();
  virtual void OnClickClose();  // for close buttons

  // Closes this one alone, without the event PopupClosed. False if it is not shown or leaves already. If its Clips have
  // a clip "Out", that plays before.
  bool Close(WindowArgs args = {});

  void SetOrder(int order);
  double DestroyTime() const { return _destroyTime; }  // unscaled; it counts while the window is closed
  void SetDestroyTime(float seconds);                  // from now on
  void Destroy() { object->Destroy(); }

  void ClickAddListener(Button* btn, std::function<void()> action) const;  // in place of what code added before
  template <class T>
  T* GetComponent(std::string_view path) const {  // nullptr if there is no such path
    const Object* found = object->Find(path);
    return found ? found->Get<T>() : nullptr;
  }

  EAnimatorType glide = EAnimatorType::Normal;
  int totalOrder = 1;          // how many sorting orders it takes: more, if something inside has an order of its own
  float rest = 0;              // seconds after it opened in which no tap closes it: the one that brought it must not
  bool staysOpen = false;      // whenever others are closed all at once
  bool coversNothing = false;  // for who asks whether something lies above him
  std::string returnTo;        // a Scale window shrinks into this object when it closes, "UILevelWindow/root/btn_gift"
  FIELDS_OF(Component, glide, totalOrder, rest, staysOpen, coversNothing, returnTo)
  ACTIONS(&WindowBase::OnClickClose)

  void OnCreated() final;

 protected:
  // An empty value if the window was opened without it.
  template <class T>
  T Arg(std::size_t index) const {
    return _initArgs.Get<T>(index);
  }
  template <class T>
  bool HasArg(std::size_t index) const {
    return _initArgs.Has<T>(index);
  }
  // For the buttons of a question: runs the callback and then closes, unless the callback did so or opened this window
  // anew.
  void Answer(std::function<void()> callback);
  bool Rests() const;  // no tap closes it yet

  WindowArgs _initArgs, _closeArgs;

 private:
  friend class UIManager;
  void Open(WindowArgs args);
  Task<> WaitForPictures();
  void SetLayer(EWindowLayer layer, int order);

  void Grow(bool opens);
  void Slide(bool opens);
  void CoverFingers(bool on);

  static constexpr float STANDBY_TIME = 60;
  EWindowState _state = EWindowState::Init;
  EWindowLayer _layer = EWindowLayer::Normal;
  int _curOrder = 0;
  double _destroyTime = 0, _restsUntil = 0;
  bool _isLeaving = false;  // the clip "Out" plays

  Tween _glide;
  Object* _content = nullptr;
  glm::vec2 _rest{0, 0};
  Object *_mask = nullptr, *_cover = nullptr;
  float _maskAlpha = 1;
};
