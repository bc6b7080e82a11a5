#include "config/Heroes.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/CollectModule.h"
#include "ui/parts/CollectItem.h"
#include "ui/parts/GrowthDetails.h"
#include "ui/parts/SkillItem.h"

// A hero in detail, and his next level. Argument: his RoleCfg, or the HeroData of one who is only looked at.
class UIHeroPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::HeroUpLevel>([this] {
      AudioManager::PlayAudio(EAudio::TowerUpgrade);
      Refresh();
    });
    AddListener<EGameEvent::PropChange>([this] { Refresh(); });
    AddListener<EGameEvent::AdWatched>([this] { Refresh(); });
    _isReadOnly = HasArg<HeroData>(0);
    if (_isReadOnly) _shown = Arg<HeroData>(0);
    _heroData = _isReadOnly ? &_shown : CollectModule::Instance().GetHeroData(Arg<int>(0));
    Refresh();
  }

  void OnClickUp() {
    if (!_heroData) return;
    if (!BagModule::Instance().IsEnough(details->Price())) return Util::FloatTips("Common_PropLack");
    CollectModule::Instance().UpLevelHero(_heroData->ID);
    Celebrate(heroItem->object);
  }

  FIELDS_OF(WindowBase, heroItem, heroName, heroDesc, skillTemp, details)
  ACTIONS(&UIHeroPop::OnClickUp)

 private:
  void Refresh() {
    const RoleCfg* row = _heroData ? RoleConfig::Get(_heroData->ID) : nullptr;
    if (!row) return;
    heroItem->SetData(*_heroData, _isReadOnly);
    heroName->SetText(Util::GetLocalize(row->Name));
    heroDesc->SetText(Util::GetLocalize(row->Desc));
    ShowRows(skillTemp, SkillItem::SkillsOf(row->ID),
             [this](SkillItem& item, int skill) { item.SetHeroSkill(skill, _heroData->IsUnlock); });

    const bool canGrow = _heroData->IsUnlock && !_isReadOnly;
    const auto price = canGrow ? CollectModule::Instance().GetRoleUpLevelCost(*_heroData) : BagModule::Costs();
    const int next = _heroData->Level + (price.size() > 0 ? 1 : 0);
    constexpr int ATTRIBUTES = 10;  // there is no room for more
    details->Show(CollectModule::GetHeroAttr(*_heroData), CollectModule::CalcHeroAttr(row->ID, next), price, canGrow,
                  ATTRIBUTES);
    details->ShowLock(_heroData->IsUnlock ? 0 : int{row->Unlock});
    details->uplevelList->Refresh(*_heroData);
  }

  const HeroData* _heroData = nullptr;
  HeroData _shown;
  bool _isReadOnly = false;
  Bound<HeroItem> heroItem;
  Bound<Text> heroName, heroDesc;
  Bound<SkillItem> skillTemp;
  Bound<GrowthDetails> details;
};
EXPORT_CLASS(UIHeroPop)
