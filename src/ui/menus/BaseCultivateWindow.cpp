#include "battle/core/PlayerSide.h"
#include "config/Progress.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "engine/RecycleList.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/TimeHelper.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/AttrManager.h"
#include "player/Attribute.h"
#include "player/BaseCultivateModule.h"
#include "ui/parts/GrowthDetails.h"

// A level of the castle that brings something new.
class BaseUpgradeItem final : public Component {
 public:
  void SetData(const BaseUpgradeCfg& row) {
    const bool isReached = row.ID <= BaseCultivateModule::Instance().CurLevel();
    levelText->SetText(Util::GetLocalize("base_upgrade_level", row.ID));
    desc->SetText(Util::GetLocalize(row.Desc));
    done->SetActive(isReached);
    cards->SetActive(!isReached && !row.RandBuffID.empty());
    object->Get<Image>()->SetSprite(isReached ? "common/paper" : "common/field");
  }
  FIELDS_OF(Component, levelText, desc, cards, done)

 private:
  Bound<Text> levelText, desc;
  Bound<Object> cards, done;
};
EXPORT_CLASS(BaseUpgradeItem)

// The menu's fifth tab: the castle grows, level by level.
class BaseCultivateWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::PropChange>([this] { RefreshCostItems(); });
    AddListener<EGameEvent::LanguageChange>([this] { Refresh(); });
    AddListener<EGameEvent::BaseCultivateUpgrade>([this] { OnBaseUpgrade(); });
    _levels = BaseCultivateModule::Instance().BuffLevels();
    std::erase_if(_levels, [](const BaseUpgradeCfg* row) {
      return row->BuffID.empty() && std::ranges::all_of(row->RandBuffID, PlayerSide::IsVain);
    });
    loopList->Show(_levels.size(),
                   [this](BaseUpgradeItem& item, int i) { item.SetData(*_levels[static_cast<std::size_t>(i)]); });
    loopList->ScrollTo(Place());
    Refresh();
  }

  void OnClickUpgrade() {
    if (!BagModule::Instance().IsEnough(NextPrice()) && IsPromptSkipped()) return;
    if (CanPay(NextPrice(), SkipPrompt)) BaseCultivateModule::Instance().Upgrade();
  }

  FIELDS_OF(WindowBase, levelText, castle, loopList, attrTemp, costTemp, btnUpgrade, maxTip)
  ACTIONS(&BaseCultivateWindow::OnClickUpgrade)

 private:
  // The next one in the list.
  int Place() const {
    const auto at = std::find_if(_levels.begin(), _levels.end(), [](const BaseUpgradeCfg* row) {
      return row->ID >= BaseCultivateModule::Instance().CurLevel();
    });
    return at == _levels.end() ? 0 : static_cast<int>(at - _levels.begin());
  }

  // Whether the player wants to hear no more today of what he lacks. A date beyond midnight comes from a wrong clock.
  static bool IsPromptSkipped() {
    const DateTime until = BaseCultivateModule::Instance().SkipPromptUntilDate.Date();
    return TimeHelper::GetDateTimeNow() < until && until <= TimeHelper::GetZeroTime();
  }
  static void SkipPrompt(bool skips) {
    BaseCultivateModule::Instance().SkipPromptUntilDate.Set(skips ? TimeHelper::GetZeroTime() : DateTime());
  }

  void OnBaseUpgrade() {
    AudioManager::PlayAudio(EAudio::TalentUpgrade);
    Celebrate(castle, "eff_uI_shengji");
    for (Object* line : _growing) {
      UIExtension::Swell(line, {.1f, .1f}, .4f);
    }
    Refresh();
    loopList->ScrollTo(Place(), .5f).After(Shine() ? .4f : 0);
  }
  // A level that has just brought new cards sparkles. Answers whether there is one.
  bool Shine() const {
    const Object* line = loopList->Living(Place());
    const BaseUpgradeCfg* row = line ? _levels[static_cast<std::size_t>(Place())] : nullptr;
    if (!row || row->ID != BaseCultivateModule::Instance().CurLevel() || row->RandBuffID.empty()) return false;
    Object* inFront = loopList->object->Parent();
    EffectManager::PlayEffect("eff_uI_shengji", inFront, inFront->ToLocal(line->Middle()), {.unscaleTime = true});
    return true;
  }

  void Refresh() {
    levelText->SetText(Util::GetLocalize("base_level", BaseCultivateModule::Instance().CurLevel()));
    loopList->Refresh();
    RefreshCostItems();
    RefreshAttrItems();
  }

  static BagModule::Costs NextPrice() {
    const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(BaseCultivateModule::Instance().GetNextLevel());
    return next ? BagModule::ToCosts(next->CostID, next->CostNum) : BagModule::Costs();
  }
  void RefreshCostItems() {
    const bool hasNext = BaseCultivateModule::Instance().GetNextLevel() > 0;
    btnUpgrade->SetActive(hasNext);
    btnUpgrade->grey = BagModule::Instance().IsEnough(NextPrice()) ? 0.f : 1.f;
    maxTip->SetActive(!hasNext);
    ShowRows(costTemp, NextPrice());
  }

  // What the home can do in a battle, and what the next level adds.
  void RefreshAttrItems() {
    constexpr int HOME = 20101;
    constexpr EAttr SHOWN[] = {EAttr::Hp,      EAttr::Atk,       EAttr::AtkSpeed,
                               EAttr::CriOdds, EAttr::CriDamage, EAttr::AtkRange};
    Attribute now;
    if (const TowerInfoCfg* row = TowerInfoConfig::Get(HOME))
      now.AddAttr(row->AttrTypes, row->AttrValues, EAttrFrom::Self);
    AttrManager::AddAdditionalAttr(now, ETalentTarget::Home);
    Attribute next = now;
    for (const auto& [type, value] : BaseCultivateModule::Instance().GetNextLevelAttributes())
      next.AddAttr(type, value, EAttrFrom::BaseCultivate);
    _growing.clear();
    ShowRows(attrTemp, SHOWN, [&](AttrItem& item, EAttr type) {
      constexpr float LEAST = .0001f;
      const AttributeCfg* row = AttributeConfig::Get(type);
      if (!row) return;
      const float value = now.GetAttr(type), more = next.GetAttr(type) - value;
      item.Show(*row, Util::GetLocalize(row->NamePlus), Write(*row, value), more > LEAST ? Write(*row, more) : "");
      if (more > LEAST) _growing.push_back(item.object);
    });
  }
  // A few hundredths are all that many levels add.
  static std::string Write(const AttributeCfg& row, float value) {
    return row.IsPercent ? Util::Format("{0:0.##}%", value * 100) : Util::Format("{0:0.##}", value);
  }

  Bound<Text> levelText;
  Bound<RecycleList> loopList;
  Bound<AttrItem> attrTemp;
  Bound<CostItem> costTemp;
  Bound<Object> castle, btnUpgrade, maxTip;
  std::vector<const BaseUpgradeCfg*> _levels;  // those that bring him something
  std::vector<Object*> _growing;               // lines of attributes that the next level raises
};
EXPORT_CLASS(BaseCultivateWindow)
