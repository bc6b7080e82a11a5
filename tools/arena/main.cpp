// Lets the simple player fight the real levels, to weigh them:
//   build/release/arena                      every level, 100 battles for each style, as a table
//   build/release/arena 5 8 11-20 21-60/5    these levels, of the last ones every fifth; 10007 is Hero 7
//   build/release/arena --battles 50 --style careful --style one-star 5
//   build/release/arena --builds 11-20       the five builds, chapter by chapter
//   build/release/arena --weigh 11-20        how strong each level has to be, to be won as often as planned
//   build/release/arena --home --style "only taps" 3       how the home fares, and in which waves it falls
//   build/release/arena --cards --battles 500 5 6 7 8      what each card is worth to who takes any
//   build/release/arena --least 45 --style thinks          ends with 1 if he wins one of the levels less often
//   build/release/arena --towers 21-60       which towers stand on the boards that win
//   build/release/arena --dragon             the twelve levels of the dragon
//   --strength 1.2 makes all enemies sturdier, --reached 40 lets somebody play who has come that far,
//   --seed 7 begins with that one: who hangs is told with his; --at-once 3 leaves the other cores alone
#include <cstdio>

#include "arena/Tables.h"
#include "arena/Weigh.h"
#include "balance/Dragon.h"
#include "balance/Model.h"
#include "config/ConfigLoader.h"
#include "config/Levels.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "player/LevelModule.h"
#include "start/GameManager.h"

using namespace Arena;

namespace {
const Style STYLES[] = {{"thinks", BY_EYE},
                        {"careful", {}},
                        {"never merges", {.merges = false}},
                        {"only taps", {.taps = true, .cards = AutoStyle::Middle}},
                        {"taps, with good cards", {.taps = true}},
                        {"takes the middle card", {.cards = AutoStyle::Middle}},
                        {"takes no cards", {.cards = AutoStyle::None}},
                        {"never rerolls", {.rerolls = false}},
                        {"never casts", {.casts = false}},
                        {"careful, but never grew", {}, false}};

// What a player may set his mind on. All should win about as often.
const Style BUILDS[] = {{"one-star", {.kinds = {1, 15}, .isOneStar = true}},
                        {"crossfire", {.kinds = {3, 5, 6, 10, 11}}},
                        {"long-walk", {.kinds = {12, 16, 17}}},
                        {"open-house", {.kinds = {4, 14}, .isHost = true}},
                        {"bookworm", {.kinds = {9}}}};

enum class Job { Styles, Builds, Weigh, Cards, Towers, Least };
struct Wish {
  Job job = Job::Styles;
  Stage stage;
  int battles = 100, least = 0;
  bool showsHome = false;
  std::vector<std::string> styles;
  std::vector<int> levels;

  std::vector<Style> Styles(std::span<const Style> usual) const {
    if (styles.empty()) return {usual.begin(), usual.end()};
    std::vector<Style> all(std::begin(STYLES), std::end(STYLES));
    all.insert(all.end(), std::begin(BUILDS), std::end(BUILDS));
    std::erase_if(all, [this](const Style& style) { return !std::count(styles.begin(), styles.end(), style.name); });
    return all;
  }
  Stage At(int level) const {
    Stage there = stage;
    there.level = level;
    return there;
  }
};

bool ReadLevels(const std::string& word, std::vector<int>& levels) {
  int first = 0, last = 0, step = 1;
  const int parts = std::sscanf(word.c_str(), "%d-%d/%d", &first, &last, &step);
  if (parts < 1 || step < 1) return false;
  for (int level = first; level <= (parts > 1 ? last : first); level += step) levels.push_back(level);
  return true;
}

bool ReadWord(const std::string& word, Wish& wish) {
  static const std::map<std::string, Job> JOBS = {
      {"--builds", Job::Builds}, {"--weigh", Job::Weigh}, {"--cards", Job::Cards}, {"--towers", Job::Towers}};
  if (const auto job = JOBS.find(word); job != JOBS.end())
    wish.job = job->second;
  else if (word == "--dragon")
    wish.stage.type = EBattleType::Dragon;
  else if (word == "--home")
    wish.showsHome = true;
  else
    return ReadLevels(word, wish.levels);
  return true;
}

bool ReadValue(const std::string& name, const std::string& value, Wish& wish) {
  if (name == "--least") wish.job = Job::Least;
  if (name == "--style") {
    wish.styles.push_back(value);
    return true;
  }
  if (name == "--strength") return ParseDouble(value, wish.stage.strength);
  if (name == "--seed") return std::sscanf(value.c_str(), "%u", &wish.stage.seed) == 1;
  const std::map<std::string, int*> numbers = {{"--battles", &wish.battles},
                                               {"--least", &wish.least},
                                               {"--reached", &wish.stage.reached},
                                               {"--at-once", &wish.stage.atOnce}};
  const auto number = numbers.find(name);
  return number != numbers.end() && ParseInt(value, *number->second);
}

bool Read(std::span<char*> words, Wish& wish) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (ReadWord(words[i], wish)) continue;
    if (i + 1 == words.size() || !ReadValue(words[i], words[i + 1], wish)) return false;
    ++i;
  }
  return wish.stage.strength > 0 && wish.battles > 0 && !wish.Styles(STYLES).empty();
}

void Head(const char* title, const std::vector<int>& columns) {
  std::printf("| %s |", title);
  for (int column : columns) std::printf(" %d |", column);
  std::printf("\n|---|");
  for (std::size_t i = 0; i < columns.size(); ++i) std::printf("---|");
  std::printf("\n");
}

