#pragma once
#include "services/strategy/KVOPSNode.h"

namespace Korvo {
enum class KVResultAdType { unknown, noAds, fail, success };

// Where an ad lies that does not cover the screen: a banner at its bottom or top, a native one in this frame, in
// pixels.
struct KVAdPlace {
  bool isBottom = true;
  int width = 0, height = 0, x = 0, y = 0;
};

// Something that the strategy has chosen for a place of the game. Say when the player sees it, and when he takes it up:
// then it does what its action names, and answers once how that went.
class KVOPSItem {
 public:
  using onAdCallback = std::function<void(KVResultAdType result)>;
  static constexpr const char *LAUNCH = "launch", *RESUME = "resume";  // places that show ads of their own kind

  explicit KVOPSItem(KVOPSNode::Choice choice) : _choice(std::move(choice)) {}

  const KVOPSItemModel& Model() const { return *_choice.item; }
  OrderedMap<std::string, std::string> GetInfos() const { return ParseDic(Model().INFO); }
  OrderedMap<std::string, std::string> GetItems() const { return ParseDic(Model().ITEM); }
  bool IsFirstShow() const;  // its window is open, and nobody has seen it yet

  void ActionShow(const std::string& extraParams = {});
  void ActionClick(onAdCallback answer = {}, const KVAdPlace& place = {}) const;

  std::optional<KVOPSItem> GetKVOPSItem() const;  // what a `proList` stands for: the first that may come
  std::vector<KVOPSItem> GetKVOPSItemList() const;

 private:
  void ShowBanner(bool isBottom) const;
  KVResultAdType ShowNative(const KVAdPlace& place) const;
  void Succeed() const;
  Table Extras() const;

  KVOPSNode::Choice _choice;
  std::string _extraParams;
};
}  // namespace Korvo
