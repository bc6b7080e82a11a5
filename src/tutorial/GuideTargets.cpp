#include "tutorial/GuideTargets.h"

#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "engine/Button.h"
#include "engine/Template.h"
#include "framework/WindowBase.h"
#include "player/GuideModule.h"

namespace {
// On its way to a place where it stays, itself or the view of the board, or it takes no touch yet.
bool IsMoving(const Object* object) {
  if (const Button* button = object ? object->Get<Button>() : nullptr;
      button && (!button->IsRunning() || button->IsResting()))
    return true;
  if (BattleManager::BattleMode() && Tween::IsMoving(BattleRoot::Instance().sceneCamera->object)) return true;
  for (; object; object = object->Parent())
    if (Tween::IsMoving(object, false)) return true;
  return false;
}
}  // namespace

bool GuideTargets::IsFree(std::string_view name) {
  if (!UIManager::GetOpenedWindow("GuideWindow") || UIManager::HasOpeningWindow()) return false;
  const Object* root = FindRoot(name);
  if (!root) return false;
  const WindowBase* window = root->Get<WindowBase>();
  return !UIManager::HasUpUI(window ? window->MaxOrder() : UIManager::GetMaxOrder(EWindowLayer::Base));
}
Object* GuideTargets::FindRoot(std::string_view name) {
  if (const WindowBase* window = UIManager::GetOpenedWindow(name)) return window->object;
  // A lesson may wait for a window during whole battles: who looked through the scene for it would never end.
  if (const Object* closed = FindPrototype(name); closed && closed->Get<WindowBase>()) return nullptr;
  Object* object = Scene::Find(name);
  return object && object->IsActive() ? object : nullptr;
}

Task<Object*> GuideTargets::Wait(std::string name, double seconds) {
  const double end = GameTime::Now() + seconds;
  co_await Until([&] { return IsFree(name) || GameTime::Now() > end; });
  co_return IsFree(name) ? FindRoot(name) : nullptr;
}

static Task<std::vector<Object*>> GetTargets(std::string root, std::vector<std::string> paths) {
  constexpr double TO_COME = 5, TO_REST = 3;
  std::vector<Object*> targets;
  for (const std::string& path : paths) {
    // What is hidden in a window cannot be touched; cells of the board are there all the same.
    const auto find = [&]() -> Object* {
      const Object* top = GuideTargets::FindRoot(root);
      Object* target = top ? top->Find(path) : nullptr;
      return target && (target->IsActive() || !top->Get<WindowBase>()) ? target : nullptr;
    };
    double end = GameTime::UnscaledNow() + TO_COME;
    co_await Until([&] { return find() || GameTime::UnscaledNow() > end; });
    if (!find()) {
      if (const Object* top = GuideTargets::FindRoot(root); top && !top->Find(path))
        Log::Error("在{0}下没找到路径为{1}的物体", root, path);
      break;
    }
    end = GameTime::UnscaledNow() + TO_REST;
    co_await Until([&] { return !IsMoving(find()) || GameTime::UnscaledNow() > end; });
    targets.push_back(find());
  }
  co_await EndOfFrame();
  co_return targets;
}

Task<std::vector<Object*>> GuideTargets::ToClick() {
  const ::GuideCfg* step = GuideModule::Instance().GuideCfg();
  if (!step) co_return std::vector<Object*>();
  co_return co_await GetTargets(step->UIName, step->ClickPath);
}
Task<std::vector<Object*>> GuideTargets::ToMove() {
  const ::GuideCfg* step = GuideModule::Instance().GuideCfg();
  if (!step) co_return std::vector<Object*>();
  co_return co_await GetTargets(step->UIName, step->MovePath);
}
