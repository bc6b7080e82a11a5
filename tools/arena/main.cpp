// Lets the simple player fight the real levels, to weigh them:
//   build/release/arena                      every level of the first chapter, 300 battles for each style, as a table
//   build/release/arena 5 8 11-20 21-60/5    these levels; of the last ones every fifth
//   build/release/arena --battles 50 --style careful 5
//   build/release/arena --home --style "only taps" 3       how the home fares where he wins
//   build/release/arena --cards --battles 500 5 6 7 8      what each card is worth to who takes any
//   build/release/arena --dragon                           the twelve levels of the dragon
// Every battle is a process of its own, begun from the same state with its own seed, so a crash is counted and told.
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <map>
#include <span>
#include <thread>

#include "balance/Dragon.h"
#include "balance/Model.h"
#include "battle/AutoPlayer.h"
#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/core/ActorHome.h"
#include "battle/core/BattleManager.h"
#include "config/ConfigLoader.h"
#include "config/Levels.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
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
              {"only taps", {.taps = true, .cards = AutoStyle::Middle}},
              {"taps, with good cards", {.taps = true}},
              {"takes the middle card", {.cards = AutoStyle::Middle}},
              {"takes no cards", {.cards = AutoStyle::None}},
              {"never rerolls", {.rerolls = false}},
              {"never casts", {.casts = false}},
              {"careful, but never grew", {}, false}};

enum Outcome { Won, Lost, Hung, Crashed, Complained, OUTCOMES };
bool hasComplained = false;
EBattleType type = EBattleType::Main;

// What a battle tells of itself, in memory that all processes share.
struct Report {
  struct Choice {
    std::array<int, 3> offered;
    int taken;
  };
  static constexpr int MOST = 40;
  std::array<Choice, MOST> choices;
  int count;
  float home;  // the least health the home had, of 1
};

void Watch(Report& report) {
  GlobalEvent::AddEvent<EGameEvent::BattleChooseBuff>(Life::Forever(), [&report](std::vector<int>& taken) {
    const std::vector<int>& offered = BattleModule::Instance().Data()->ListRandBuff;
    if (report.count == Report::MOST || taken.size() != 1 || offered.size() != 3) return;
    report.choices[static_cast<std::size_t>(report.count++)] = {{offered[0], offered[1], offered[2]}, taken[0]};
  });
}

Outcome Fight(int level, const Style& style, std::uint64_t seed, Report& report) {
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
  const bool isMain = type == EBattleType::Main;
  const int reached = isMain ? level : Balance::LevelOfDragon(level);
  for (int before = 1; before < reached && LevelConfig::Get(before); ++before)
    LevelModule::Instance().PassLevel(true, before, 1, 1, false);
  Random::Seed(seed);
  Watch(report);
  report.home = 1;
  BattleManager::Start(type, level);
  AutoStyle play = style.play;
  play.power = style.grows ? static_cast<float>(Balance::Power(reached)) : 1;
  Start(Life::Forever(), AutoPlay(0, play));
  constexpr int MINUTES = 60;
  for (int frame = 0; frame < MINUTES * 3600; ++frame) {
    Engine::Frame();
    if (const ActorHome* home = BattleManager::Home()) report.home = std::min(report.home, home->HpPercent());
    if (BattleManager::State() != EBattleState::Settle) continue;
    if (hasComplained) return Complained;
    return BattleManager::Home() && BattleManager::Home()->IsAlive() ? Won : Lost;
  }
  return Hung;
}

struct Battles {
  explicit Battles(int number)
      : bytes(static_cast<std::size_t>(number) * sizeof(Report)),
        reports(static_cast<Report*>(mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))),
        outcomes(static_cast<std::size_t>(number)) {}
  ~Battles() { munmap(reports, bytes); }
  Battles(const Battles&) = delete;
  Battles& operator=(const Battles&) = delete;

  int Count(Outcome what) const { return static_cast<int>(std::count(outcomes.begin(), outcomes.end(), what)); }
  int Failures() const { return Count(Hung) + Count(Crashed) + Count(Complained); }

  const std::size_t bytes;
  Report* const reports;
  std::vector<Outcome> outcomes;
};

void FightAll(int level, const Style& style, Battles& battles) {
  std::map<pid_t, std::size_t> running;
  std::size_t begun = 0;
  const std::size_t cores = std::max(1u, std::thread::hardware_concurrency());
  while (begun < battles.outcomes.size() || !running.empty()) {
    while (begun < battles.outcomes.size() && running.size() < cores) {
      const pid_t child = fork();
      if (child == 0) _exit(Fight(level, style, begun + 1, battles.reports[begun]));
      running[child] = begun++;
    }
    int status = 0;
    const auto ended = running.find(wait(&status));
    if (ended == running.end()) continue;
    battles.outcomes[ended->second] =
        WIFEXITED(status) && WEXITSTATUS(status) < OUTCOMES ? static_cast<Outcome>(WEXITSTATUS(status)) : Crashed;
    running.erase(ended);
  }
  if (battles.Failures())
    std::fprintf(stderr, "level %d: %d hung, %d crashed, %d complained\n", level, battles.Count(Hung),
                 battles.Count(Crashed), battles.Count(Complained));
}

