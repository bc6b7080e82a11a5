#pragma once
#include "services/strategy/Model.h"

namespace Korvo {
// Decides what comes at a place of the game, if anything does.
//
// The rows of that name are tried in their order. One counts if its condition holds and its own rhythm allows it
// (KVOPersona::Calculation). Then one of its items is drawn by weight, out of those whose own condition, time and
// limits allow them; one whose window is open already goes first. "none" in the draw means: nothing this time. Another
// place may be asked before (`glPart`) or if nothing was found (`defaultFill`).
class KVOPSNode {
 public:
  static constexpr std::string_view NONE = "none";
  struct Choice {
    std::string node, params;
    const KVOPSItemModel* item;
  };

  explicit KVOPSNode(std::string params = {}) : _params(std::move(params)) {}  // what the caller says of the moment
  std::optional<Choice> GetOPSItem(const std::string& node) const;
  std::vector<Choice> GetOPSItemList(const std::string& node) const;  // of node_1, node_2 ... until one is missing
  // Opens the windows of all items of that place that may come; answers them.
  std::vector<Choice> SetOPSItemActivate(const std::string& node) const;

  static bool IsHandedOut(const KVOPSItemModel& item);  // or else it only comes as part of another

 private:
  std::string _params;
};

// The row of that item whose condition holds.
const KVOPSItemModel* GetOPSItemByName(const std::string& id);
}  // namespace Korvo
