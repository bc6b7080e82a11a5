#include "framework/UIManager.h"

#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/CrossWindow.h"
#include "framework/DelayTimer.h"
#include "framework/WindowBase.h"

namespace {
constexpr struct {
  const char* root;
  int order;
} LAYERS[] = {{"BackgroundLayer", -100}, {"BaseLayer", 0},    {"NormalLayer", 100},
              {"PopupLayer", 200},       {"FloatLayer", 300}, {"GuideLayer", 400}};
constexpr float POP_DELAY = .2f;

bool StaysOpen(std::string_view name) {
  const Object* prototype = FindPrototype(name);
  const WindowBase* window = prototype ? prototype->Get<WindowBase>() : nullptr;
  return window && window->staysOpen;
}
}  // namespace

void UIManager::OnCreated() {
  object->Add<Canvas>();
  _camera = Scene::Make("UICamera", object)->Add<Camera>();
  _camera->pass = 1;
  _camera->halfHeight = 0;
  for (const auto& layer : LAYERS) {
    Object* root = Scene::Make(layer.root, object);
    root->anchorMin = {0, 0}, root->anchorMax = {1, 1};
    _layers.push_back(root);
  }
  GlobalEvent::AddEvent<EGameEvent::WindowClose>(life, [this](std::string_view name) { OnWindowClose(name); });
}

void UIManager::OnFrame() {
  for (std::size_t n = _dicOpeningWindows.size(); n > 0 && !_dicOpeningWindows.empty(); --n) {
    Opening wanted = std::move(_dicOpeningWindows.front());
    _dicOpeningWindows.erase(_dicOpeningWindows.begin());
    Make(std::move(wanted));
  }
  std::erase_if(_listWindows, [](const Ref<WindowBase>& window) {
    if (!window) return true;
    const bool isOver = window->State() == EWindowState::Hide && window->_destroyTime < GameTime::UnscaledNow();
    if (isOver) window->object->Destroy();
    return isOver;
  });
}

Object* UIManager::Layer(EWindowLayer layer) { return Instance()._layers[static_cast<std::size_t>(layer)]; }
Camera& UIManager::UICamera() { return *Instance()._camera; }
CrossWindow& UIManager::Cross() {
  UIManager& self = Instance();
  if (!self._cross) {
    self._cross = Instantiate("CrossWindow", self.object)->Get<CrossWindow>();
    self._cross->Close();
  }
  return *self._cross;
}

// ---- opening
void UIManager::OpenWindowWithOrder(std::string_view name, EWindowLayer layer, int order, WindowArgs args) {
  if (WindowBase* window = HasOpenedWindow(name)) {
    if (window->State() != EWindowState::Show) window->SetLayer(layer, order);
    window->Open(std::move(args));
  } else if (!IsOpen(name)) {
    Instance()._dicOpeningWindows.push_back({std::string(name), layer, order, std::move(args)});
  }
}

void UIManager::Make(Opening wanted) {
  if (!HasTemplate(wanted.name)) {
    Log::Error("not find window Prefab by name:{0}", wanted.name);
  } else if (Object* made = Instantiate(wanted.name, Layer(wanted.layer))) {
    if (WindowBase* window = made->Get<WindowBase>()) {
      _listWindows.emplace_back(window);
      window->SetLayer(wanted.layer, wanted.order);
      window->Open(std::move(wanted.args));
      return;
    }
    Log::Error("window prefab {0} not get component WindowBase !", wanted.name);
    made->Destroy();
  }
  OnWindowClose(wanted.name);  // the queue goes on without it
}

// ---- closing
void UIManager::TakeBack(const std::function<bool(std::string_view name)>& test) {
  auto& opening = Instance()._dicOpeningWindows;
  std::vector<std::string> gone;
  std::erase_if(opening, [&](const Opening& wanted) {
    if (!test(wanted.name)) return false;
    gone.push_back(wanted.name);
    return true;
  });
  for (const std::string& name : gone) GlobalEvent::DispatchEvent<EGameEvent::WindowClose>(name);
}
void UIManager::CloseWindow(std::string_view name, WindowArgs args) {
  TakeBack([name](std::string_view wanted) { return wanted == name; });
  WindowBase* window = HasOpenedWindow(name);
  if (!window || !window->Close(std::move(args))) return;
  if (window->object->Parent() == Layer(EWindowLayer::Popup))
    GlobalEvent::DispatchEvent<EGameEvent::PopupClosed>(window->WindowName());
}
// The last one first.
void UIManager::CloseThose(const std::function<bool(const WindowBase&)>& test, const WindowArgs& args) {
  const auto shown = Instance().Shown();
  for (std::size_t i = shown.size(); i-- > 0;)
    if (test(*shown[i])) shown[i]->Close(args);
}
void UIManager::CloseAll() {
  CloseThose([](const WindowBase& window) { return !window.staysOpen; });
  TakeBack([](std::string_view name) { return !StaysOpen(name); });
}
void UIManager::CloseAllByLayer(EWindowLayer layer, const WindowArgs& args) {
  CloseThose([layer](const WindowBase& window) { return !window.staysOpen && window.Layer() == layer; }, args);
}
void UIManager::CloseOther(std::string_view name) {
  CloseThose([name](const WindowBase& window) { return window.WindowName() != name; });
}

