/*
 * Lists the privileges of a VIP level and marks what sets it apart from the level before. Refresh
 * compares the two levels and passes the result to Setup, which draws a single line.
 */
#include "ui/parts/VipPrivilegeList.h"

#include "config/Props.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "player/VIPModule.h"
#include "ui/Faces.h"

void VipPrivilegeItem::Setup(int id, bool isNew, bool isIncrease) {
  const VipPrivilegeCfg* row = VipPrivilegeConfig::Get(id);
  if (!row) return;
  constexpr std::string_view GAIN = "086E3C", PLAIN = "2B2140";
  // "6% more Coins": a share unless it divides by 1.
  const double value = double(row->Value) / std::max(row->Divide, 1) * (row->Divide == 1 ? 1 : 100);
  desc->SetText(Util::GetLocalize(row->Desc, isNew || isIncrease ? GAIN : PLAIN, value));
  newTag->SetActive(isNew);
  // EffectID is a prop or an attribute depending on Type. If neither is found, the icon stays as
  // it was.
  if (const PropCfg* prop = row->Type == VIPModule::PROP ? PropConfig::Get(row->EffectID) : nullptr)
    icon->SetSprite(PictureOf(*prop));
  else if (const AttributeCfg* attribute = AttributeConfig::Get(static_cast<EAttr>(row->EffectID)))
    icon->SetSprite(attribute->Icon);
}
EXPORT_CLASS(VipPrivilegeItem)

void VipPrivilegeList::Refresh(int level) {
  // Either may be null: without a row the list is empty, and without a level before everything in
  // it counts as new.
  const VIPCfg *row = VIPConfig::Get(level), *before = VIPConfig::Get(level - 1);
  const auto had = [before](const auto& test) {
    return before && std::any_of(before->Privilege.begin(), before->Privilege.end(), test);
  };
  ShowRows(itemTemp, row ? std::vector<int>(row->Privilege.begin(), row->Privilege.end()) : std::vector<int>(),
           [&](VipPrivilegeItem& item, int id) {
             const VipPrivilegeCfg* now = VipPrivilegeConfig::Get(id);
             // The same type, effect and target with another Value, under whatever id, makes it a
             // changed privilege.
             const bool isIncrease = now && had([now](int old) {
                                       const VipPrivilegeCfg* then = VipPrivilegeConfig::Get(old);
                                       return then && then->Type == now->Type && then->EffectID == now->EffectID &&
                                              then->TargetType == now->TargetType && then->Value != now->Value;
                                     });
             // New is only what the level before had neither under this id nor with another value,
             // so no line is both new and increased.
             item.Setup(id, !isIncrease && !had([id](int old) { return old == id; }), isIncrease);
           });
}
EXPORT_CLASS(VipPrivilegeList)
