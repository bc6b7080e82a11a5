#include "app/Window.h"

#include <emscripten.h>

#include "app/Script.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Renderer.h"
#include "framework/TimeHelper.h"
#include "start/GameManager.h"

namespace {
struct Play {
  Gpu& gpu;
  Script& script;
  std::function<int()> end;
  double next;  // frame, in milliseconds

  void Picture() {
    constexpr double ONE = 1000. / 60, MOST_LATE = 4 * ONE, EARLY = .25 * ONE;
    ReadInput(gpu);
    const GameManager& game = GameManager::Instance();
    if (game.IsLeaving() || script.IsOver()) {
      emscripten_cancel_main_loop();
      end();
      return;
    }
    const double now = emscripten_get_now();
    if (game.IsPaused()) {
      next = now;
      return;
    }
    TimeHelper::KeepUp(Device::Uptime());
    if (const double lost = now - MOST_LATE - next; lost > 0) {
      next += lost;
      GameTime::Behind().seconds += lost / 1000;
    }
    if (now - next < -EARLY) return;
    for (; now - next >= -EARLY; next += ONE) {
      Engine::Frame();
      script.BetweenFrames();
    }
    gpu.Draw(Engine::BuildDrawList());
    gpu.Show();
  }
};
}  // namespace

int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end) {
  auto* play = new Play{gpu, script, std::move(end), emscripten_get_now()};
  emscripten_set_main_loop_arg([](void* self) { static_cast<Play*>(self)->Picture(); }, play, 0, false);
  return 0;
}