void UIManager::SetImageGray(Object* tf, bool isGray, bool isBtnEnabled) {
  std::vector<Button*> buttons;
  if (isBtnEnabled) tf->CollectBelow(buttons);
  for (Button* button : buttons) button->SetInteractable(!isGray);
  tf->grey = isGray ? 1 : 0;
}

// ---- what is open
WindowBase* UIManager::HasOpenedWindow(std::string_view name) {
  for (const Ref<WindowBase>& window : Instance()._listWindows)
    if (window && window->WindowName() == name) return window.Get();
  return nullptr;
}
std::vector<WindowBase*> UIManager::Shown() const {
  std::vector<WindowBase*> shown;
  for (const Ref<WindowBase>& window : _listWindows)
    if (window && window->State() == EWindowState::Show) shown.push_back(window.Get());
  return shown;
}

WindowBase* UIManager::GetOpenedWindow(std::string_view name) {
  WindowBase* window = HasOpenedWindow(name);
  return window && window->State() == EWindowState::Show ? window : nullptr;
}
bool UIManager::IsOpen(std::string_view name) {
  const auto& opening = Instance()._dicOpeningWindows;
  return GetOpenedWindow(name) ||
         std::any_of(opening.begin(), opening.end(), [&](const Opening& wanted) { return wanted.name == name; });
}
bool UIManager::HasOpeningWindow(std::optional<EWindowLayer> layer) {
  const auto& opening = Instance()._dicOpeningWindows;
  return std::any_of(opening.begin(), opening.end(),
                     [&](const Opening& wanted) { return !layer || wanted.layer == *layer; });
}
bool UIManager::HasUpLayerUI(EWindowLayer layer) {
  const auto shown = Instance().Shown();
  return std::any_of(shown.begin(), shown.end(),
                     [&](const WindowBase* window) { return !window->coversNothing && window->Layer() >= layer; });
}
bool UIManager::HasPops() { return HasUpLayerUI(EWindowLayer::Popup) || HasOpeningWindow(EWindowLayer::Popup); }
bool UIManager::HasUpUI(int order) {
  const auto shown = Instance().Shown();
  return order < 0 || std::any_of(shown.begin(), shown.end(), [&](const WindowBase* window) {
           return !window->coversNothing && window->CurOrder() > order;
         });
}
int UIManager::GetMaxOrder(EWindowLayer layer) {
  int order = LAYERS[static_cast<std::size_t>(layer)].order;
  for (const WindowBase* window : Instance().Shown())
    if (window->Layer() == layer) order = std::max(order, window->MaxOrder());
  return order;
}

// ---- pop-ups that wait for their turn
void UIManager::PushPop(std::string_view name, int popIndex, bool showInMain, WindowArgs args) {
  UIManager& self = Instance();
  auto& queue = self._listWaitPop;
  const auto after = std::find_if(queue.begin(), queue.end(), [&](const PopData& pop) { return pop.index < popIndex; });
  queue.insert(after, {std::string(name), popIndex, showInMain, std::move(args)});
  if (self._curShowPop.empty()) self.WaitForPop();
}
bool UIManager::HasPushPop(std::string_view name) {
  const auto& queue = Instance()._listWaitPop;
  return std::any_of(queue.begin(), queue.end(), [&](const PopData& pop) { return pop.name == name; });
}
bool UIManager::HasNextPop() { return Instance().NextPop() != Instance()._listWaitPop.end(); }
void UIManager::ClearWaitPop() {
  UIManager& self = Instance();
  self._curShowPop.clear();
  self._showPop.End();
  self._listWaitPop.clear();
}

void UIManager::HoldPops(const Life& reason) { Instance()._noPops.Add(reason); }
void UIManager::LeaveMain(const Life& until) { Instance()._notInMain.Add(until); }

void UIManager::WaitForPop() {
  _showPop.End();
  DelayTimer::Add(_showPop, POP_DELAY, true, [this] { ShowNextPop(); });
}
std::vector<UIManager::PopData>::iterator UIManager::NextPop() {
  return std::find_if(_listWaitPop.begin(), _listWaitPop.end(),
                      [this](const PopData& pop) { return !pop.showInMain || !_notInMain.IsOn(); });
}
void UIManager::ShowNextPop() {
  if (_noPops.IsOn()) return WaitForPop();
  if (HasPops()) return;
  const auto next = NextPop();
  if (next == _listWaitPop.end()) return;
  PopData pop = std::move(*next);
  _listWaitPop.erase(next);
  _curShowPop = pop.name;
  OpenWindowWithOrder(pop.name, EWindowLayer::Popup, TOP, std::move(pop.args));
}
void UIManager::OnWindowClose(std::string_view name) {
  if (name == _curShowPop) _curShowPop.clear();
  if (!_listWaitPop.empty()) WaitForPop();
}

EXPORT_CLASS(UIManager)
