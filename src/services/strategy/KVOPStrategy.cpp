/*
 * Loads the strategy and looks things up in it. Init decrypts the shipped text, lets one sent
 * online take its place if that can be read and has places, and hands the result to Use, which
 * gives each name of a place its own row. The finders return pointers into the model, or null, and
 * a further call of Use makes these pointers invalid.
 */
#include "services/strategy/KVOPStrategy.h"

#include "engine/Json.h"
#include "engine/Pack.h"
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/strategy/Cipher.h"

namespace Korvo {
namespace {
template <class List, class Test>
auto FindFirst(const List& list, Test test) -> decltype(&list.front()) {
  const auto found = std::find_if(list.begin(), list.end(), test);
  return found == list.end() ? nullptr : &*found;
}
}  // namespace

const char* KVOPStrategy::Key() { return HEARTHWALL_STRATEGY_KEY; }

void KVOPStrategy::Init() {
  // Set before loading, so a failed load is not tried again. Use sets it too, so a strategy handed
  // over directly is not replaced by a later Init.
  if (std::exchange(_isInit, true)) return;
  const std::string_view shipped = GamePack().FindText(ASSET);
  const auto text = Decrypt(shipped, Key());
  auto model = text ? FromJson<KVOPStrategyModel>(*text) : std::nullopt;
  if (!model) return KVLog::Log_Error("there is no strategy: ", ASSET, shipped.empty() ? " is missing" : " is damaged");

  // What the studio sends under the version's name takes its place, if it is one.
  if (const std::string version = model->VERSION.empty() ? std::string() : model->VERSION.front().info;
      !version.empty())
    if (const std::string online = DeviceQueries::UTGetOnlineConfig("strategy_" + version); !online.empty()) {
      auto newer = FromJson<KVOPStrategyModel>(online);
      // A text that can be read but has no places is refused, and the shipped model stays.
      if (newer && !newer->OPSNODE.empty())
        model = std::move(newer);
      else
        KVLog::Log_Strategy_Color(1, "what was sent in place of ", version, " is no strategy");
    }
  Use(std::move(*model));
  KVLog::Log_Strategy_Color(1, "strategy ", GetVersion(), " of ", GetGameName());
}

void KVOPStrategy::Use(KVOPStrategyModel model) {
  _isInit = true;
  // A row named "a,b" becomes two rows, a and b, with the same contents. The order is kept,
  // because the rows of a place are tried in turn.
  std::vector<KVOPSNodeModel> nodes;
  for (const KVOPSNodeModel& node : model.OPSNODE)
    for (std::string& name : KVUtil::GetStringBySplit(node.NODE, ',', node.NODE.size() + 1))
      if (!name.empty()) nodes.emplace_back(node).NODE = std::move(name);
  model.OPSNODE = std::move(nodes);
  _model = std::move(model);
}

const KVOPSNodeModel* KVOPStrategy::GetOPSNodeByName(std::string_view name) const {
  return FindFirst(_model.OPSNODE, [&](const KVOPSNodeModel& node) { return node.NODE == name; });
}
// The row's condition is not asked here, so this finds the first row of that id even if it could
// not be chosen now.
const KVOPSItemModel* KVOPStrategy::GetOPSItemByName_2(std::string_view id) const {
  return FindFirst(_model.OPSITEMLIST, [&](const KVOPSItemModel& item) { return !id.empty() && item.ID == id; });
}
const KVOPSPushModel* KVOPStrategy::GetPushModelByID(std::string_view id) const {
  // Compared as text, so "7" finds push 7 but "07" does not.
  return FindFirst(_model.PUSHLIST, [&](const KVOPSPushModel& push) { return std::to_string(push.ID) == id; });
}
const KVOPSPushModel* KVOPStrategy::GetPushModelByNode(std::string_view node) const {
  // An empty name finds nothing, or else it would match a push that has no node.
  return FindFirst(_model.PUSHLIST, [&](const KVOPSPushModel& push) { return !node.empty() && push.NODE == node; });
}

void KVOPStrategy::RefreshNodeDebug(const std::string& node, const std::vector<std::string>& items) {
  if (!KVLog::IsDebug()) return;
  // An empty answer leaves the former entry in place, but the event is raised all the same.
  if (!items.empty()) m_OPSNodeDics[node] = fmt::to_string(fmt::join(items, ", "));
  Channel::Raise(CODE_NODE_ASKED);
}

std::string KVOPStrategy::GetAdjustToken(std::string_view name) const {
  for (const KVOPSAdjustModel& token : _model.AJLIST) {
    if (token.NAME != name) continue;
    if (DeviceQueries::UTIsDT()) return token.TOKEN_ANDROID;
    // Amazon and RuStore are asked before plain Android, so a device for which both hold gets the
    // store's own token.
    if (DeviceQueries::UTIsAmazon()) return token.TOKEN_AMAZON;
    if (DeviceQueries::UTIsRustore()) return token.TOKEN_RUSTORE;
    if (DeviceQueries::UTIsAndroid()) return token.TOKEN_ANDROID;
    if (DeviceQueries::UTIsIOS()) return token.TOKEN_IOS;
  }
  return {};
}
}  // namespace Korvo
