// Lets the simple player fight the real levels, to weigh them:
//   build/release/arena                      every level of the first chapter, 300 battles for each style, as a table
//   build/release/arena 5 8                  these levels
//   build/release/arena --battles 50 --style careful 5
// Every battle is a process of its own, begun from the same state with its own seed, so a crash is counted and told.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <thread>

#include "balance/Model.h"
#include "battle/AutoPlayer.h"
#include "battle/controller/BattleModeBase.h"
#include "battle/core/ActorHome.h"
#include "battle/core/BattleManager.h"
#include "config/ConfigLoader.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Random.h"
#include "framework/TimeHelper.h"
#include "player/LevelModule.h"
#include "start/GameManager.h"
#include "start/modules.h"

namespace {
const struct Style {
  const char* name;
  AutoStyle play;
  bool grows = true;
} STYLES[] = {{"careful", {}},
              {"never merges", {.merges = false}},
              {"takes the first card", {.cards = AutoStyle::First}},
              {"takes no cards", {.cards = AutoStyle::None}},
              {"never rerolls", {.rerolls = false}},
              {"careful, but never grew", {}, false}};

enum Outcome { Won, Lost, Hung, Crashed, Complained, OUTCOMES };
bool hasComplained = false;

Outcome Fight(int level, const Style& style, std::uint64_t seed) {
  Log::SetEnabled(false);
  Log::Listen([](Log::Level line, std::string_view text) {
    if (line != Log::Level::Info && !std::exchange(hasComplained, true))
      std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    return true;
  });
  TimeHelper::Init();
  StartPlayerModules();
  BattleManager::Init();
  GameManager::Instance().SetInit(true);
  for (int before = 1; before < level; ++before) LevelModule::Instance().PassLevel(true, before, 1, 1, false);
  Random::Seed(seed);
  BattleManager::Start(EBattleType::Main, level);
  AutoStyle play = style.play;
  play.power = style.grows ? static_cast<float>(Balance::Power(level)) : 1;
  Start(Life::Forever(), AutoPlay(0, play));
  constexpr int MINUTES = 60;
  for (int frame = 0; frame < MINUTES * 3600; ++frame) {
    Engine::Frame();
    if (BattleManager::State() != EBattleState::Settle) continue;
    if (hasComplained) return Complained;
    return BattleManager::Home() && BattleManager::Home()->IsAlive() ? Won : Lost;
  }
  return Hung;
}

struct Count {
  int of[OUTCOMES] = {};
};

Count FightAll(int level, const Style& style, int battles) {
  Count count;
  int running = 0, begun = 0;
  const int cores = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
  while (begun < battles || running > 0) {
    while (begun < battles && running < cores) {
      const pid_t child = fork();
      if (child == 0) _exit(Fight(level, style, static_cast<std::uint64_t>(begun + 1)));
      ++begun, ++running;
    }
    int status = 0;
    wait(&status);
    --running;
    ++count.of[WIFEXITED(status) && WEXITSTATUS(status) < OUTCOMES ? WEXITSTATUS(status) : Crashed];
  }
  return count;
}
}  // namespace

int main(int count, char** arguments) {
  int battles = 300;
  std::string only;
  std::vector<int> levels;
  for (int i = 1; i < count; ++i) {
    const std::string word = arguments[i];
    int number = 0;
    if (word == "--style" && i + 1 < count)
      only = arguments[++i];
    else if (word == "--battles" && i + 1 < count && ParseInt(arguments[i + 1], battles))
      ++i;
    else if (ParseInt(word, number))
      levels.push_back(number);
    else
      return std::fprintf(stderr, "arena [--battles N] [--style NAME] [LEVEL ...]\n"), 2;
  }
  if (levels.empty())
    for (int level = 1; level <= 10; ++level) levels.push_back(level);

  const std::string pack =
      std::string(arguments[0]).substr(0, std::string(arguments[0]).rfind('/') + 1) + "hearthwall.pack";
  if (std::string problem = GamePack().Open(pack); !problem.empty())
    return std::fprintf(stderr, "%s\n", problem.c_str()), 1;
  Engine::LoadContent();
  GameManager::Instance();
  ConfigLoader::Instance().Load();
  while (ConfigLoader::Instance().GetProgress() < 1) Engine::Frame();

  std::printf("| wins in 100 |");
  for (int level : levels) std::printf(" %d |", level);
  std::printf("\n|---|");
  for (std::size_t i = 0; i < levels.size(); ++i) std::printf("---|");
  int failures = 0;
  for (const Style& style : STYLES) {
    if (!only.empty() && only != style.name) continue;
    std::printf("\n| %s |", style.name);
    for (int level : levels) {
      std::fflush(stdout);
      const Count result = FightAll(level, style, battles);
      std::printf(" %d |", static_cast<int>(std::lround(100. * result.of[Won] / battles)));
      const int failed = result.of[Hung] + result.of[Crashed] + result.of[Complained];
      if (failed)
        std::fprintf(stderr, "level %d: %d hung, %d crashed, %d complained\n", level, result.of[Hung],
                     result.of[Crashed], result.of[Complained]);
      failures += failed;
    }
  }
  std::printf("\n");
  return failures > 0;
}
