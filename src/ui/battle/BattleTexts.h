#pragma once
#include <string>

struct BattleData;
struct BuffCfg;
struct WaveCfg;

// Texts that several windows of a battle show.

std::string TimesLeft(int counter);                 // "2/3", green as long as something is left
const WaveCfg* CurrentWave(const BattleData& run);  // of a level; nullptr without such a row

// What a buff does, with its numbers.
class BuffExt {
 public:
  static std::string GetDesc(const BuffCfg& buff);
};
