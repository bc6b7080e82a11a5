#include <SDL.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <random>

#include "app/Compare.h"
#include "app/Complaints.h"
#include "app/Desktop.h"
#include "app/Options.h"
#include "app/Script.h"
#include "app/ShowScene.h"
#include "app/Statistics.h"
#include "app/Window.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Log.h"
#include "engine/Pack.h"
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

Task<> ShowAlone(std::string scene) {
  if (co_await GameManager::Instance().LoadAssets()) ShowScene(scene);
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

// The calendar goes on, and so does luck, or each evening would be like the one before.
void Kill(std::vector<std::string> words, int line) {
  words.insert(words.end(), {"--script-line", std::to_string(line), "--script-time",
                             fmt::format("{:.0f}", TimeHelper::GetTimeStamp()), "--seed",
                             std::to_string(Random::Rules().Next() | 1u)});
  Restart(std::move(words));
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

// What lives as long as the game, which is longer than main in a browser.
struct Program {
  Options options = {};
  Script script = {};
  std::optional<OwnFolder> own = {};
  Gpu gpu = {};
  Statistics statistics = {};
};

// The script, if there is one, and the saved game. Empty on success.
std::string OpenGame(Program& program) {
  auto& [options, script, own, gpu, statistics] = program;
  if (!options.script.empty()) {
    if (std::string problem = script.Load(options.script); !problem.empty()) return problem;
    Complaints::Listen();
    if (options.data.empty()) options.data = own.emplace(options.scriptLine == 0).Path();
    if (options.data.empty()) return "There is no folder for temporary files: is TMPDIR right?";
  }
  if (options.data.empty()) options.data = DefaultData();
  if (options.data.empty()) return "There is no home folder for the saved game: name another one with --data.";
  return GameStore().Open(options.data);
}

// What lies around the game: the phone that stands in for one, and services of the network.
void Connect(const Options& options) {
  ConnectDesktop();
  Korvo::StandIn& phone = Korvo::StandIn::Instance();
  phone.isDebug = options.tester;
  phone.archive.path = (std::filesystem::path(options.data) / "archive.json").string();
  if (!options.offscreen) phone.openLink = Device::OpenPage;
  if (options.script.empty()) Korvo::KVUTimeClient::Instance().Connect(options.clock);
  Korvo::KVRaninSDK::Instance().Connect(options.ranking, options.authority);
  UpdateAA::Catalogue = options.updates;
  UpdateAA::Folder = (std::filesystem::path(options.data) / "content").string();
}

int End(Program& program) {
  auto& [options, script, own, gpu, statistics] = program;
  Tasks::Clear();  // nobody waits for an answer any more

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
}  // namespace

int main(int count, char** arguments) {
  const auto program = std::make_shared<Program>();
  auto& [options, script, own, gpu, statistics] = *program;
  if (std::string problem = ReadOptions(count, arguments, options); !problem.empty())
    return Fail(problem + "\n\n" + USAGE);
  if (std::string problem = GamePack().Open(options.pack); !problem.empty()) return Fail(problem);
  Engine::LoadContent();
  GameManager::Instance();
  if (options.check) {
    std::vector<std::string> problems = CheckTemplates();
    return problems.empty() ? 0 : 1;
  }

  if (std::string problem = OpenGame(*program); !problem.empty()) return Fail(problem);
  if (options.scriptTime > 0) Device::SetTime(options.scriptTime);
  Random::Seed(options.seed ? options.seed : std::random_device{}());

  if (options.offscreen) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // nobody reads events there, so Ctrl+C just ends it
  } else {
    if (std::string problem = gpu.Open({.title = "Hearthwall", .pixels = options.pixels}); !problem.empty())
      return Fail(problem);
    if (std::string problem = Sound::Open(); !problem.empty()) Log::Info("{0}", problem);
  }
  Screen::SetWindow(options.pixels);
  Screen::SetUnsafe(Device::Unsafe());

  Connect(options);
  if (options.scene.empty())
    UILoading::Show(options.script.empty() ? GLIMPSE : 0);
  else
    Start(Life::Forever(), ShowAlone(options.scene));

  if (!options.script.empty())
    script.Start(
        {.shoot = [&](const std::string& name) { return TakePicture(gpu, options.shots, name); },
         .match = [&](const std::string& name) { return MatchPicture(gpu, options, name); },
         .kill = [words = std::vector<std::string>(arguments, arguments + count)](int line) { Kill(words, line); },
         .measure = [&] { statistics.Begin(); }},
        options.scriptLine);

  const auto end = [program] { return End(*program); };
  if (!options.offscreen) return PlayInWindow(gpu, script, end);
  const auto frame = [&, isMeasured = !options.stats.empty()] {
    isMeasured ? statistics.MeasureFrame() : Engine::Frame();
    script.BetweenFrames();
  };
  return PlayOffscreen(script, frame, end);
}
