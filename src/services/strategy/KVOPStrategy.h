#pragma once
#include "engine/Singleton.h"
#include "services/strategy/Model.h"

namespace Korvo {
// The strategy that holds: the one that came with the game, or the one the studio put in its place from afar. Without
// one every place of the game stays quiet.
class KVOPStrategy final : public Singleton<KVOPStrategy> {
 public:
  static constexpr const char* ASSET = "strategy/android_max";  // in the pack, enciphered with the build's own key
  static const char* Key();

  void Init();  // reads it, once
  void Use(KVOPStrategyModel model);
  void DropPushes(const std::function<bool(const KVOPSPushModel&)>& isGone) { std::erase_if(_model.PUSHLIST, isGone); }

  const std::vector<KVOPSNodeModel>& GetNode() const { return _model.OPSNODE; }  // each names one place
  const std::vector<KVOPSItemModel>& GetItemList() const { return _model.OPSITEMLIST; }
  const std::vector<KVOLvModel>& GetLvList() const { return _model.LVLIST; }
  const std::vector<KVOAdjustModel>& GetEventList() const { return _model.EVENTLIST; }
  const std::vector<KVOTestListModel>& GetTestList() const { return _model.TESTLIST; }
  const std::vector<KVOPSPushModel>& GetPushList() const { return _model.PUSHLIST; }
  const std::vector<KVOPSAdjustModel>& GetAdjustList() const { return _model.AJLIST; }
  const KVOPStrategyModel& Model() const { return _model; }

  const KVOPSNodeModel* GetOPSNodeByName(std::string_view name) const;
  const KVOPSItemModel* GetOPSItemByName_2(std::string_view id) const;  // whatever its condition
  const KVOPSPushModel* GetPushModelByID(std::string_view id) const;
  const KVOPSPushModel* GetPushModelByNode(std::string_view node) const;
  std::string GetAdjustToken(std::string_view name) const;  // for the store this build is for
  std::string GetVersion() const { return First().info; }
  std::string GetGameName() const { return First().gameName; }
  std::string GetAbbreviation() const { return First().abbreviation; }

  // For testers: what each list of places brought when it last brought anything, "gift, rate".
  OrderedMap<std::string, std::string> m_OPSNodeDics;
  void RefreshNodeDebug(const std::string& node, const std::vector<std::string>& items);

 private:
  KVOPSVersionModel First() const { return _model.VERSION.empty() ? KVOPSVersionModel() : _model.VERSION.front(); }
  KVOPStrategyModel _model;
  bool _isInit = false;
};
}  // namespace Korvo
