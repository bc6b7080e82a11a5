#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Image.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "ui/menus/TargetTags.h"

// Something that opens: a tower, a skill, a hero, a part of the game.
class UnlockItemView final : public Component {
 public:
  int MainTabIndex = 0;  // where it lives
  Bound<Object> card;    // what moves

  void Show(int id) {
    card->scale = {1, 1};
    card->position = {0, 0};
    targetTags->Show({});
    const UnLockCfg* row = UnLockConfig::Get(id);
    if (!row) return;
    MainTabIndex = row->MainTabIndex;
    imgIcon->SetSprite(row->Atlas + "/" + row->Icon);
    textName->SetText(Util::GetLocalize(row->FunctionName));
    const TowerInfoCfg* tower = nullptr;
    if (row->FunctionType == EFunctionType::Tower || row->FunctionType == EFunctionType::Skill)
      tower = TowerInfoConfig::Get(row->FunctionID);
    const RoleCfg* hero = row->FunctionType == EFunctionType::Role ? RoleConfig::Get(row->FunctionID) : nullptr;
    if (tower) targetTags->Show(tower->TargetTypes);
    const QualityCfg* quality = QualityConfig::Get(tower ? int(tower->Quality) : hero ? int(hero->Quality) : 1);
    if (quality) imgQuality->SetSprite(quality->FrameQuality);
  }
  FIELDS_OF(Component, card, imgQuality, imgIcon, textName, targetTags)

 private:
  Bound<Image> imgQuality, imgIcon;
  Bound<Text> textName;
  Bound<TargetTags> targetTags;
};
EXPORT_CLASS(UnlockItemView)

// Things that have opened, or that will open next. Arguments: 1 for the former, 2 for the latter, and their ids.
class UIUnlockPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _isNew = Arg<int>(0) == 1;
    const auto ids = Arg<std::vector<int>>(1);
    const UnLockCfg* first = ids.empty() ? nullptr : UnLockConfig::Get(ids.front());
    _isFlying = false;
    goTitleUnlock->SetActive(_isNew);
    goTitleUnlock->alpha = 1;
    goTitlePreview->SetActive(!_isNew);
    textPreviewTitle->object->SetActive(!_isNew);
    textPreviewTitle->SetText(Util::GetLocalize(
        "tower_lock_tip", first && first->UnlockType == EUnlockType::PassLevel ? first->Condition : 0));
    _items.clear();
    ShowRows(itemTemp, ids, [this](UnlockItemView& item, int id) {
      item.Show(id);
      _items.push_back(&item);
    });
  }

  // What is new flies to the tab where the player will find it.
  void OnClickClose() override {
    if (!_isNew || !UIManager::IsOpen("UIMainWindow")) return WindowBase::OnClickClose();
    if (!_isFlying) Start(shown, FlyHome());
  }

  FIELDS_OF(WindowBase, goTitleUnlock, goTitlePreview, textPreviewTitle, itemTemp)

 private:
  Task<> FlyHome() {
    constexpr float FLIGHT = .45f;
    _isFlying = true;
    Tween::Fade(goTitleUnlock, 0).For(FLIGHT / 2).Unscaled();
    const auto& tabs = Scene::Find("UIMainWindow/root/tabs")->Children();
    for (const UnlockItemView* item : _items) {
      Object* tab = tabs[static_cast<std::size_t>(std::clamp(item->MainTabIndex, 0, 4))];
      Tween::MoveWorld(item->card, tab->WorldPosition()).For(FLIGHT).Ease(EEase::InCubic).Unscaled();
      Tween::Scale(item->card, .2f).For(FLIGHT).Unscaled();
    }
    co_await UnscaledSeconds(FLIGHT);
    for (const UnlockItemView* item : _items) item->object->SetActive(false);
    WindowBase::OnClickClose();
  }

  Bound<Object> goTitleUnlock, goTitlePreview;
  Bound<Text> textPreviewTitle;
  Bound<UnlockItemView> itemTemp;
  std::vector<UnlockItemView*> _items;
  bool _isNew = false, _isFlying = false;
};
EXPORT_CLASS(UIUnlockPop)
