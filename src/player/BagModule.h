#pragma once
// The room player/: what a player owns and how far he is, one module for each kind of thing. Only its module changes
// it, and answers for what ads and purchases give.

#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct ExchangeCfg;
struct PropCfg;

// How much of each prop the player has. Everything he gets or spends passes here and is told by PropChange; whole
// rewards, with their boxes and bonuses, come through RewardManager.
class BagModule final : public DataBase<BagModule> {
 public:
  static constexpr int COIN = 1, DIAMOND = 2, NO_AD_CARD = 7, STAMINA = 10, VIP_EXP = 11;

  // A price: props and how much of each. The tables write it as two lists, in which a prop may stand twice.
  using Costs = OrderedMap<int, int>;
  static Costs ToCosts(std::span<const int> ids, std::span<const int> counts);

  void Init() override;

  double GetPropNum(int id) const;
  bool IsEnough(int id, double count) const { return GetPropNum(id) >= count; }
  bool IsEnough(const Costs& costs) const;
  bool GetPropIsEnough(const Costs& costs) const;  // the same, and logs what is missing

  void AddProp(int id, int count);
  void UseProp(int id, int count);                      // what there is, if that is less
  bool UseProp(const Costs& costs);                     // all of it or nothing
  int UseChipNum() const { return _useChipNum.Get(); }  // heroes' and towers' chips that were ever spent

  // How many of these prices, one after the other, the player can pay, and what they come to. A prop `ignored` is not
  // asked for.
  struct Payable {
    int count = 0;
    Costs costs;
  };
  Payable GetPayable(std::span<const Costs> prices, int ignored = 0) const;

  // ---- when something is missing
  static const ExchangeCfg* GetExchangeCfgByTarget(int id);
  static std::vector<int> GetWayByPropID(int id);
  static void GotoWay(int getWayID);

 private:
  void SetProp(int id, int count, bool isAdd);

  SerializeDouble _coin{"BagModule.Coin", 0};
  SerializeDouble _diamond{"BagModule.Diamond", 0};
  SerializeDictionary<int, int> _dicProp{"BagModule.DicProp"};
  SerializeInt _useChipNum{"BagModule.UseChipNum", 0};
};
