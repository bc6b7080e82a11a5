#include <SDL.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <random>
#include <thread>

#include "app/Compare.h"
#include "app/Complaints.h"
#include "app/Desktop.h"
#include "app/Options.h"
#include "app/Script.h"
#include "app/ShowScene.h"
#include "app/Statistics.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Pointer.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Sound.h"
#include "engine/Store.h"
#include "engine/Template.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "services/actions/KorvoSDK.h"
#include "services/native/StandIn.h"
#include "services/ranking/KVRaninSDK.h"
#include "services/time/KVUTimeClient.h"
#include "start/GameManager.h"
#include "start/UILoading.h"
#include "start/UpdateAA.h"

namespace {
constexpr float GLIMPSE = .5f;  // seconds for which our picture is seen, however fast the game is there

int Fail(const std::string& message) {
  std::fprintf(stderr, "%s\n", message.c_str());
  return 1;
}

// Empty if the system names no place.
std::string DefaultData() {
  char* path = SDL_GetPrefPath("Hearthwall", "Hearthwall");
  const std::string folder = path ? path : "";
  SDL_free(path);
  return folder;
}

void ReadInput(Gpu& gpu) {
  GameManager& game = GameManager::Instance();
  Input::Poll([&](Input::EWindow what) {
    switch (what) {
      case Input::EWindow::Close: game.Quit(); break;
      case Input::EWindow::Hidden: game.OnApplicationPause(true); break;
      case Input::EWindow::Shown: game.OnApplicationPause(false); break;
      case Input::EWindow::FocusLost: game.OnApplicationFocus(false); break;
      case Input::EWindow::FocusGained: game.OnApplicationFocus(true); break;
      case Input::EWindow::Uncovered: gpu.ShowAnew(); break;
      case Input::EWindow::GraphicsLost: gpu.Restore(); break;
      case Input::EWindow::Help: Korvo::KorvoSDK::KestroOpenGM(); break;
      default: break;
    }
  });
}

Task<> ShowAlone(std::string scene) {
  if (co_await GameManager::Instance().LoadAssets()) ShowScene(scene);
}

// Sixty frames a second. A slow machine leaves out a few pictures and then plays slower instead of jumping.
//
// In the pause between two frames the processor forgets the game, and the next one costs twice as much. So three are
// played together: while the picture of the first is seen, that of the second is drawn and that of the third is a list,
// and they wait for their turn. Where all has moved gently for a while, two share one picture. A finger that is down
// wants to be followed at once: then each frame is played in its own time.
//
// While the game is put aside or covered, it only looks now and then whether it is wanted again.
void PlayInWindow(Gpu& gpu, Script& script) {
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
}

// Frames follow each other at once, but as long as a service is asked each lasts as it does for the player.
void PlayOffscreen(Script& script, Statistics* statistics) {
  while (!script.IsOver()) {
    if (Korvo::KVRaninSDK::IsWaiting()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
    if (statistics)
      statistics->MeasureFrame();
    else
      Engine::Frame();
    script.BetweenFrames();
  }
}

// Empty on success.
std::string TakePicture(Gpu& gpu, const std::string& folder, const std::string& name) {
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  if (!gpu.IsOpen())
    if (std::string problem = gpu.Open({.title = "", .pixels = Screen::Window(), .offscreen = true}); !problem.empty())
      return problem;
  return gpu.SavePicture(Engine::BuildDrawList(), (std::filesystem::path(folder) / (name + ".png")).string());
}

// Those that the script compares with lie in a folder beside it that is called like it.
std::string MatchPicture(Gpu& gpu, const Options& options, const std::string& name) {
  if (std::string problem = TakePicture(gpu, options.shots, name); !problem.empty()) return problem;
  const std::string file = name + ".png", taken = (std::filesystem::path(options.shots) / file).string();
  const std::string kept = (std::filesystem::path(options.script).replace_extension() / file).string();
  return options.renew ? KeepPicture(taken, kept) : ComparePictures(taken, kept);
}

// The process is replaced as it stands: nothing is closed, flushed or told. Its calendar goes on, and so does luck, or
// each evening would be like the one before.
void Restart(std::vector<std::string> arguments, int line) {
  arguments.insert(arguments.end(), {"--script-line", std::to_string(line), "--script-time",
                                     fmt::format("{:.0f}", TimeHelper::GetTimeStamp()), "--seed",
                                     std::to_string(Random::Rules().Next() | 1u)});
  std::vector<char*> raw;
  for (std::string& word : arguments) raw.push_back(word.data());
  raw.push_back(nullptr);
  execv("/proc/self/exe", raw.data());
  throw Script::Failure("the game did not start anew");
}

// What scripts do to a game is no business of the player's own one. The number of the process outlives a kill.
class OwnFolder {
 public:
  explicit OwnFolder(bool isFresh)
      : _path(std::filesystem::temp_directory_path(_problem) / fmt::format("hearthwall-{}", getpid())) {
    if (isFresh && !_problem) std::filesystem::remove_all(_path, _problem);
  }
  ~OwnFolder() {
    GameStore().Close();
    std::filesystem::remove_all(_path, _problem);
  }
  std::string Path() const { return _problem ? "" : _path.string(); }

 private:
  std::error_code _problem;
  const std::filesystem::path _path;
};
}  // namespace

int main(int count, char** arguments) {
  Options options;
  if (std::string problem = ReadOptions(count, arguments, options); !problem.empty())
    return Fail(problem + "\n\n" + USAGE);
  if (std::string problem = GamePack().Open(options.pack); !problem.empty()) return Fail(problem);
  Engine::LoadContent();
  GameManager::Instance();
  if (options.check) {
    std::vector<std::string> problems = CheckTemplates();
    return problems.empty() ? 0 : 1;
  }

  Script script;
  std::optional<OwnFolder> own;
  if (!options.script.empty()) {
    if (std::string problem = script.Load(options.script); !problem.empty()) return Fail(problem);
    Complaints::Listen();
    if (options.data.empty()) {
      options.data = own.emplace(options.scriptLine == 0).Path();
      if (options.data.empty()) return Fail("There is no folder for temporary files: is TMPDIR right?");
    }
  }
  if (options.data.empty()) options.data = DefaultData();
  if (options.data.empty()) return Fail("There is no home folder for the saved game: name another one with --data.");
  if (std::string problem = GameStore().Open(options.data); !problem.empty()) return Fail(problem);
  if (options.scriptTime > 0) Device::SetTime(options.scriptTime);
  Random::Seed(options.seed ? options.seed : std::random_device{}());

  Gpu gpu;
  if (options.offscreen) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // nobody reads events there, so Ctrl+C just ends it
  } else {
    if (std::string problem = gpu.Open({.title = "Hearthwall", .pixels = options.pixels}); !problem.empty())
      return Fail(problem);
    if (std::string problem = Sound::Open(); !problem.empty()) Log::Info("{0}", problem);
  }
  Screen::SetWindow(options.pixels);

