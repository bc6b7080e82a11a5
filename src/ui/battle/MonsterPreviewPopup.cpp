#include "ui/battle/MonsterPreviewPopup.h"

#include "config/Levels.h"
#include "engine/ShowRows.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/Faces.h"
#include "ui/battle/LevelPreview.h"

class UIMonsterPreviewPop;

void MonsterItem::Refresh(int id, int number) {
  const MonsterInfoCfg* info = MonsterInfoConfig::Get(id);
  if (!info) return;
  ShowFace(*quality, *icon, *info);
  name->SetText(Util::GetLocalize(info->Name));
  count->SetText(number ? fmt::format("x{}", number) : "");
  boss->SetActive(info->Quality == EEnemyQuality::Boss);
  type->Show({info->Type});
}
EXPORT_CLASS(MonsterItem)

void MonsterPreviewPopup::Show(const OrderedMap<int, int>& kinds) {
  ShowRows(previewItem, kinds, [this](MonsterItem& item, const std::pair<int, int>& kind) {
    const int id = kind.first;
    item.Refresh(id, kind.second);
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
