#include "config/Props.h"
#include "config/Skills.h"
#include "engine/RecycleList.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/AttrManager.h"
#include "player/TalentModule.h"
#include "ui/parts/AttrItem.h"
#include "ui/parts/CostItem.h"
#include "ui/parts/TalentGains.h"

class TalentDetailsPop;
class UIExchangeBox;

// A talent of the chain: learned, the next one, or ahead.
class TalentItem final : public Component {
 public:
  void SetData(const TalentCfg& row) {
    _id = row.ID;
    const TalentModule& talents = TalentModule::Instance();
    const bool isLearned = talents.IsUnlocked(row.ID);
    const bool isNext = !isLearned && row.ID == talents.CurTalentId();
    done->SetActive(isLearned);
    next->SetActive(isNext);
    object->Get<Image>()->SetSprite(isLearned || isNext ? "common/paper" : "common/field");
    step->SetSprite(isLearned || isNext ? "common/step_ready" : "common/step_ahead");
    lineUp->SetActive(row.ID != TalentConfig::GetList().front().ID);
    lineDown->SetActive(row.ID != TalentConfig::GetList().back().ID);
    upOn->SetActive(isLearned || isNext);
    downOn->SetActive(isLearned);
    icon->SetSprite(row.Icon);
    textName->SetText(fmt::format("{}. {}", row.ID, Util::GetLocalize(row.Name)));
    desc->SetText(GainsOf(row));
  }
  void OnClickOpen() {
    const auto edge = [this](float y) { return object->ToWorld((glm::vec2{.5f, y} - object->pivot) * object->Size()); };
    UIManager::OpenPop<TalentDetailsPop>(_id, edge(1), edge(0));
  }
  FIELDS_OF(Component, icon, step, textName, desc, done, next, lineUp, lineDown, upOn, downOn)
  ACTIONS(&TalentItem::OnClickOpen)

 private:
  int _id = 0;
  Bound<Image> icon, step;
  Bound<Text> textName, desc;
  Bound<Object> done, next;
  Bound<Object> lineUp, lineDown, upOn, downOn;  // from one talent to the next, golden as far as he has come
};
EXPORT_CLASS(TalentItem)

