#pragma once
namespace Korvo {
// How hard a level is for this player: the mode that the strategy gives to levels whose numbers end like this one; 1 if
// it says nothing.
class KVOPSLvList {
 public:
  static int GetLvSuffix(int level);
};
}  // namespace Korvo
