#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace {
// The rooms of src/, from the ground up. Each knows itself and those before it, and says in its first header what it is
// for; docs/services.md does so for those of the services.
struct Room {
  std::string path, first = {};
  std::string names = {};  // only these files and folders of it; its last line has all others
};
const Room ROOMS[] = {
    {"engine/", "Engine.h"},
    {"services/native/"},
    {"services/base/"},
    {"services/ranking/"},
    {"services/device/"},
    {"services/time/"},
    {"services/profile/"},
    {"services/events/"},
    {"services/strategy/"},
    {"services/actions/"},
    {"services/panel/"},
    {"config/", "Config.h"},
    {"framework/", "DataBase.h"},
    {"player/", "", "Attribute GuideModule PlayerName Popups Price PurchaseModule RedManager RewardShow"},
    {"player/", "", "BagModule CollectModule LevelModule RewardManager TimesModule TowerModule"},
    {"player/", "", "ADManager IAPManager UnlockManager"},
    {"player/", "BagModule.h"},
    {"battle/board/", "BattleMap.h"},
    {"battle/", "", "run"},
    {"battle/", "", "core"},
    {"battle/", "", "bullets buildings enemies field heroes towers"},
    {"battle/", "", "buffs_skills"},
    {"battle/", "", "flow"},
    {"battle/", "core/BattleManager.h"},
    {"ui/", "", "Faces Texts"},
    {"ui/", "", "parts"},
    {"ui/", "Texts.h"},
    {"tutorial/", "GuideTriggers.h"},
    {"start/", "GameManager.h"},
    {"app/", "Script.h"}};

// Files that include each other in a ring can only be understood together. These few are one thing each.
const std::set<std::string> RINGS = {"ActorBuilding BattleStandby BattleStorage",
                                     "ActorEnemyBase EnemyStates",
                                     "ActorHeroBase HeroStates",
                                     "ActorTowerSummonBase SummonStates",
                                     "ActorBase BuffBase SkillBase classes",
                                     "BattleModeBase BattleWaves CardChoices",
                                     "Input InputField",
                                     "Object Renderer",
                                     "Tween TweenState",
                                     "TimeHelper Util",
                                     "UIManager WindowBase",
                                     "FullScreenAds KVOPSItem",
                                     "KVLog KVUtil",
                                     "KVRWebRequestMgr KVRaninSDK ReadRanking",
                                     "KVUNetworkTime KVUNtpTimeAsync KVUTime KVUTimeClient"};

std::string Read(const std::string& file) {
  std::ifstream in(file);
  return {std::istreambuf_iterator<char>(in), {}};
}

// "BagModule" of "player/BagModule.h", "towers" of "battle/towers/ActorTower.h".
bool Holds(const Room& room, const std::string& path) {
  if (!path.starts_with(room.path)) return false;
  const std::string name = path.substr(room.path.size(), path.find_first_of("./", room.path.size()) - room.path.size());
  return room.names.empty() || (" " + room.names + " ").find(" " + name + " ") != std::string::npos;
}

TEST(Includes, EachRoomSaysWhatItIsFor) {
  const std::string plan = Read("docs/architecture.md");
  for (const auto& [path, first, names] : ROOMS) {
    if (first.empty()) continue;
    EXPECT_NE(Read("src/" + path + first).find("// The room " + path + ": "), std::string::npos) << path + first;
    EXPECT_NE(plan.find("| `src/" + path + "` | `" + first + "` |"), std::string::npos) << path;
  }
}

TEST(Includes, GoDownwards) {
  const auto floorOf = [](const std::string& path) {
    return std::find_if(std::begin(ROOMS), std::end(ROOMS), [&](const Room& room) { return Holds(room, path); }) -
           std::begin(ROOMS);
  };
  int includes = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file() || entry.path().parent_path() == "src") continue;
    const std::string file = entry.path().generic_string().substr(4);
    EXPECT_LT(floorOf(file), std::ssize(ROOMS)) << file << " lies in a room that the list does not have";
    std::ifstream in(entry.path());
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
      if (!line.starts_with("#include \"")) continue;
      ++includes;
      EXPECT_LE(floorOf(line.substr(10)), floorOf(file)) << "src/" << file << ":" << number << ": " << line;
    }
  }
  EXPECT_GT(includes, 0) << "start the tests in the project's own folder";
}

// A header and its source are one, also where each system has a source of its own.
TEST(Includes, CloseNoRingButThese) {
  std::map<std::string, std::size_t> units;  // by path
  std::vector<std::vector<std::size_t>> knows;
  const auto numberOf = [&](std::string path) {
    for (const std::string system : {"/desktop/", "/browser/"})
      if (const std::size_t at = path.find(system); at != path.npos) path.erase(at, system.size() - 1);
    const auto [unit, isNew] = units.try_emplace(path.substr(0, path.rfind('.')), units.size());
    if (isNew) knows.emplace_back();
    return unit->second;
  };
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    const std::size_t unit = numberOf(entry.path().generic_string().substr(4));
    std::ifstream in(entry.path());
    for (std::string line; std::getline(in, line);)
      if (line.starts_with("#include \"")) {
        const std::size_t other = numberOf(line.substr(10));
        knows[unit].push_back(other);
      }
  }
  std::vector<std::vector<bool>> reaches(units.size(), std::vector<bool>(units.size()));
  for (std::size_t unit = 0; unit < units.size(); ++unit)
    for (std::vector<std::size_t> ahead{unit}; !ahead.empty();) {
      const std::size_t at = ahead.back();
      ahead.pop_back();
      for (std::size_t next : knows[at])
        if (!reaches[unit][next]) {
          reaches[unit][next] = true;
          ahead.push_back(next);
        }
    }
  std::set<std::string> rings;
  for (const auto& [path, unit] : units) {
    std::string ring;
    for (const auto& [other, number] : units)
      if (reaches[unit][number] && reaches[number][unit])
        ring += (ring.empty() ? "" : " ") + other.substr(other.rfind('/') + 1);
    if (ring.find(' ') != ring.npos) rings.insert(ring);
  }
  EXPECT_EQ(rings, RINGS);
}
}  // namespace
