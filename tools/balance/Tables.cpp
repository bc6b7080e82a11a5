#include "balance/Tables.h"

#include <fmt/format.h>

#include <cmath>
#include <fstream>
#include <sstream>

#include "balance/Dragon.h"
#include "balance/Model.h"
#include "balance/Sheet.h"

namespace Balance {
namespace {
constexpr int COINS = 1, GEMS = 2, KINDLING = 13;
constexpr int QUALITIES = 5, TOWER_LEVELS = 20, SKILL_LEVELS = 10, HERO_LEVELS = 20;

int Round(double x) { return static_cast<int>(std::lround(x)); }
int ChapterOf(int level) { return (level - 1) / CHAPTER + 1; }
int ChestOf(int level) { return 2000 + ChapterOf(level); }

// "1:50 2001:1"
std::string Pairs(const std::vector<Reward>& all) {
  std::string text;
  for (const Reward& r : all) text += fmt::format("{}{}:{}", text.empty() ? "" : " ", r.prop, r.count);
  return text;
}

// What a level adds to the running sum when every level adds the same share of the base.
int Step(double base, double share, int level) {
  return Round(base * share * (level - 1)) - Round(base * share * (level - 2));
}

// ---- levels and waves

struct Mode {
  int first;  // id of its level 0
  double health;
  const char* difficulty;
  int card;  // what its boxes hold besides Coins: one more choice of cards, the last one of those for the home
};
constexpr Mode MODES[] = {{0, 1, "Easy", 0}, {10000, 1.6, "Hard", 104}, {20000, 2.6, "Hell", 105}};

std::vector<Reward> FirstWin(int level, int wave, const Mode& mode) {
  std::vector<Reward> rewards;
  if (wave == 3 || wave == 6 || wave == Waves(level)) rewards.push_back({ChestOf(level), 1});
  if (mode.first == 0 && wave == Waves(level)) {
    if (level == 3) rewards.push_back({1005, 10});            // Frost, when the first flyers came through
    if (level % CHAPTER == 5) rewards.push_back({GEMS, 50});  // who wears a crown leaves something
    if (level == 10) rewards.push_back({1301, 1});            // Fern joins
  }
  return rewards;
}

void FillWave(Sheet& waves, int level, int wave, const Mode& mode) {
  int normal = level * 100 + wave, id = normal + mode.first * 100;
  auto set = [&](std::string_view column, auto value) { waves.Set(id, column, fmt::format("{}", value)); };
  if (mode.first > 0)
    for (std::string_view column : {"Group_1", "Group_2", "Raid", "RaidStart", "DropBox", "MonsterSpeechNum"})
      waves.Set(id, column, waves.Get(normal, column));
  if (const std::string box = waves.Get(id, "DropBox"); mode.card > 0 && !box.empty())
    set("DropBox", fmt::format("{} {}:1", box, mode.card));

  double health = Strength(level) * Growth(wave) * mode.health;
  set("Amplification", fmt::format("{} {}", Round(100 * (health - 1)), 4 * level));
  set("ReviveAttack", Round(3 * POINT * health));   // sends the small ones home
  std::vector<Reward> gifts = Settle(level, wave);  // as much more of them as the guests stand
  for (Reward& gift : gifts) gift.count = Round(gift.count * mode.health);
  set("SettleType:SettleValue", Pairs(gifts));
  set("FirstRewardType:FirstRewardNum", Pairs(FirstWin(level, wave, mode)));
  set("Coin", Pennies(wave));
  set("WaveExp", Sparks(wave));
  set("RoadRate", 3000);
  set("MustBuildingRate", 3000);
  int pool = wave < 4 ? 10101 : wave < 7 ? 10102 : wave < 11 ? 10103 : 10104;
  // The very first level deals what the tutorial talks about, and hides the reroll.
  bool isTutorial = level == 1 && mode.first == 0;
  set("FirstRandBuilding", !isTutorial ? "" : fmt::to_string(wave < 4 ? 10900 + wave : 10101));
  set("RandBuilding", isTutorial ? "" : fmt::to_string(pool));
}

// The kind that the level before has opened, or 0.
int NewKindOf(int level) {
  int kind = KINDS;
  while (kind > 0 && (OpensAfter(kind) == 0 || OpensAfter(kind) != level - 1)) --kind;
  return kind;
}
int KindPoolOf(int level) {
  const int kind = NewKindOf(level);
  return kind ? 30100 + kind : 30000 + ChapterOf(level);
}

void FillLevels(Sheet& levels, Sheet& waves) {
  for (int number : levels.Keys()) {
    if (number >= MODES[1].first) continue;
    for (const Mode& mode : MODES) {
      int id = mode.first + number;
      if (mode.first > 0)
        for (std::string_view column :
             {"Name", "Map", "MapBg", "Icon", "IconOverview", "Music", "IsEvening", "ShowGetLine"})
          levels.Set(id, column, levels.Get(number, column));
      std::string ids;
      for (int wave = 1; wave <= Waves(number); ++wave) {
        ids += fmt::format("{}{}", wave > 1 ? " " : "", id * 100 + wave);
        FillWave(waves, number, wave, mode);
      }
      levels.Set(id, "WaveID", ids);
      levels.Set(id, "Difficulty", mode.difficulty);
      levels.Set(id, "TowerNum", "5");
      levels.Set(id, "TowerRandPool", fmt::to_string(KindPoolOf(number)));
      std::string boxes;
      for (int gems : {10, 10, 20})
        boxes += (boxes.empty() ? "" : "/") + Pairs({{ChestOf(number), 1}, {COINS, 20 * number}, {GEMS, gems}});
      levels.Set(id, "BoxRewardValue:BoxRewardNum", boxes);
    }
  }
}

void FillCards(Sheet& cards) {
  for (int card = 1; card <= 20; ++card) cards.Set(card, "ChosseCostExp", fmt::to_string(CardCost(card)));
}

// ---- offers

// How often a kind is among a level's five. One that has just opened comes nearly for sure. The later in a chapter it
// opens, the more often it comes in the rest, and a little more in the next: so all stand on about as many boards.
int KindWeight(int kind, int chapter, bool hasJustOpened) {
  constexpr int USUAL = 100, SURE = 10000, HALF = CHAPTER / 2;
  if (hasJustOpened) return SURE;
  const int rest = CHAPTER * chapter - OpensAfter(kind) - 1;  // levels from its second one to the chapter's end
  if (OpensAfter(kind) < CHAPTER || rest <= 0 || rest >= CHAPTER + HALF) return USUAL;
  return rest < CHAPTER ? std::min(8 * USUAL, 70 * USUAL / (rest * rest)) : USUAL * 13 / 10;
}

void FillOffers(Sheet& offers) {
  for (int pool = 0; pool < 4; ++pool) {
    std::string weights;
    std::array<int, 3> qualities = Qualities(std::array{1, 4, 7, 11}[static_cast<std::size_t>(pool)]);
    for (int kind = 1; kind <= KINDS; ++kind)
      for (int q = 0; q < 3; ++q)
        if (int weight = qualities[static_cast<std::size_t>(q)])
          weights += fmt::format("{}{}:{}", weights.empty() ? "" : " ", 40001 + kind * 100 + q, weight);
    offers.Set(10101 + pool, "Type", "2");
    offers.Set(10101 + pool, "IDs:Weights", weights);
  }
  const auto fillKinds = [&](int pool, int chapter, int justOpened) {
    std::string weights;
    for (int kind = 1; kind <= KINDS; ++kind)
      weights += fmt::format("{}{}:{}", kind > 1 ? " " : "", kind, KindWeight(kind, chapter, kind == justOpened));
    offers.Set(pool, "Type", "2");
    offers.Set(pool, "IDs:Weights", weights);
  };
  for (int chapter = 1; chapter <= LEVELS / CHAPTER; ++chapter) fillKinds(30000 + chapter, chapter, 0);
  for (int level = 1; level <= LEVELS; ++level)
    if (const int kind = NewKindOf(level)) fillKinds(KindPoolOf(level), ChapterOf(level), kind);
}

// ---- growth of towers and heroes

constexpr int CAMP = 4, WHIRL = 6, TRAP = 8, SCHOLAR = 9, HANGAR = 13, BEACON = 15;

void FillMerges(Sheet& merges) {
  for (int kind = 1; kind <= KINDS; ++kind)
    for (int quality = 1; quality <= QUALITIES; ++quality) {
      std::string attributes;
      auto add = [&](std::string_view name, int value) {
        if (value > 0) attributes += fmt::format("{}{}:{}", attributes.empty() ? "" : " ", name, value);
      };
      int more = Round(10000 * (std::pow(MERGE, quality - 1) - 1));
      if (kind == SCHOLAR) {
        add("Exp", Round(MainOf(SCHOLAR).value * (std::pow(1.8, quality - 1) - 1)));
      } else if (kind == BEACON) {
        constexpr int LENT[] = {15, 22, 32, 45, 60};  // percent
        add("AtkSpeedBonus", 100 * (LENT[quality - 1] - LENT[0]));
      } else {
        add("AtkBonus", more);
        if (kind == CAMP || kind == HANGAR)
          add("HpBonus", more);
        else if (kind != WHIRL && kind != TRAP)
          add("AtkRange", 10 * (quality - 1));
      }
      int key = kind * 100 + quality;
      merges.Set(key, "Type", fmt::to_string(kind));
      merges.Set(key, "Level", fmt::to_string(quality));
      merges.Set(key, "MergeAttributeType:MergeAttributePower", attributes);
    }
}

void FillTowerLevel(Sheet& levels, int tower, int level, const std::string& attributes) {
  const int key = tower * 100 + level;
  levels.Set(key, "TowerInfoId", fmt::to_string(tower));
  levels.Set(key, "Level", fmt::to_string(level));
  levels.Set(key, "AttributeType:AttributeParameter", attributes);
  levels.Set(key, "NeedItemType:NeedItemNum",
             Pairs({{1000 + tower, TowerLevelShards()[static_cast<std::size_t>(level - 2)]},
                    {COINS, TowerLevelCoins(level - 1)}}));
}

void FillTowerLevels(Sheet& levels) {
  for (int kind = 1; kind <= KINDS; ++kind) {
    const MainAttribute main = MainOf(kind);
    for (int level = 2; level <= TOWER_LEVELS; ++level)
      FillTowerLevel(levels, kind, level, fmt::format("{}:{}", main.name, Step(main.value, .1, level)));
  }
  // The Keeper's skills: what they do to everybody alike counts late in a level, so it grows slowly.
  for (int level = 2; level <= SKILL_LEVELS; ++level) {
    FillTowerLevel(levels, 101, level, "Atk:6 DamageByMaxHp:10");
    FillTowerLevel(levels, 102, level, "Atk:3 DamageByMaxHp:5");
    FillTowerLevel(levels, 103, level, "Hp:40");
    FillTowerLevel(levels, 104, level, "Heal:50");
  }
}

void FillHeroLevels(Sheet& levels) {
  constexpr int ATTACK[] = {18, 26, 14};
  for (int hero = 1; hero <= 3; ++hero)
    for (int level = 2; level <= HERO_LEVELS; ++level) {
      int key = hero * 100 + level;
      std::string attributes = fmt::format("Atk:{}", Step(ATTACK[hero - 1], .08, level));
      if (level % 5 == 0) attributes += " AtkSpeedBonus:300";
      levels.Set(key, "RoleId", fmt::to_string(hero));
      levels.Set(key, "Level", fmt::to_string(level));
      levels.Set(key, "BaseAttrType:BaseAttrValue", attributes);
      levels.Set(key, "CostType:CostValue",
                 Pairs({{1200 + hero, 5 * (level - 1)}, {COINS, HeroLevelCoins(level - 1)}}));
    }
}

// ---- growth of everything at once

// Four small ones, then one that is noticed in the next battle.
void FillTalents(Sheet& talents) {
  struct Talent {
    const char *targets, *attributes;
  };
  constexpr Talent SMALL[] = {
      {"Tower", "AtkSpeedBonus:100"}, {"Home", "HpBonus:300"}, {"Tower", "CriOdds:50"}, {"Home Hero", "AtkBonus:400"}};
  constexpr Talent LARGE[] = {{"Home", "Coin:1"},
                              {"Tower", "AtkRangeBonus:400"},
                              {"Home", "HpBonus:2000"},
                              {"Skill", "Duration:100"},
                              {"Hero", "AtkSpeedBonus:2500"},
                              {"Skill", "RadiusBonus:1500"},
                              {"Home Hero", "AtkBonus:2000"}};
  constexpr int EVERY = std::ssize(SMALL) + 1;
  for (int n = 0; n < 120; ++n) {
    const bool isLarge = n % EVERY == std::ssize(SMALL);
    const int kind = isLarge ? n / EVERY % static_cast<int>(std::ssize(LARGE)) : n % EVERY;
    const Talent& talent = (isLarge ? LARGE : SMALL)[kind];
    const int name = 1 + kind + (isLarge ? static_cast<int>(std::ssize(SMALL)) : 0);
    talents.Set(n + 1, "TargetType", talent.targets);
    talents.Set(n + 1, "AttriType:AttriValue", talent.attributes);
    talents.Set(n + 1, "CostType:CostValue", Pairs({{COINS, TalentCost(n)}}));
    talents.Set(n + 1, "Name", fmt::format("talent_name_{}", name));
  }
}

void FillBase(Sheet& base) {
  constexpr const char* TURNS[] = {"HpBonus:600", "AtkBonus:800", "AtkSpeedBonus:400",
                                   "HpBonus:600", "CriOdds:200",  "CriDamage:500"};
  for (int level = 1; level <= 40; ++level) {
    std::string attributes = TURNS[(level - 1) % 6];
    if (level % 10 == 0) attributes += " AtkRangeBonus:500";
    base.Set(level, "Attr:Value", attributes);
    base.Set(level, "CostID:CostNum", Pairs({{KINDLING, 3 + level}, {COINS, 50 * level}}));
  }
}

void FillHoursAway(Sheet& hours) {
  for (int level = 1; level <= LEVELS; ++level) {
    hours.Set(level, "CoinNum", fmt::to_string(CoinsAnHour(level)));
    hours.Set(level, "RewardBoxId", fmt::to_string(2200 + ChapterOf(level)));
    hours.Set(level, "RewardNum", "2");
  }
}
}  // namespace

std::map<std::string, std::string> FillTables(const std::filesystem::path& tables) {
  std::map<std::string, std::string> changed;
  auto read = [&](const std::string& name) {
    std::ostringstream text;
    text << std::ifstream(tables / name).rdbuf();
    return text.str();
  };
  struct File {
    File(std::string name, std::string_view key, std::string old)
        : name(std::move(name)), old(std::move(old)), sheet(this->old.empty() ? std::string(key) + '\n' : this->old) {}
    std::string name, old;
    Sheet sheet;
  };
  auto finish = [&](const File& file) {
    if (std::string text = file.sheet.Text(); text != file.old) changed[file.name] = text;
  };
  File levels("Level.csv", "ID", read("Level.csv")), waves("Wave.csv", "ID", read("Wave.csv"));
  FillLevels(levels.sheet, waves.sheet);
  finish(levels);
  finish(waves);
  constexpr struct {
    const char *name, *key;
    void (*fill)(Sheet&);
  } OTHERS[] = {
      {"BaseUpgrade.csv", "ID", FillBase},         {"OfflineReward.csv", "ID", FillHoursAway},
      {"RandBuilding.csv", "ID", FillOffers},      {"RoleUpLevel.csv", "ID", FillHeroLevels},
      {"Talent.csv", "ID", FillTalents},           {"TowerMerge.csv", "Key", FillMerges},
      {"TowerUpLevel.csv", "ID", FillTowerLevels}, {"WaveExp.csv", "ID", FillCards},
      {"DragonLevel.csv", "Id", FillDragon},
  };
  for (const auto& other : OTHERS) {
    File file(other.name, other.key, read(other.name));
    other.fill(file.sheet);
    finish(file);
  }
  return changed;
}
}  // namespace Balance
