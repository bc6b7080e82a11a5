#include "framework/EffectManager.h"

#include "engine/Clips.h"
#include "engine/Line.h"
#include "engine/ObjectPool.h"
#include "engine/Particles.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/FloatNumber.h"
#include "framework/Geometry.h"
#include "framework/ObjectUtil.h"
#include "framework/UIExtension.h"
#include "framework/UIManager.h"

namespace {
double Now(bool unscaled) { return unscaled ? GameTime::UnscaledNow() : GameTime::Now(); }

// In a pause as well, or as drawn.
template <class... T>
void SetUnscaled(const Object& effect, const Object& drawn, bool always) {
  const auto set = [&]<class C>(C*) {
    std::vector<C*> own, sample;
    effect.CollectBelow(own);
    drawn.CollectBelow(sample);
    for (std::size_t i = 0; i < own.size(); ++i)
      own[i]->unscaled = always || (i < sample.size() && sample[i]->unscaled);
  };
  (set(static_cast<T*>(nullptr)), ...);
}

// From the start at another place. Sparks that fly already stay where they are: blows follow each other quickly.
void Restart(const Object& effect, const Affine& was, const Affine& is) {
  for (const auto& component : effect.Components()) {
    if (auto* particles = dynamic_cast<Particles*>(component.get())) {
      particles->Replay(was, is);
    } else if (component->IsEnabled()) {
      component->SetEnabled(false);
      component->SetEnabled(true);
    }
  }
  for (const Object* child : effect.Children()) Restart(*child, was, is);
}
}  // namespace

void EffectManager::OnLateFrame() {
  for (std::size_t i = _listUse.size(); i-- > 0;) {
    const EffectUseItem item = _listUse[i];
    if (item.effect && (item.dontDestroy || Now(item.unscaleTime) <= item.endTime)) continue;
    _listUse.erase(_listUse.begin() + static_cast<std::ptrdiff_t>(i));
    FreeEffect(item.effect.Get());
  }
  if (GameTime::Now() < _nextSweep) return;
  _nextSweep = GameTime::Now() + SWEEP;
  ObjectPool::ClearIdle(GameTime::Now() - IDLE_TIME);
}

Object* EffectManager::GetEffect(std::string_view name, Object* root) {
  Object* effect = ObjectPool::Get(name, root);
  if (effect) effect->rotation = 0;
  return effect;
}
void EffectManager::FreeEffect(Object* effect) { ObjectPool::Release(effect); }

Object* EffectManager::Play(std::string_view name, Object* root, const EffectPlay& play,
                            const std::function<void(Object*)>& place) {
  const double now = Now(play.unscaleTime);
  Object* effect = nullptr;
  Affine was;
  for (std::size_t i = play.isRepeat ? _listUse.size() : 0; i-- > 0;) {
    const EffectUseItem& item = _listUse[i];
    if (!item.effect || item.effect->Name() != name) continue;
    if (now < item.startTime + play.interval) return nullptr;
    effect = item.effect.Get();
    was = effect->World();
    _listUse.erase(_listUse.begin() + static_cast<std::ptrdiff_t>(i));
    break;
  }
  const bool isAgain = effect != nullptr;
  if (isAgain)
    effect->SetParent(root);
  else
    effect = ObjectPool::Get(name, root, 1, false);
  if (!effect) return nullptr;
  const Object& drawn = *FindPrototype(name);
  effect->sorting = drawn.sorting;
  effect->order = play.order ? static_cast<std::int16_t>(play.order) : drawn.order;
  effect->scale = {play.scale, play.scale};
  effect->rotation = play.rotation;
  place(effect);
  if (_unscaled.erase(effect) || play.unscaleTime)
    SetUnscaled<Clips, Particles, Trail>(*effect, drawn, play.unscaleTime);
  if (play.unscaleTime) _unscaled.insert(effect);
  if (isAgain) Restart(*effect, was, effect->World());
  effect->SetActive(true);
  _listUse.push_back({effect, now, now + play.duration, play.unscaleTime, play.dontDestroy});
  return effect;
}

Object* EffectManager::PlayEffect(std::string_view name, Object* root, glm::vec2 localPos, const EffectPlay& play) {
  return Instance().Play(name, root, play, [&](Object* effect) { effect->position = localPos; });
}
Object* EffectManager::PlayWorldEffect(std::string_view name, Object* root, glm::vec2 worldPos,
                                       const EffectPlay& play) {
  EffectManager& self = Instance();
  if (self._listUse.size() > MOST_IN_WORLD) return nullptr;
  return self.Play(name, root, play, [&](Object* effect) { effect->SetWorldPosition(worldPos); });
}
Object* EffectManager::PlayEffect(std::string_view name, EWindowLayer layer, glm::vec2 worldPos,
                                  const EffectPlay& play) {
  return Instance().Play(name, UIManager::Layer(layer), play, [&](Object* effect) {
    effect->SetWorldPosition(worldPos);
    effect->sorting = SortingOf("Default");
    effect->order = static_cast<std::int16_t>(UIManager::GetMaxOrder(layer) + 1);
  });
}

Object* EffectManager::PlayLayerEffect(std::string_view name, glm::vec2 pos, float duration, EWindowLayer layer,
                                       bool unscaleTime) {
  const glm::vec2 place = UIManager::Layer(layer)->ToWorld(pos);
  return PlayEffect(name, layer, place, {.duration = duration, .unscaleTime = unscaleTime});
}

