#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Image.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"
#include "ui/parts/FlyHome.h"
#include "ui/parts/SkillItem.h"
#include "ui/parts/TargetTags.h"

// Something that opens: a tower, a skill, a hero, a part of the game.
class UnlockItemView final : public Component {
 public:
  void Show(int id) {
    _id = id;
    _mainTabIndex = 0;
    targetTags->Show({});
    const UnLockCfg* row = UnLockConfig::Get(id);
    if (!row) return;
    _mainTabIndex = row->MainTabIndex;
    imgIcon->SetSprite(PictureOf(*row));
    textName->SetText(Util::GetLocalize(row->FunctionName));
    const TowerInfoCfg* tower = nullptr;
    if (row->FunctionType == EFunctionType::Tower || row->FunctionType == EFunctionType::Skill)
      tower = TowerInfoConfig::Get(row->FunctionID);
    const RoleCfg* hero = row->FunctionType == EFunctionType::Role ? RoleConfig::Get(row->FunctionID) : nullptr;
    textDesc->SetText(Util::GetLocalize(tower ? tower->Description : hero ? hero->Desc : row->Desc));
    if (tower) targetTags->Show(tower->TargetTypes);
    if (hero) targetTags->Show(hero->Target);
    const QualityCfg* quality = tower || hero ? QualityConfig::Get(tower ? tower->Quality : hero->Quality) : nullptr;
    imgQuality->object->SetActive(quality);
    if (quality) imgQuality->SetSprite(quality->FrameQuality);
    effect->SetActive(!quality && UnlockManager::GetIsUnlockById(id));
    ShowRows(skillTemp, SkillItem::SkillsOf(hero ? hero->ID : 0),
             [](SkillItem& item, int skill) { item.SetHeroSkill(skill, true); });
  }
  // To its tab, or to the button behind which it is found.
  void FlyHome() const {
    Object* button = _id == UnlockManager::VIP          ? Scene::Find("UILevelWindow/root/level/right/btn_vip")
                     : UnlockManager::OpensPicture(_id) ? Scene::Find("UIMainWindow/root/resource_bar/avatar")
                                                        : nullptr;
    ::FlyHome(*imgIcon, button && button->IsActive() ? button : HomeOfTab(_mainTabIndex));
  }
  FIELDS_OF(Component, imgQuality, imgIcon, textName, textDesc, targetTags, effect, skillTemp)

 private:
  Bound<Image> imgQuality, imgIcon;
  Bound<Text> textName, textDesc;
  Bound<TargetTags> targetTags;
  Bound<Object> effect;
  Bound<SkillItem> skillTemp;
  int _id = 0, _mainTabIndex = 0;
};
EXPORT_CLASS(UnlockItemView)

// Something that has opened, or all that will open next. Arguments: 1 for the former, 2 for the latter, and the ids.
class UIUnlockPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _isNew = Arg<int>(0) == 1;
    const auto ids = Arg<std::vector<int>>(1);
    const UnLockCfg* first = ids.empty() ? nullptr : UnLockConfig::Get(ids.front());
    title->SetText(Util::GetLocalize(_isNew ? "unlock_title" : "unlock_preview_title"));
    rays->SetActive(_isNew);
    textPreviewTitle->object->SetActive(!_isNew);
    textPreviewTitle->SetText(Util::GetLocalize(
        "tower_lock_tip", first && first->UnlockType == EUnlockType::PassLevel ? first->Condition : 0));
    _items = ShowRows(itemTemp, ids);
    if (_isNew) UnlockManager::Instance().OnShown(ids);
  }

  // What is new flies to where the player will find it.
  void OnClose() override {
    if (_isNew)
      for (const UnlockItemView* item : _items) item->FlyHome();
    WindowBase::OnClose();
  }

  FIELDS_OF(WindowBase, rays, title, textPreviewTitle, itemTemp)

 private:
  Bound<Object> rays;
  Bound<Text> title, textPreviewTitle;
  Bound<UnlockItemView> itemTemp;
  std::vector<UnlockItemView*> _items;
  bool _isNew = false;
};
EXPORT_CLASS(UIUnlockPop)
