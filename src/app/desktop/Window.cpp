#include "app/Window.h"

#include <SDL_timer.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <thread>

#include "app/Script.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "framework/TimeHelper.h"
#include "services/ranking/KVRaninSDK.h"
#include "start/GameManager.h"

const float GLIMPSE = .5f;

// Sixty frames a second. A slow machine leaves out a few pictures and then plays slower instead of jumping.
//
// In the pause between two frames the processor forgets the game, and the next one costs twice as much. So three are
// played together: while the picture of the first is seen, that of the second is drawn and that of the third is a list,
// and they wait for their turn. Where all has moved gently for a while, two share one picture. A finger that is down
// wants to be followed at once: then each frame is played in its own time.
//
// While the game is put aside or covered, it only looks now and then whether it is wanted again.
int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end) {
  std::signal(SIGPIPE, SIG_IGN);  // a launcher that read our log, or a server, may go; the game stays
  using Frames = std::chrono::duration<double, std::ratio<1, 60>>;
  constexpr Frames ONE{1}, MOST_LATE{4}, EARLY{.25};  // a display that waits for itself may be that much early
  constexpr int AHEAD = 2, A_WHILE = 30;              // frames
  constexpr int LOOK_AGAIN = 200;                     // milliseconds
  const auto now = [] { return Frames(std::chrono::steady_clock::now().time_since_epoch()); };
  Frames next = now();  // when the next picture is to be seen
  const auto play = [&] {
    Engine::Frame();
    script.BetweenFrames();
    next += ONE;
  };
  const auto sleep = [&](Frames until) {
    if (const Frames left = until - now(); left > EARLY) std::this_thread::sleep_for(left);
  };
  const GameManager& game = GameManager::Instance();
  bool isCalm = false;
  for (ReadInput(gpu); !game.IsLeaving() && !script.IsOver(); ReadInput(gpu)) {
    if (game.IsPaused()) {
      SDL_Delay(LOOK_AGAIN);
      next = now();
      continue;
    }
    TimeHelper::KeepUp(Device::Uptime());
    if (const Frames lost = now() - MOST_LATE - next; lost > Frames(0)) {
      next += lost;
      GameTime::Behind().seconds += std::chrono::duration<double>(lost).count();
    }
    for (; now() - next >= ONE; ++GameTime::Behind().pictures) play();
    const bool isTouched = Pointer::Count() > 0;
    if (isCalm && !isTouched) play();
    Frames seen = next;
    play();
    const DrawList& list = Engine::BuildDrawList();
    for (int ahead = isCalm || isTouched ? 0 : AHEAD; ahead > 0; --ahead) {
      gpu.Draw(list);
      const Frames turn = std::exchange(seen, next);
      play();
      Engine::BuildDrawList();
      sleep(turn);
      gpu.Show();  // some displays wait here, so the next frame was played before
    }
    isCalm = list.GentleFor() > A_WHILE;
    gpu.Draw(list);
    sleep(seen);
    gpu.Show();
    sleep(next);
  }
  return end();
}

// As long as a service is asked each frame lasts as it does for the player.
int PlayOffscreen(Script& script, std::function<void()> frame, std::function<int()> end) {
  while (!script.IsOver()) {
    if (Korvo::KVRaninSDK::IsWaiting()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
    frame();
  }
  return end();
}

void Restart(std::vector<std::string> words) {
  std::vector<char*> raw;
  for (std::string& word : words) raw.push_back(word.data());
  raw.push_back(nullptr);
  execv("/proc/self/exe", raw.data());
  throw Script::Failure("the game did not start anew");
}
