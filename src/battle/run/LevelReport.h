#pragma once
#include "engine/Singleton.h"

// Tells analytics how levels go, for those who balance them. What happens in the battle is heard by itself.
class LevelReport final : public Singleton<LevelReport> {
 public:
  LevelReport();
  static void OnQuit();  // the player left

 private:
  Life _life;
  bool _isNew = false;  // the run began just now
};