// ---- moving parts

Object* EffectManager::PlaySkeleton(std::string_view name, std::string_view anim, Object* root, glm::vec2 localPos,
                                    const EffectPlay& play, bool isFlip, bool loop) {
  Object* effect = nullptr;
  if (play.isRepeat) {
    auto& all = Instance()._listUse;
    const auto found = std::find_if(all.rbegin(), all.rend(), [name](const EffectUseItem& item) {
      return item.effect && item.effect->Name() == name;
    });
    if (found == all.rend()) return nullptr;
    effect = found->effect.Get();
    found->endTime = Now(found->unscaleTime) + play.duration;
    effect->SetParent(root);
    effect->position = localPos;
  } else {
    effect = PlayEffect(name, root, localPos, play);
  }
  SetSkeleton(effect, anim, isFlip, play.unscaleTime, loop);
  return effect;
}
Object* EffectManager::PlaySkeleton(std::string_view name, std::string_view anim, glm::vec2 pos, float duration,
                                    EWindowLayer layer) {
  Object* effect = PlayEffect(name, layer, pos, {.duration = duration, .unscaleTime = true});
  SetSkeleton(effect, anim, false, true, false);
  return effect;
}

void EffectManager::SetSkeleton(Object* obj, std::string_view anim, bool isFlip, bool unscaleTime, bool isLoop) {
  Clips* clips = obj ? obj->GetBelow<Clips>() : nullptr;
  if (!clips) return;
  clips->unscaled = unscaleTime;
  clips->object->scale = {isFlip ? -1 : 1, 1};
  if (clips->Has(anim)) clips->Play(anim, isLoop, false);
}
void EffectManager::RestartParticle(Object* obj, bool unscaleTime) { Util::RestartParticle(obj, unscaleTime); }
void EffectManager::RestartSkeleton(Object* obj, bool unscaleTime) {
  for (Clips* clips : Util::GetAllComponents<Clips>(obj)) {
    clips->unscaled = unscaleTime;
    clips->Restart();
  }
}

// ---- flights

namespace {
// The flight ends it, unless it stays; the clock only sees to it that none is forgotten.
EffectPlay Until(const EffectFlight& flight) {
  constexpr float LATE = .1f;
  return {.duration = flight.delay + flight.duration + std::max(flight.stay, LATE),
          .unscaleTime = flight.unscaleTime,
          .order = flight.order};
}

Tween WayOf(Object* effect, glm::vec2 to, const EffectFlight& flight) {
  const glm::vec2 from = effect->WorldPosition(), way = to - from;
  if (flight.isAside) {
    const float side = Random::Looks().Float(-.2f, .2f);
    const glm::vec2 control = (from + to) * .5f + .3f * way + side * glm::vec2{way.y, -way.x};
    return Tween::Bezier(effect, control, control, to);
  }
  if (!flight.isRand) return Tween::MoveWorld(effect, to);
  std::vector<glm::vec2> path = Util::GenerateRandomPath(from, to);
  if (const Camera* camera = Camera::Of(*effect)) {  // nobody should lose sight of it
    constexpr float MARGIN = 70;
    const glm::vec2 turn = camera->ToScreen(path.front());
    path.front() = camera->ToWorld(glm::clamp(turn, glm::vec2{MARGIN}, Screen::Size() - MARGIN));
  }
  return Tween::Path(effect, std::move(path));
}
}  // namespace

Object* EffectManager::Fly(Object* effect, glm::vec2 to, const EffectFlight& flight) {
  if (!effect) return nullptr;
  Tween way = WayOf(effect, to, flight);
  way.For(flight.duration).After(flight.delay).Ease(flight.ease);
  if (flight.unscaleTime) way.Unscaled();
  way.OnDone([effect, isOver = flight.stay <= 0, counter = flight.counter] {
    if (isOver) FreeEffect(effect);
    if (!counter) return;
    UIExtension::Swell(counter.Get(), {.2f, .2f}, .2f);
  });
  return effect;
}

Object* EffectManager::PlaySceneFlyEffect(std::string_view name, Object* root, glm::vec2 from, glm::vec2 to,
                                          const EffectFlight& flight) {
  const auto place = [&](Object* effect) { effect->SetWorldPosition(from); };
  return Fly(Instance().Play(name, root, Until(flight), place), to, flight);
}
Object* EffectManager::PlayFlyEffect(std::string_view name, EWindowLayer layer, glm::vec2 from, glm::vec2 to,
                                     const EffectFlight& flight) {
  return Fly(PlayEffect(name, layer, from, Until(flight)), to, flight);
}

Object* EffectManager::PlayFloatNumber(std::string_view num, std::string_view icon, EWindowLayer layer,
                                       glm::vec2 worldPos, const EffectPlay& play) {
  Object* effect = PlayEffect("FloatNumber", layer, worldPos, play);
  if (effect) effect->Get<FloatNumber>()->Show(num, icon);
  return effect;
}

void EffectManager::ClearUsing() {
  auto& all = Instance()._listUse;
  const auto kept = std::stable_partition(all.begin(), all.end(), [](const EffectUseItem& i) { return i.dontDestroy; });
  const std::vector<EffectUseItem> over(kept, all.end());
  all.erase(kept, all.end());
  for (const EffectUseItem& item : over) FreeEffect(item.effect.Get());
}

EXPORT_CLASS(EffectManager)
