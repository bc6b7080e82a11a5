/*
 * Shows the toy chest with its level and prices, and in a second window the chances at this level
 * and the next. RandomShop::Refresh reads the state of ShopModule and spreads the ways of a single
 * goods row over three buttons. Its help button opens RandomShopLevelPop, which compares the
 * chances of two levels and fills one RandomShopLevelItem for each quality.
 */
#include "config/ConstValue.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "engine/Clips.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/CollectModule.h"
#include "ui/menus/ShopPanels.h"
#include "ui/parts/DrawButton.h"

class RandomShopLevelPop;

// The toy chest: its level, and what opening one, ten or a hundred costs. The first one of a day is free, some more
// come for ads.
class RandomShop final : public ShopPanelBase {
 public:
  void Refresh() override {
    const std::vector<const GoodsCfg*> rows = ShopModule::GetGoodsList(type);
    // With no goods of this type the panel keeps what it showed before.
    if (rows.empty()) return;
    const ShopModule& shop = ShopModule::Instance();
    const int level = shop.CurLevel(), exp = shop.CurExp();
    const RewardBoxCfg* box = RewardBoxConfig::Get(ShopModule::GetNormalBoxId(level));
    // At least 1, as the bar divides by it, also when the level has no box. With 30 exp and an
    // UpCost of 120 the text is 30/120 and the bar stands at .25.
    const int cost = box ? std::max(box->UpCost, 1) : 1;
    txtLevel->SetText(Util::GetLocalize("random_box_level", level));
    // At the highest level only the text changes to MAX; the bar is still exp against cost.
    txtProgress->SetText(level < ShopModule::GetRandomShopMaxLevel() ? fmt::format("{}/{}", exp, cost) : "MAX");
    sliderProgress->SetValue(static_cast<float>(exp) / static_cast<float>(cost));

    // Positions of the ways to pay within the goods row, so their order has to match the config.
    enum { FREE, AD, TEN, HUNDRED };
    const GoodsCfg& row = *rows.front();
    const bool isFree = shop.IsLeft(row.ID, FREE);
    // The single draw changes from the free way to the ad way once the free one is used. The flag
    // at the end then moves from this button to the one for ten.
    btnOne->Show(row, isFree ? FREE : AD, isFree);
    btnTen->Show(row, TEN, !isFree);
    btnHundred->Show(row, HUNDRED, false);
    goRed->SetActive(isFree);
    chest->Keep(isFree ? "wobble" : "");
    // Nobody gets chips of heroes before he has one.
    textGuarantee->object->SetActive(!CollectModule::Instance().GetUnlockHero().empty());
    textGuarantee->SetText(Util::GetLocalize("random_box_guarantee_desc", ConstValue::GuaranteeTriggerCount));
  }
  void OnClickHelp() { UIManager::OpenPop<RandomShopLevelPop>(); }

  FIELDS_OF(ShopPanelBase, txtLevel, txtProgress, textGuarantee, sliderProgress, btnOne, btnTen, btnHundred, goRed,
            chest)
  ACTIONS(&RandomShop::OnClickHelp)

 private:
  Bound<Text> txtLevel, txtProgress, textGuarantee;
  Bound<ProgressBar> sliderProgress;
  Bound<DrawButton> btnOne, btnTen, btnHundred;
  Bound<Object> goRed;
  Bound<Clips> chest;
};
EXPORT_CLASS(RandomShop)

// How often a chest holds something that rare, at this level and the next.
class RandomShopLevelItem final : public Component {
 public:
  // Shares run from 0 to 1, so .125 becomes 12.5%. A negative next means that there is no next
  // level and hides its column; the text set there is not seen.
  void Show(int quality, double cur, double next) {
    const auto percent = [](double share) { return fmt::format("{:.1f}%", share * 100); };
    object->Get<Image>()->SetSprite(fmt::format("quality/row_{}", quality));
    const QualityCfg* row = QualityConfig::Get(quality);
    // The colour goes in front of the name as a tag. A quality without a config row gets an empty
    // name.
    textName->SetText(row ? fmt::format("<{}>{}", row->QualityColor, Util::GetLocalize(row->QualityDesc)) : "");
    textCur->SetText(percent(cur));
    textNext->object->SetActive(next >= 0);
    textNext->SetText(percent(next));
  }
  FIELDS_OF(Component, textName, textCur, textNext)

 private:
  Bound<Text> textName, textCur, textNext;
};
EXPORT_CLASS(RandomShopLevelItem)

// What the toy chest may hold, and how it works.
class RandomShopLevelPop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    // Exactly one of the two views is visible, as both follow the same toggle.
    toggleList->changed.Add(life, [this](bool on) {
      listViewRoot->SetActive(on);
      descViewRoot->SetActive(!on);
    });
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    toggleList->SetOn(true);
    const int level = ShopModule::Instance().CurLevel();
    const OrderedMap<int, double> now = ShopModule::GetChances(level), next = ShopModule::GetChances(level + 1);
    std::vector<std::pair<int, double>> rows(now.begin(), now.end());
    // Pairs compare by their first part, so the rows go up by quality, whatever order the map has.
    std::ranges::sort(rows);
    // No chances for the level above means that this one is the last.
    const bool isHighest = next.size() == 0;
    textCurLevel->SetText(Util::GetLocalize("random_box_level", level));
    textNextLevel->SetText(isHighest ? Util::GetLocalize("random_box_level_max")
                                     : Util::GetLocalize("random_box_next_level", level + 1));
    ShowRows(levelItem, rows, [&](RandomShopLevelItem& row, const std::pair<int, double>& chance) {
      // A quality missing from the next level shows 0.0%, which is different from the -1 that
      // hides the column at the highest level.
      const double* later = next.Find(chance.first);
      row.Show(chance.first, chance.second, isHighest ? -1 : later ? *later : 0);
    });
  }

  FIELDS_OF(WindowBase, textCurLevel, textNextLevel, levelItem, toggleList, listViewRoot, descViewRoot)

 private:
  Bound<Text> textCurLevel, textNextLevel;
  Bound<RandomShopLevelItem> levelItem;
  Bound<Toggle> toggleList;
  Bound<Object> listViewRoot, descViewRoot;
};
EXPORT_CLASS(RandomShopLevelPop)
