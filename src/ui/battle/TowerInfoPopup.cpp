#include "battle/buildings/BattleStandby.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "config/Props.h"
#include "config/Skills.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "ui/parts/AttrList.h"
#include "ui/parts/StarRow.h"
#include "ui/parts/TargetTags.h"

// What a tower can do. Arguments: its instance id, whether an arrow points at it, and whether the card lies above the
// tray instead of beside the tower.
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
    arrow->SetActive(false);
    if (Arg<bool>(1)) PlayControlSound("card");  // nobody asked for it
    Refresh();
  }
  void OnLateFrame() override {
    const ActorBase* tower = BattleManager::GetActor(_insID);
    if (!tower || !Arg<bool>(1) || State() != EWindowState::Show || IsTweening()) return;
    arrow->SetActive(true);
    arrow->position = {OnWindow(tower->WorldPos()).x, content->position.y - content->Size().y / 2.f - 22};
  }

  FIELDS_OF(WindowBase, content, quality, icon, title, targetTags, stars, textDesc, attrList, arrow)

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
    textDesc->SetText(Util::GetLocalize(row->Description));
    stars->Show(tower->Star());

    AttrList::Attributes attributes;
    for (const AttributeCfg& attribute : AttributeConfig::GetList())
      if (IsShown(*tower, attribute)) attributes[attribute.ID] = tower->GetAttr(attribute.ID);
    attrList->Refresh(attributes);
    Place(*tower);
  }

  // What it has itself. Bonuses are in the numbers already.
  static bool IsShown(const ActorTower& tower, const AttributeCfg& attribute) {
    if (tower.GetAttrInt(attribute.ID) == 0) return false;
    const auto own = tower.Attr().ListAttr();
    const auto& rows = AttributeConfig::GetList();
    return std::any_of(own.begin(), own.end(), [&](const AttributeData& one) { return one.Type == attribute.ID; }) &&
           std::none_of(rows.begin(), rows.end(), [&](const AttributeCfg& row) { return row.BonusID == attribute.ID; });
  }

  glm::vec2 OnWindow(glm::vec2 world) const { return object->ToLocal(BattleRoot::ToInterface(world)); }

  // Above the tower, or below it if there is no room; never beyond the edges.
  void Place(const ActorTower& tower) {
    constexpr float BESIDE = 60, TRAY = 124, MARGIN = 12;
    Layout::Rebuild(content);
    const glm::vec2 half = content->Size() / 2.f, room = Screen::Size() / 2.f - half - MARGIN;
    glm::vec2 at = OnWindow(tower.WorldPos());
    float gap = BESIDE;
    if (Arg<bool>(2)) {
      at.y = OnWindow(BattleStandby::Instance().object->WorldPosition()).y;
      gap = TRAY;
    }
    const float above = at.y + gap + half.y;
    content->position = {std::clamp(at.x, -room.x, room.x), above <= room.y ? above : at.y - gap - half.y};
  }

  Bound<Object> content, arrow;
  Bound<Image> quality, icon;
  Bound<Text> title, textDesc;
  Bound<TargetTags> targetTags;
  Bound<AttrList> attrList;
  Bound<StarRow> stars;
  int _insID = 0;
};
EXPORT_CLASS(TowerInfoPopup)
