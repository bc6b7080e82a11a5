#pragma once
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// What the red dots of the interface are for. A hundred belongs together: its first member is for the button that
// leads to the others. Some have one for each id or level on top of their last member.
enum class ERedType {
  None = 0,
  MODULE = 100,
  LEVEL = 100,
  LEVEL_REWARD = 101,
  LEVEL_OVERVIEW_REWARD = 102,
  LEVEL_OVERVIEW_REWARD_NORMAL = 103,  // + ELevelMode
  LEVEL_OVERVIEW_REWARD_HERO = 104,
  LEVEL_OVERVIEW_REWARD_EPIC = 105,
  BAG = 200,
  BAG_UPGRADE = 201,
  SHOP = 300,  // + EShopType
  SHOP_BOX = 301,
  SHOP_DISCOUNT = 302,
  SHOP_RESOURCE = 303,
  SHOP_DIAMOND = 304,
  SHOP_MONTH_CARD = 305,
  SHOP_AD_TICKET = 306,
  SVEENDAYSIGN = 400,
  OFFLINEREWARD = 401,
  COLLECT = 500,
  TALENT = 600,
  ACTIVITY = 700,
  FIRST_RECHARGE = 701,
  SAVE_SOLDIER = 702,
  ADD_GAME_CLUB = 703,
  DAILY_GIFT = 705,
  LIMIT_GIFT = 706,
  AD_FREE_GIFT = 707,
  PASSPORT = 708,
  CHALLENGE = 800,
  GOLD_DRAGON = 801,
  VIP = 900,
  VIP_DAILY_REWARD = 901,
  VIP_LEVEL_0 = 910,  // + level
  PROFILE = 1100,
  HEAD = 1200,
  HEAD_0 = 1201,  // + head
  FRAME = 1300,
  FRAME_0 = 1301,  // + frame
  RANKING = 1400,
  RANKING_REWARD_NORMAL = 1401,  // + ELevelMode
  RANKING_REWARD_HERO = 1402,
  RANKING_REWARD_EPIC = 1403,
  BASE_CULTIVATE = 1500,
};
template <>
struct EnumRange<ERedType> {
  static constexpr int First = 0, Count = 1501;
};
constexpr ERedType operator+(ERedType base, int add) { return static_cast<ERedType>(static_cast<int>(base) + add); }

// The red dots. Modules set them whenever something changes and anew at each start; widgets ask, and look again on
// RedUpdate.
class RedManager final : public DataBase<RedManager> {
 public:
  void Init() override;

  void SetRed(ERedType type, bool isRed);
  // One that nobody set is red if any other of its hundred is.
  bool GetRed(ERedType type) const;

  // For what is red each day until the player has looked at it.
  void DailyCheck(ERedType type);  // he has
  bool GetDailyCheckRed(ERedType type) const { return !_listDailyCheck.Contains(static_cast<int>(type)); }

 private:
  OrderedMap<int, bool> _red;
  SerializeList<int> _listDailyCheck{"RedModule.DailyCheck"};
};
