#pragma once
#include <glm/vec2.hpp>
#include <map>
#include <set>

#include "battle/core/DamageData.h"
#include "engine/Event.h"

class ActorBase;

// Looks on at a battle without knowing who can do what. Everybody has to be on the board and in good health, nobody
// may stand idle while there is somebody for him, and two of three shots of each kind have to hurt whom they are
// aimed at. Each fault fails the test and says who, where and when.
class Onlooker {
 public:
  // How the shots of a kind went at a kind of guests, and at all of them: 0. In vain are those that did not hurt him
  // though he was still there, and of those that are aimed at nobody the ones that hurt nobody.
  struct Aim {
    int shots = 0, inVain = 0;
  };
  using Aims = std::map<std::pair<int, int>, Aim>;

  // Always the same battles, but others for each round of --gtest_shuffle --gtest_repeat=1000. One of them comes again
  // with --gtest_shuffle --gtest_random_seed.
  static int Seed();

  explicit Onlooker(Aims& aims);  // from the start of a battle, or from a kill, to its end
  void Look();                    // after each frame
  static void Judge(const Aims& aims);

 private:
  static constexpr int ANYBODY = 0;
  struct Seen {
    glm::vec2 pos{0, 0};
    float idle = 0;  // seconds
    bool isTold = false;
  };
  struct Shot {
    std::pair<int, int> kinds{0, 0};
    int target = 0;
    bool isStillThere = false;
    std::set<int> hurt;  // instance ids
  };
  void Look(const ActorBase& actor, bool hasWork);
  void Count();

  Aims& _aims;
  std::map<int, Seen> _seen;                                // by instance id
  std::map<std::shared_ptr<const Attribute>, Shot> _shots;  // all hits of a shot share one
  Life _life;
};
