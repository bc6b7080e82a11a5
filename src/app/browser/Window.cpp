#include "app/Window.h"

#include <emscripten.h>
#include <emscripten/html5.h>

#include "app/Script.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Renderer.h"
#include "framework/TimeHelper.h"
#include "services/time/KVUTime.h"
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

// Browsers ask for no pictures of a page that is put aside, so it hears of that at once. Phones stop the clock of one
// that sleeps.
static EM_BOOL OnVisibility(int, const EmscriptenVisibilityChangeEvent* event, void* self) {
  ReadInput(static_cast<Play*>(self)->gpu);
  if (!event->hidden) Korvo::KVUTime::Instance().AskAgain();
  return false;
}
// Only while they tell of a touch do they open a keyboard or a page, and copy.
static EM_BOOL OnTouchEnd(int, const EmscriptenTouchEvent*, void* self) {
  ReadInput(static_cast<Play*>(self)->gpu);
  return false;
}

int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end) {
  auto* play = new Play{gpu, script, std::move(end), emscripten_get_now()};
  emscripten_set_visibilitychange_callback(play, false, OnVisibility);
  emscripten_set_touchend_callback("#canvas", play, false, OnTouchEnd);
  emscripten_set_main_loop_arg([](void* self) { static_cast<Play*>(self)->Picture(); }, play, 0, false);
  return 0;
}
