#include "app/Window.h"

#include <emscripten/html5.h>
#include <fmt/ranges.h>

#include "app/Script.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Pack.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/browser/SpareTime.h"
#include "framework/TimeHelper.h"
#include "services/ranking/KVRaninSDK.h"
#include "services/time/KVUTime.h"
#include "start/GameManager.h"

extern "C" void RestartPage(const char* words);  // a line each
extern "C" void EndPage(int code);
extern "C" void Uncover();

namespace {
bool isRestarting = false;  // nothing happens any more

// Browsers ask for no pictures of a page that is put aside, so it hears of that at once. Phones stop the clock of one
// that sleeps.
EM_BOOL OnVisibility(int, const EmscriptenVisibilityChangeEvent* event, void* self) {
  ReadInput(*static_cast<Gpu*>(self));
  if (!event->hidden) Korvo::KVUTime::Instance().AskAgain();
  return false;
}
// Only while they tell of a touch do they open a keyboard or a page, and copy.
EM_BOOL OnTouchEnd(int, const EmscriptenTouchEvent*, void* self) {
  ReadInput(*static_cast<Gpu*>(self));
  return false;
}
// A finger that the system takes for a gesture of its own was no tap.
EM_BOOL OnTouchCancel(int, const EmscriptenTouchEvent*, void* self) {
  ReadInput(*static_cast<Gpu*>(self));
  Pointer::CancelAll();
  return false;
}

// The browser asks for a picture whenever its display wants one, 60, 90 or 120 times a second, and never while the page
// is hidden. A frame lasts 1/60 s in any case. A slow phone leaves out a few pictures and then plays slower instead of
// jumping. Where all has moved gently for a while, two frames share one picture.
struct Page {
  Gpu& gpu;
  Script& script;
  std::function<int()> end;
  double next = emscripten_get_now();  // when the next frame is to be seen, in milliseconds
  bool isCalm = false, isLost = false;
  bool isCovered = true;  // by the page, which looks like the loading picture
  double cost = 0;        // of the last picture
  bool isWorking = false;

  static constexpr double WORK = 8;  // milliseconds that may go by before the browser has the thread back

  // Never within a picture, which the player would see later. It goes on however seldom the graphics ask for one.
  void Work() {
    isWorking = !isRestarting && SpareTime::Spend(WORK - cost);
    if (isWorking) emscripten_async_call([](void* self) { static_cast<Page*>(self)->Work(); }, this, WORK);
  }

  // False after the last one.
  bool Picture(double time) {
    constexpr double ONE = 1000. / 60, MOST_LATE = 4 * ONE, EARLY = .25 * ONE;
    constexpr int A_WHILE = 30;
    constexpr double A_MOMENT = 1;  // in seconds; then the loading picture has something to say
    const double start = emscripten_get_now();
    ReadInput(gpu);
    const GameManager& game = GameManager::Instance();
    if (isRestarting) return false;
    if (game.IsLeaving() || script.IsOver()) {
      EndPage(end());
      return false;
    }
    if (game.IsPaused()) {
      next = time;
      return true;
    }
    TimeHelper::KeepUp(start / 1000);
    if (const double lost = time - MOST_LATE - next; lost > 0) {
      next += lost;
      GameTime::Behind().seconds += lost / 1000;
    }
    const double shared = isCalm && Pointer::Count() == 0 ? ONE : 0;
    if (time - next >= shared - EARLY) {
      for (; time - next >= -EARLY; next += ONE) {
        Engine::Frame();
        script.BetweenFrames();
      }
      const DrawList& list = Engine::BuildDrawList();
      isCalm = list.GentleFor() > A_WHILE;
      // The loading picture needs pages that nobody sees any more a moment later.
      if (isCovered && !game.IsInit() && GameTime::UnscaledNow() < A_MOMENT) return true;
      if (!isLost) gpu.Draw(list);  // the browser shows it by itself
      if (std::exchange(isCovered, false)) Uncover();
    }
    if (!SpareTime::IsWanted()) return true;
    cost = emscripten_get_now() - start;
    if (!std::exchange(isWorking, true))
      emscripten_async_call([](void* self) { static_cast<Page*>(self)->Work(); }, this, 0);
    return true;
  }

  void Listen() {
    emscripten_set_visibilitychange_callback(&gpu, false, OnVisibility);
    emscripten_set_touchend_callback("#canvas", &gpu, false, OnTouchEnd);
    // Before the canvas hears of it, where it counts as lifted.
    emscripten_set_touchcancel_callback(EMSCRIPTEN_EVENT_TARGET_DOCUMENT, &gpu, true, OnTouchCancel);
    emscripten_set_resize_callback(EMSCRIPTEN_EVENT_TARGET_WINDOW, this, false,
                                   [](int, const EmscriptenUiEvent*, void* self) -> EM_BOOL {
                                     static_cast<Page*>(self)->gpu.ShowAnew();  // the canvas has lost its picture
                                     return false;
                                   });
    emscripten_set_webglcontextlost_callback("#canvas", this, false, [](int, const void*, void* self) -> EM_BOOL {
      static_cast<Page*>(self)->isLost = true;
      return true;  // it may come back
    });
    emscripten_set_webglcontextrestored_callback("#canvas", this, false, [](int, const void*, void* self) -> EM_BOOL {
      static_cast<Page*>(self)->isLost = false;
      static_cast<Page*>(self)->gpu.Restore();
      return true;
    });
  }
};
}  // namespace

const float GLIMPSE = 0;

// The page asks which part of the pack to fetch next, and tells between two frames that it is there.
static std::string nextPart;
extern "C" EMSCRIPTEN_KEEPALIVE const char* NextPart() { return (nextPart = Engine::NextPart()).c_str(); }
extern "C" EMSCRIPTEN_KEEPALIVE void PartIsHere() {
  if (std::string problem = Engine::AddContent(nextPart); !problem.empty()) Log::Error("{0}", problem);
}

int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end) {
  auto* page = new Page{gpu, script, std::move(end)};
  page->Listen();
  emscripten_request_animation_frame_loop(
      [](double time, void* self) -> EM_BOOL { return static_cast<Page*>(self)->Picture(time); }, page);
  return 0;
}

int PlayOffscreen(Script& script, std::function<void()> frame, std::function<int()> end) {
  Uncover();
  struct Game {
    Script& script;
    std::function<void()> frame;
    std::function<int()> end;
  };
  constexpr double FRAME = 1000. / 60, AT_ONCE = 200;
  emscripten_set_timeout_loop(
      [](double, void* self) -> EM_BOOL {
        auto& [script, frame, end] = *static_cast<Game*>(self);
        if (!GamePack().NextPart().empty()) return true;  // a desktop has all from the first frame on
        const double start = emscripten_get_now();
        while (!isRestarting && !script.IsOver()) {
          frame();
          SpareTime::Spend(0);
          // As long as a service is asked each frame lasts as it does for the player.
          if (Korvo::KVRaninSDK::IsWaiting() || emscripten_get_now() - start > AT_ONCE) return true;
        }
        if (!isRestarting) EndPage(end());
        return false;
      },
      FRAME, new Game{script, std::move(frame), std::move(end)});
  return 0;
}

void Restart(std::vector<std::string> words) {
  isRestarting = true;
  RestartPage(fmt::format("{}", fmt::join(words.begin() + 1, words.end(), "\n")).c_str());
}
