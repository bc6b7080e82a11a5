#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/towers/ActorTower.h"
#include "config/Props.h"
#include "config/Skills.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Screen.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/AttrManager.h"
#include "ui/menus/TargetTags.h"

// What a tower on the board can do, beside it. Argument: its instance id.
class TowerInfoPopup final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _insID = Arg<int>(0);
    AddListener<EGameEvent::BattleState>([this] { OnClickClose(); });
    // It may merge while it is looked at.
    AddListener<EGameEvent::BattleMerge>([this](int merged, int from, int to) {
      if (_insID != from && _insID != to) return;
      _insID = merged;
      Refresh();
    });
    Refresh();
  }

  FIELDS_OF(WindowBase, content, quality, icon, title, targetTags, stars, attrTemp)

 private:
  void Refresh() {
    const auto* tower = dynamic_cast<const ActorTower*>(BattleManager::GetActor(_insID));
    const TowerInfoCfg* row = tower ? TowerInfoConfig::Get(tower->TowerID()) : nullptr;
    if (!row) {
      if (_insID) OnClickClose();
      return;
    }
    icon->SetSprite(tower->Cfg().Icon);
    if (const QualityCfg* frame = QualityConfig::Get(tower->Quality())) quality->SetSprite(frame->SquareQuality);
    title->SetText(Util::GetLocalize(row->Name));
    targetTags->Show(row->TargetTypes);
    for (std::size_t i = 0; i < stars.size(); ++i)
      stars[i]->SetSprite(static_cast<int>(i) < tower->Star() ? "common/star" : "common/star_off");

    std::vector<const AttributeCfg*> attributes;
    for (const AttributeCfg& attribute : AttributeConfig::GetList())
      if (IsShown(*tower, attribute)) attributes.push_back(&attribute);
    ShowRows(attrTemp, attributes, [&](Object& line, const AttributeCfg* attribute) {
      const int value = tower->GetAttrInt(attribute->ID);
      line.Find("icon")->Get<Image>()->SetSprite(attribute->Icon);
      line.Find("name")->Get<Text>()->SetText(Util::GetLocalize(AttrExt::Name(*attribute, value)));
      line.Find("value")->Get<Text>()->SetText(AttrManager::GetConfigAttrString(*attribute, value));
    });
    Place(*tower);
  }

  // What it has itself. Bonuses are in the numbers already.
  static bool IsShown(const ActorTower& tower, const AttributeCfg& attribute) {
    if (attribute.NamePlus.empty() || tower.GetAttrInt(attribute.ID) == 0) return false;
    const auto own = tower.AllAttr().ListAttr();
    const auto& rows = AttributeConfig::GetList();
    return std::any_of(own.begin(), own.end(), [&](const AttributeData& one) { return one.Type == attribute.ID; }) &&
           std::none_of(rows.begin(), rows.end(), [&](const AttributeCfg& row) { return row.BonusID == attribute.ID; });
  }

  // Above the tower, or below it if there is no room; never beyond the edges.
  void Place(const ActorTower& tower) {
    constexpr float GAP = 60, MARGIN = 12;
    Layout::Rebuild(content);
    const glm::vec2 half = content->Size() / 2.f, room = Screen::Size() / 2.f - half - MARGIN;
    content->SetWorldPosition(UIManager::UICamera().ToWorld(BattleRoot::WorldPosToScreen(tower.WorldPos())));
    const glm::vec2 at = content->position;
    const float above = at.y + GAP + half.y;
    content->position = {std::clamp(at.x, -room.x, room.x), above <= room.y ? above : at.y - GAP - half.y};
  }

  Bound<Object> content, attrTemp;
  Bound<Image> quality, icon;
  Bound<Text> title;
  Bound<TargetTags> targetTags;
  std::vector<Bound<Image>> stars;
  int _insID = 0;
};
EXPORT_CLASS(TowerInfoPopup)
