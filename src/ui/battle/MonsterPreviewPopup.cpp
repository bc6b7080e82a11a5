#include "battle/controller/BattleData.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleMap.h"
#include "config/Levels.h"
#include "config/Props.h"
#include "engine/Image.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "ui/menus/TargetTags.h"

// A kind of enemies with what one should know about it.
class MonsterItem final : public Component {
 public:
  void Refresh(int id) {
    const MonsterInfoCfg* info = MonsterInfoConfig::Get(id);
    if (!info) return;
    const QualityCfg* frame = QualityConfig::Get(static_cast<int>(info->Quality) + 1);
    if (frame) quality->SetSprite(frame->FrameQuality);
    icon->SetSprite(info->Icon);
    name->SetText(Util::GetLocalize(info->Name));
    desc->SetText(Util::GetLocalize(info->Desc));
    boss->SetActive(info->Quality == EEnemyQuality::Boss);
    type->Show({info->Type});
  }
  FIELDS_OF(Component, quality, icon, name, desc, boss, type)

 private:
  Bound<Image> quality, icon;
  Bound<Text> name, desc;
  Bound<Object> boss;
  Bound<TargetTags> type;
};
EXPORT_CLASS(MonsterItem)

// Who comes, while the game stands still. Argument: a list of MonsterInfoCfg ids.
class MonsterPreviewPopup final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "who comes");
    title->SetText(
        Util::GetLocalize(BattleManager::State() == EBattleState::Battle ? "preview_new" : "battle_next_wave"));
    ShowRows(previewItem, Arg<std::vector<int>>(0), [](MonsterItem& item, int id) { item.Refresh(id); });
  }
  FIELDS_OF(WindowBase, title, previewItem)

 private:
  Bound<Text> title;
  Bound<MonsterItem> previewItem;
};
EXPORT_CLASS(MonsterPreviewPopup)