  ConnectDesktop();
  Korvo::StandIn& phone = Korvo::StandIn::Instance();
  phone.isDebug = options.tester;
  phone.archive.path = (std::filesystem::path(options.data) / "archive.json").string();
  if (!options.offscreen) phone.openLink = Device::OpenPage;
  if (options.script.empty()) Korvo::KVUTimeClient::Instance().Connect(options.clock);
  Korvo::KVRaninSDK::Instance().Connect(options.ranking, options.authority);
  UpdateAA::Catalogue = options.updates;
  UpdateAA::Folder = (std::filesystem::path(options.data) / "content").string();
  if (options.scene.empty())
    UILoading::Show(options.script.empty() ? GLIMPSE : 0);
  else
    Start(Life::Forever(), ShowAlone(options.scene));

  Statistics statistics;
  if (!options.script.empty())
    script.Start({.shoot = [&](const std::string& name) { return TakePicture(gpu, options.shots, name); },
                  .match = [&](const std::string& name) { return MatchPicture(gpu, options, name); },
                  .kill =
                      [&](int line) {
                        Restart({arguments, arguments + count}, line);
                      },
                  .measure = [&] { statistics.Begin(); }},
                 options.scriptLine);

  if (options.offscreen)
    PlayOffscreen(script, options.stats.empty() ? nullptr : &statistics);
  else
    PlayInWindow(gpu, script);
  Korvo::KVRaninSDK::HangUp();

  if (!script.Problem().empty()) {
    std::string problem = TakePicture(gpu, options.shots, "failure");
    return Fail(script.Problem() + (problem.empty() ? ", see failure.png in " + options.shots : "\n" + problem));
  }
  GameManager::Instance().OnApplicationQuit();
  if (!options.stats.empty())
    if (std::string problem = statistics.Write(options.stats); !problem.empty()) return Fail(problem);
  Sound::Close();
  GameStore().Close();
  const std::string complaints = Complaints::Rest();
  return complaints.empty() ? 0 : Fail("The script did not expect this in the log:\n" + complaints);
}