// The menu's fourth tab: one talent after the other, and what they come to.
class TalentWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::UpdateTalent>([this] { Refresh(); });
    AddListener<EGameEvent::LanguageChange>([this] { Refresh(); });
    AddListener<EGameEvent::PropChange>([this] { RefreshCostItems(); });
    const auto rows = TalentConfig::GetList();
    loopList->Show(static_cast<int>(rows.size()),
                   [rows](TalentItem& item, int i) { item.SetData(rows[static_cast<std::size_t>(i)]); });
    Refresh();
    loopList->ScrollTo(Place(), 0);
  }

  void OnClickUpgrade() {
    if (OffersSwap() || !CanPay(Price())) return;
    TalentModule::Instance().UnLock(TalentModule::Instance().CurTalentId(), [this, learned = Place()] {
      AudioManager::PlayAudio(EAudio::TalentUpgrade);
      Object* inFront = loopList->object->Parent();
      if (const Object* row = loopList->Living(learned))
        EffectManager::PlayEffect("eff_uI_shengji", inFront, inFront->ToLocal(row->Middle()), {.unscaleTime = true});
      loopList->ScrollTo(Place(), .5f).After(.4f);
    });
  }

  FIELDS_OF(WindowBase, panel, loopList, scrollAttr, attrTemp, costTemp, btnUpgrade, maxTip)
  ACTIONS(&TalentWindow::OnClickUpgrade)

 private:
  // Where the next to learn stands in the list.
  static int Place() {
    const auto rows = TalentConfig::GetList();
    const auto at = std::find_if(rows.begin(), rows.end(),
                                 [](const TalentCfg& row) { return row.ID == TalentModule::Instance().CurTalentId(); });
    return static_cast<int>(at - rows.begin());
  }

  void Refresh() {
    loopList->Refresh();
    RefreshCostItems();
    RefreshAttrItems();
  }

  static const TalentCfg* Next() {  // nullptr once all are learned
    const int id = TalentModule::Instance().CurTalentId();
    return TalentModule::Instance().IsUnlocked(id) ? nullptr : TalentConfig::Get(id);
  }
  static BagModule::Costs Price() {
    return Next() ? BagModule::ToCosts(Next()->CostType, Next()->CostValue) : BagModule::Costs();
  }
  void RefreshCostItems() {
    btnUpgrade->SetActive(Next());
    btnUpgrade->grey = BagModule::Instance().IsEnough(Price()) ? 0.f : 1.f;
    maxTip->SetActive(!Next());
    ShowRows(costTemp, Price());
  }

  // Gems for what he lacks, if they suffice.
  static bool OffersSwap() {
    const BagModule& bag = BagModule::Instance();
    for (const auto& [prop, count] : Price()) {
      const double missing = count - bag.GetPropNum(prop);
      const ExchangeCfg* row = missing > 0 ? BagModule::GetExchangeCfgByTarget(prop) : nullptr;
      if (!row) continue;
      const int times = static_cast<int>(std::ceil(missing / row->ToValue));
      if (bag.GetPropNum(row->FromType) <= double(times) * row->FromValue) continue;
      UIManager::OpenPop<UIExchangeBox>(row->ID, times);
      return true;
    }
    return false;
  }

  // What was learned, by whom and what it is for, with what the next talent adds.
  void RefreshAttrItems() {
    struct Sum {
      ETalentTarget target;
      EAttr type;
      int gained = 0, next = 0;
    };
    std::vector<Sum> sums;
    const auto find = [&sums](ETalentTarget target, EAttr type) -> Sum& {
      for (Sum& sum : sums)
        if (sum.target == target && sum.type == type) return sum;
      return sums.emplace_back(Sum{target, type});
    };
    const TalentModule& talents = TalentModule::Instance();
    for (const TalentCfg& row : TalentConfig::GetList()) {
      const bool isLearned = talents.IsUnlocked(row.ID);
      if (!isLearned && row.ID != talents.CurTalentId()) continue;
      ForEachGain(row, [&](ETalentTarget target, EAttr type, int value) {
        (isLearned ? find(target, type).gained : find(target, type).next) += value;
      });
    }
    const auto items = ShowRows(attrTemp, sums, [](AttrItem& item, const Sum& sum) {
      const AttributeCfg* row = AttributeConfig::Get(sum.type);
      if (!row) return;
      item.Show(*row, TargetName(sum.target) + Util::GetLocalize(AttrExt::Name(*row, sum.gained)),
                AttrManager::GetConfigAttrString(*row, sum.gained),
                sum.next > 0 ? AttrManager::GetConfigAttrString(*row, sum.next) : std::string());
    });
    FitPanel(sums.size());
    const auto growing = std::ranges::find_if(sums, [](const Sum& sum) { return sum.next > 0; });
    if (growing != sums.end()) scrollAttr->ScrollTo(*items[static_cast<std::size_t>(growing - sums.begin())]->object);
  }

  // As high as its first lines, with the list right below it.
  void FitPanel(std::size_t lines) {
    constexpr std::size_t MOST = 5;
    constexpr float LINE = 43, RIM = 51, AROUND_THE_LIST = 408;
    panel->size.y = static_cast<float>(std::min(lines, MOST)) * LINE + RIM;
    loopList->object->size.y = -panel->size.y - AROUND_THE_LIST;
  }

  Bound<Object> panel;
  Bound<RecycleList> loopList;
  Bound<ScrollView> scrollAttr;
  Bound<AttrItem> attrTemp;
  Bound<CostItem> costTemp;
  Bound<Object> btnUpgrade, maxTip;
};
EXPORT_CLASS(TalentWindow)