int InHundred(double part, double all) { return all > 0 ? static_cast<int>(std::lround(100 * part / all)) : 0; }

// How often the home was hurt, and the least health that it had left on the average, in battles that were won.
std::string HomeLine(const Battles& battles) {
  double hurt = 0, left = 0;
  for (std::size_t i = 0; i < battles.outcomes.size(); ++i) {
    if (battles.outcomes[i] != Won) continue;
    hurt += battles.reports[i].home < 1;
    left += static_cast<double>(battles.reports[i].home);
  }
  const int won = battles.Count(Won);
  return fmt::format("{} hurt, {} left", InHundred(hurt, won), InHundred(left, won));
}

// Who takes any card takes it by chance: how often he wins with one is to be compared with how often he does when he
// had the choice and took another.
class CardWorth {
 public:
  void Add(const Battles& battles) {
    for (std::size_t i = 0; i < battles.outcomes.size(); ++i) {
      const Report& report = battles.reports[i];
      for (const Report::Choice& choice : std::span(report.choices).first(static_cast<std::size_t>(report.count)))
        for (int id : choice.offered) {
          const bool isTaken = id == choice.taken;
          ++_cards[id].battles[isTaken];
          _cards[id].won[isTaken] += battles.outcomes[i] == Won;
        }
    }
  }

  void Print() const {
    constexpr double ENOUGH = 20;
    std::vector<std::tuple<double, double, double, int>> lines;
    for (const auto& [id, card] : _cards) {
      const auto& [refused, taken] = card.battles;
      if (std::min(refused, taken) >= ENOUGH)
        lines.emplace_back(100 * (card.won[1] / taken - card.won[0] / refused), 50 * std::sqrt(1 / taken + 1 / refused),
                           taken, id);
    }
    std::sort(lines.begin(), lines.end());
    std::printf("more wins in 100 | give or take | taken | card\n");
    for (const auto& [more, error, taken, id] : lines)
      std::printf("%16.0f | %12.0f | %5.0f | %d %s\n", more, error, taken, id,
                  Util::GetLocalize(fmt::format("buff_name_{}", id)).c_str());
  }

 private:
  struct Card {
    std::array<double, 2> battles{}, won{};  // refused, taken
  };
  std::map<int, Card> _cards;
};
}  // namespace

int main(int count, char** arguments) {
  int number = 300;
  bool showsHome = false, showsCards = false;
  std::string only;
  std::vector<int> levels;
  for (int i = 1; i < count; ++i) {
    const std::string word = arguments[i];
    int first = 0, last = 0, step = 1;
    if (word == "--style" && i + 1 < count)
      only = arguments[++i];
    else if (word == "--battles" && i + 1 < count && ParseInt(arguments[i + 1], number))
      ++i;
    else if (word == "--dragon")
      type = EBattleType::Dragon;
    else if (word == "--home")
      showsHome = true;
    else if (word == "--cards")
      showsCards = true;
    else if (const int parts = std::sscanf(word.c_str(), "%d-%d/%d", &first, &last, &step); parts > 0 && step > 0)
      for (int level = first; level <= (parts > 1 ? last : first); level += step) levels.push_back(level);
    else
      return std::fprintf(stderr, "arena [--dragon] [--battles N] [--style NAME] [--home] [--cards] [LEVEL ...]\n"), 2;
  }
  if (levels.empty())
    for (int level = 1; level <= (type == EBattleType::Main ? 10 : Balance::DRAGONS); ++level) levels.push_back(level);

  const std::string pack =
      std::string(arguments[0]).substr(0, std::string(arguments[0]).rfind('/') + 1) + "hearthwall.pack";
  if (std::string problem = GamePack().Open(pack); !problem.empty())
    return std::fprintf(stderr, "%s\n", problem.c_str()), 1;
  Engine::LoadContent();
  GameManager::Instance();
  ConfigLoader::Instance().Load();
  while (ConfigLoader::Instance().GetProgress() < 1) Engine::Frame();

  int failures = 0;
  if (showsCards) {
    CardWorth worth;
    for (int level : levels) {
      Battles battles(number);
      FightAll(level, {"takes any card", {.cards = AutoStyle::Any}}, battles);
      worth.Add(battles);
      failures += battles.Failures();
    }
    worth.Print();
    return failures > 0;
  }

  std::printf("| wins in 100 |");
  for (int level : levels) std::printf(" %d |", level);
  std::printf("\n|---|");
  for (std::size_t i = 0; i < levels.size(); ++i) std::printf("---|");
  for (const Style& style : STYLES) {
    if (!only.empty() && only != style.name) continue;
    std::printf("\n| %s |", style.name);
    for (int level : levels) {
      std::fflush(stdout);
      Battles battles(number);
      FightAll(level, style, battles);
      std::printf(" %d%s |", InHundred(battles.Count(Won), number),
                  showsHome ? fmt::format(" ({})", HomeLine(battles)).c_str() : "");
      failures += battles.Failures();
    }
  }
  std::printf("\n");
  return failures > 0;
}
