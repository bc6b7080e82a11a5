#pragma once
#include "engine/OrderedMap.h"
#include "engine/Singleton.h"

namespace Korvo {
// What each place of the game may do how often, the player's strategy tags, and what is noted when the game starts.
class KVOPersona final : public Singleton<KVOPersona> {
 public:
  // By name, each a whole number:
  //   maxTimes      how often a day something may be done there
  //   cdSeconds     how long nothing comes after something was shown
  //   hitGapTimes   only every so manieth question counts
  //   initTimes     where that count begins
  using Calculation = OrderedMap<std::string, std::string>;

  void InitData();  // once a start

  bool AnalyzingCalculation(const std::string& node, const Calculation& rules);  // whether something may come there now
  void SetShowByNode(const std::string& node);
  void SetClickByNode(const std::string& node);

  void SetOPSTAG(const std::string& id, const std::string& tag);
  void RemoveOPSTag(const std::string& id, const std::string& tag);
  bool IsContainsTag(const std::string& idAndTag) const;

  // ---- seconds since the last one, or since the game started
  void SetGapNgs();
  void SetGapVideo();
  int GetGapNgs() const;
  int GetGapVideo() const;

 private:
  struct Counter {
    std::int64_t shownAt = -1;
    std::int64_t hits = 0;
  };
  int TimesToday(const std::string& node) const;

  Life _life;
  OrderedMap<std::string, Counter> _nodes;
};
}  // namespace Korvo