int ShowStyles(const Wish& wish) {
  int failures = 0;
  Head("wins in 100", wish.levels);
  for (const Style& style : wish.Styles(STYLES)) {
    std::printf("| %s |", style.name.c_str());
    for (int level : wish.levels) {
      std::fflush(stdout);
      const Battles battles(wish.At(level), style, wish.battles);
      std::printf(" %d%s |", InHundred(battles.Count(Won), wish.battles),
                  wish.showsHome ? fmt::format(" ({})", HomeLine(battles)).c_str() : "");
      failures += battles.Failures();
    }
    std::printf("\n");
  }
  return failures;
}

int ShowBuilds(const Wish& wish) {
  int failures = 0;
  std::map<int, std::vector<int>> chapters;
  for (int level : wish.levels) chapters[(LevelModule::NumberOf(level) - 1) / Balance::CHAPTER + 1].push_back(level);
  std::vector<int> numbers;
  for (const auto& [chapter, levels] : chapters) numbers.push_back(chapter);
  Head("wins in 100, by chapter", numbers);
  for (const Style& style : wish.Styles(BUILDS)) {
    std::printf("| %s |", style.name.c_str());
    for (const auto& [chapter, levels] : chapters) {
      std::fflush(stdout);
      int won = 0;
      for (int level : levels) {
        const Battles battles(wish.At(level), style, wish.battles);
        won += battles.Count(Won);
        failures += battles.Failures();
      }
      std::printf(" %d |", InHundred(won, wish.battles * static_cast<double>(levels.size())));
    }
    std::printf("\n");
  }
  return failures;
}

int ShowWeights(const Wish& wish) {
  int failures = 0;
  std::printf("level | planned | wins now | strength now | should be | give or take\n");
  for (int level : wish.levels) {
    const bool isDragon = wish.stage.type == EBattleType::Dragon;
    const int number = LevelModule::NumberOf(level);
    const int wins = isDragon ? Balance::WinsOfDragon(level) : Balance::Wins(number);
    const double now = isDragon ? Balance::StrengthOfDragon(level) : Balance::Strength(number) / Balance::Power(number);
    const Weight weight = Weigh(wish.At(level), STYLES[isDragon], wish.battles, wins);
    std::printf("%5d | %7d | %8.0f | %12.2f | %9.2f | %.2f\n", level, wins, weight.now, now, now * weight.strength,
                now * weight.strength * weight.error);
    std::fflush(stdout);
    failures += weight.failures;
  }
  return failures;
}

// Most levels are clear after a few battles.
int ShowTooHard(const Wish& wish) {
  constexpr int CLEAR = 20;  // more than asked for
  int failures = 0;
  for (const Style& style : wish.Styles(STYLES))
    for (int level : wish.levels) {
      int won = 0, fought = 0, wins = 0;
      Stage stage = wish.At(level);
      for (int more : {4, 8, 24}) {
        const Battles battles(stage, style, more);
        stage.seed += static_cast<unsigned>(more);
        failures += battles.Failures();
        won += battles.Count(Won);
        fought += more;
        wins = InHundred(won, fought);
        if (wins >= wish.least + CLEAR) break;
      }
      if (wins >= wish.least) continue;
      std::printf("%s wins %d of %d battles of level %d\n", style.name.c_str(), won, fought, level);
      ++failures;
    }
  return failures;
}

template <class Table>
int Show(const Wish& wish, const Style& style) {
  int failures = 0;
  Table table;
  for (int level : wish.levels) {
    const Battles battles(wish.At(level), style, wish.battles);
    table.Add(battles);
    failures += battles.Failures();
  }
  table.Print();
  return failures;
}

int Do(const Wish& wish) {
  switch (wish.job) {
    case Job::Styles: return ShowStyles(wish);
    case Job::Builds: return ShowBuilds(wish);
    case Job::Weigh: return ShowWeights(wish);
    case Job::Cards: return Show<CardWorth>(wish, {"takes any card", {.cards = AutoStyle::Any}});
    case Job::Least: return ShowTooHard(wish);
    case Job::Towers: return Show<TowerShare>(wish, wish.Styles(STYLES).front());
  }
  return 0;
}
}  // namespace

int main(int count, char** arguments) {
  Wish wish;
  if (!Read(std::span(arguments + 1, static_cast<std::size_t>(count - 1)), wish))
    return std::fprintf(stderr,
                        "arena [--builds | --weigh | --cards | --towers] [--dragon] [--battles N] [--style NAME] "
                        "[--home] [--least WINS] [--strength X] [--reached LEVEL] [--seed N] [--at-once N] [LEVEL | "
                        "FIRST-LAST ...]\n"),
           2;
  const std::string pack =
      std::string(arguments[0]).substr(0, std::string(arguments[0]).rfind('/') + 1) + "hearthwall.pack";
  if (std::string problem = GamePack().Open(pack); !problem.empty())
    return std::fprintf(stderr, "%s\n", problem.c_str()), 1;
  Log::SetEnabled(false);
  Engine::LoadContent();
  GameManager::Instance();
  ConfigLoader::Instance().Load();
  while (ConfigLoader::Instance().GetProgress() < 1) Engine::Frame();
  if (wish.levels.empty()) {
    const bool isMain = wish.stage.type == EBattleType::Main;
    for (int level = 1; isMain ? level <= Balance::LEVELS && LevelConfig::Get(level) : level <= Balance::DRAGONS;
         ++level)
      wish.levels.push_back(level);
  }
  return Do(wish) > 0;
}
