#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// The talents: one chain in the order of the table, bought one after the other.
class TalentModule final : public DataBase<TalentModule> {
 public:
  void Init() override;

  int CurTalentId() const { return _curTalentId.Get(); }  // the next to buy; the last one when all are bought
  int MaxTalentID() const;
  const OrderedMap<int, bool>& TalentDic() const { return _talentDic.Get(); }
  bool IsUnlocked(int id) const { return _talentDic.GetValue(id); }

  bool CanUnlock(int id, bool quite) const;  // unless `quite`, tells the player why not
  void UnLock(int id, const std::function<void()>& callback = {});

  // What the talents add to such actors, in the integers of the tables.
  OrderedMap<EAttr, int> GetTalentAttr(ETalentTarget target) const;

 private:
  void FindNext();
  void CheckRed();

  SerializeInt _curTalentId{"TalentModule.CurTalentId", 0};
  SerializeDictionary<int, bool> _talentDic{"TalentModule.TalentDic"};
};
