#include "ui/battle/MonsterPreviewPopup.h"

#include "config/Levels.h"
#include "engine/ShowRows.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/Faces.h"
#include "ui/battle/LevelPreview.h"

class UIMonsterPreviewPop;

void MonsterItem::Refresh(int id) {
  const MonsterInfoCfg* info = MonsterInfoConfig::Get(id);
  if (!info) return;
  ShowFace(*quality, *icon, *info);
  name->SetText(Util::GetLocalize(info->Name));
  boss->SetActive(info->Quality == EEnemyQuality::Boss);
  type->Show({info->Type});
}
EXPORT_CLASS(MonsterItem)

void MonsterPreviewPopup::Show(const std::vector<int>& kinds) {
  ShowRows(previewItem, kinds, [this](MonsterItem& item, int id) {
    item.Refresh(id);
    item.object->Get<Button>()->clicked.Set(life, [this, id] {
      if (IsListStep()) Hide();
      UIManager::OpenPop<UIMonsterPreviewPop>(EPreviewType::Monster, id);
    });
  });
  object->SetActive(true);
  Tween::Stop(root);
  Tween::Scale(root, 1).From(0).For(.2f).Ease(EEase::OutBack).Unscaled();
}
EXPORT_CLASS(MonsterPreviewPopup)
