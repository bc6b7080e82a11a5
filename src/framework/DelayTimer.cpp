#include "framework/DelayTimer.h"

#include "engine/Time.h"
#include "framework/GameEvents.h"

DelayTimer::DelayTimer() {
  GlobalEvent::AddEvent<EGameEvent::Update>(_life, [this] { OnUpdate(); });
}

int DelayTimer::Add(const Life& owner, float delay, bool unscale, std::function<void()> action) {
  DelayTimer& timer = Instance();
  const double now = unscale ? GameTime::UnscaledNow() : GameTime::Now();
  timer._listDelays.push_back({timer._count, owner.Now(), now + delay, unscale, std::move(action)});
  return timer._count++;
}

void DelayTimer::Remove(int id) {
  std::erase_if(Instance()._listDelays, [id](const DelayAction& delay) { return delay.id == id; });
}

void DelayTimer::OnUpdate() {
  // From the end, since actions add others there, which wait for the next frame. They may also remove some.
  for (std::size_t i = _listDelays.size(); i-- > 0;) {
    if (i >= _listDelays.size()) continue;
    const DelayAction& delay = _listDelays[i];
    const bool isAlive = delay.owner.Alive();
    if (isAlive && (delay.unscale ? GameTime::UnscaledNow() : GameTime::Now()) <= delay.time) continue;
    const std::function<void()> action = std::move(_listDelays[i].action);
    _listDelays.erase(_listDelays.begin() + static_cast<std::ptrdiff_t>(i));
    if (isAlive && action) action();
  }
}
