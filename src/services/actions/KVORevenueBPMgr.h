#pragma once
#include "engine/Singleton.h"
#include "engine/Task.h"

namespace Korvo {
// What advertisements and purchases bring is small change. It is gathered in the player's profile and told in rounder
// sums, so that those who buy advertisements can learn from it.
class KVORevenueBPMgr final : public Singleton<KVORevenueBPMgr> {
 public:
  static constexpr const char* AD = "ad";
  void PutAllEvent(const std::string& type, double revenue, const std::string& currency);

 private:
  Task<> Watch(std::string type, std::string currency);
  Life _watch;
};
}  // namespace Korvo
