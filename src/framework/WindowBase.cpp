#include "framework/WindowBase.h"

#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Pictures.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "framework/DelayTimer.h"

class UIWaitingPop;

void WindowBase::OnCreated() {
  for (const char* name : {"Content", "root"})
    if (!_content) _content = object->Find(name);
  if (!_content) _content = object;
  _mask = object->Find("mask");
  _rest = _content->position;
  if (_mask) _maskAlpha = _mask->alpha;
  OnInit();
}

void WindowBase::SetLayer(EWindowLayer layer, int order) {
  object->anchorMin = {0, 0}, object->anchorMax = {1, 1};
  object->size = object->position = {0, 0};
  _layer = layer;
  SetOrder(order == UIManager::TOP ? UIManager::GetMaxOrder(layer) + 1 : order);
}
void WindowBase::SetOrder(int order) {
  _curOrder = order;
  object->sorting = SortingOf("Default");
  object->order = static_cast<std::int16_t>(order);
}
void WindowBase::SetDestroyTime(float seconds) { _destroyTime = GameTime::UnscaledNow() + seconds; }
void WindowBase::ClickAddListener(Button* btn, std::function<void()> action) const {
  btn->clicked.Set(life, std::move(action));
}

// ---- opening and closing
void WindowBase::Open(WindowArgs args) {
  if (_state == EWindowState::Show) {
    _closeArgs = {};
    OnClose();
  }
  _state = EWindowState::Show;
  _restsUntil = GameTime::UnscaledNow() + rest;
  _initArgs = std::move(args);
  OnOpen();
  if (ComingPages()) Start(shown, WaitForPictures());
}
// Some may lie in a part of the game that is still on its way. They appear when it comes, but nobody should have to
// look at the gaps.
Task<> WindowBase::WaitForPictures() {
  co_await UnscaledSeconds(.4);  // most are here by then
  // It never comes between a finger and what that touches.
  co_await Until([this] { return !UIManager::HasUpUI(_curOrder) && Pointer::Count() == 0; });
  std::vector<PictureRenderer*> pictures;
  object->CollectBelow(pictures);
  PageSet pages = 0;
  for (const PictureRenderer* picture : pictures)
    if (picture->Info() && picture->object->IsActive()) pages |= PageSet{1} << picture->Info()->page;
  if (pages & ComingPages())
    UIManager::OpenPop<UIWaitingPop>(std::function<bool()>([pages] { return !(pages & ComingPages()); }),
                                     Reply<bool>());
}
void WindowBase::OnOpen() {
  object->SetActive(true);
  GlobalEvent::DispatchEvent<EGameEvent::WindowOpen>(WindowName());
  PlayGlide(glide);
}

bool WindowBase::Close(WindowArgs args) {
  if (_state != EWindowState::Show || _isLeaving) return false;
  _closeArgs = std::move(args);
  Clips* clips = object->Get<Clips>();
  const float seconds = clips ? clips->Length("Out") : 0;
  if (seconds <= 0) {
    OnClose();
    return true;
  }
  _isLeaving = true;
  CoverFingers(true);
  clips->unscaled = true;
  clips->Play("Out");
  DelayTimer::Add(shown, seconds, true, [this] { OnClose(); });
  return true;
}
void WindowBase::OnClose() {
  if (std::exchange(_isLeaving, false)) object->Get<Clips>()->Stop();
  RemoveAllListener();
  shown.End();
  _state = EWindowState::Hide;
  SetDestroyTime(STANDBY_TIME);
  GlobalEvent::DispatchEvent<EGameEvent::WindowClose>(WindowName());
  PlayGlide(glide);
}

bool WindowBase::Rests() const { return GameTime::UnscaledNow() < _restsUntil; }
void WindowBase::OnClickClose() {
  if (!Rests()) UIManager::CloseWindow(WindowName());
}

void WindowBase::Answer(std::function<void()> callback) {
  const Life::Token question = shown.Now();
  if (callback) callback();
  if (question.Alive()) OnClickClose();
}

// ---- coming and going
void WindowBase::PlayGlide(EAnimatorType type) {
  const bool opens = _state == EWindowState::Show;
  Tween::Stop(_content);
  if (opens) _content->position = _rest;  // a window may place it elsewhere afterwards
  _glide = {};
  if (type == EAnimatorType::Scale) Grow(opens);
  if (type == EAnimatorType::Slide) Slide(opens);
  CoverFingers(!opens && _glide.IsPlaying());
  if (opens) return;
  if (_glide.IsPlaying())
    _glide.OnEnd([this] {
      if (_state == EWindowState::Hide) object->SetActive(false);
    });
  else
    object->SetActive(false);
}

void WindowBase::Grow(bool opens) {
  const Object* home = opens || returnTo.empty() ? nullptr : Scene::Find(returnTo);
  if (home && !home->IsActive()) home = nullptr;
  const float seconds = home ? .3f : opens ? .2f : .1f;
  _glide = Tween::Scale(_content, opens ? 1 : 0).From(opens ? 0 : 1).For(seconds).Unscaled();
  _glide.Ease(opens ? EEase::OutBack : EEase::InBack);
  if (home) Tween::MoveWorld(_content, home->WorldPosition()).For(seconds).Unscaled();
  if (!_mask) return;
  Tween::Stop(_mask);
  Tween::Fade(_mask, opens ? _maskAlpha : 0).From(opens ? 0 : _maskAlpha).For(seconds).Unscaled();
}

void WindowBase::Slide(bool opens) {
  const WindowArgs& args = opens ? _initArgs : _closeArgs;
  Tween::Stop(object);
  if (!args.Has<bool>(0)) return;
  // The whole window moves, for its content is held in the safe area.
  const float way = args.Get<bool>(0) ? object->Size().x : -object->Size().x;
  _glide = opens ? Tween::MoveX(object, 0).From({way, 0}) : Tween::MoveX(object, -way);
  _glide.For(.2f).Ease(EEase::Linear).Unscaled();
}

// A second tap must not answer a question twice, nor reach what lies behind.
void WindowBase::CoverFingers(bool on) {
  if (!_cover) {
    if (!on) return;
    _cover = Scene::Make("cover", object);
    _cover->anchorMin = {0, 0}, _cover->anchorMax = {1, 1};
    _cover->Add<Button>()->sound.clear();
  }
  _cover->SetActive(on);
}

EXPORT_CLASS(WindowBase)
