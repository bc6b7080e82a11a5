#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleManager.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/LevelReport.h"
#include "config/ConstValue.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Renderer.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityManager.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "player/Popups.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"
#include "ui/battle/LevelPreview.h"

class UILevelPreviewPop;

// What interrupts a battle. It stands still meanwhile, but for the offer of Pennies.
namespace {
bool IsAgainstDragon() {
  const BattleModeBase* mode = BattleManager::BattleMode();
  return mode && mode->BattleType() == EBattleType::Dragon;
}
}  // namespace

// Music, sounds, vibration, and the way out.
class UIPausePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "pause window");
    btnQuit->object->SetActive(LevelModule::Instance().CurrLevel() > 1);
  }
  void OnClickQuit() {
    // A level waits for who just closes the game, a dragon does not.
    const char* tips = IsAgainstDragon() ? "pause_quit_dragon_tips" : "pause_quit_tips";
    UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("pause_quit_title"),
                                                    .TextContent = Util::GetLocalize(tips),
                                                    .TextCancel = Util::GetLocalize("pause_quit"),
                                                    .TextOk = Util::GetLocalize("pause_stay"),
                                                    .CallbackCancel = [] {
                                                      LevelReport::OnQuit();
                                                      BattleManager::Out();
                                                    }});
  }
  void OnClickPreview() {
    if (const std::vector<int> monsters = GetLevelMonsters(); !monsters.empty())
      UIManager::OpenPop<UILevelPreviewPop>(EPreviewType::Monster, monsters.front());
  }

  FIELDS_OF(WindowBase, btnQuit)
  ACTIONS(&UIPausePop::OnClickQuit, &UIPausePop::OnClickPreview)

 private:
  Bound<Button> btnQuit;
};
EXPORT_CLASS(UIPausePop)

// The home has fallen: once more for Gems, or the battle is lost.
class UIRevivePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _isOver = false;
    textTips->SetText(Util::GetLocalize(IsAgainstDragon() ? "battle_dragon_revive_tips" : "battle_revive_tips"));
    textTimes->SetText(TimesLeft(TimesModule::REVIVALS));
    textCost->SetText(Enough(CanPay(), fmt::format("x{}", ConstValue::BattleReviveCost)));
    btnRevive->SetSprite(CanPay() ? "common/button_green" : "common/button_grey");
  }
  void OnClickSkip() {
    if (std::exchange(_isOver, true)) return;
    UIManager::CloseWindow<UICostBox>();  // another thumb may have asked for it
    OnClickClose();
    BattleManager::Settle(false);
  }
  void OnClickRevive() {
    if (_isOver) return;
    if (!CanPay()) return Util::FloatTips("Common_PropLack");
    if (TimesModule::GetTimes(TimesModule::REVIVALS) < 1) return Util::FloatTips("no_times_tips");
    CostBoxData question{.TextTips = Util::GetLocalize("revive_cost_tips"),
                         .TextCancel = Util::GetLocalize("btn_cancel"),
                         .TextOk = Util::GetLocalize("btn_ok"),
                         .CallbackOk = [this] { Revive(); }};
    question.DicCost[BagModule::DIAMOND] = ConstValue::BattleReviveCost;
    UIManager::OpenPop<UICostBox>(question);
  }

  FIELDS_OF(WindowBase, btnRevive, textTimes, textTips, textCost)
  ACTIONS(&UIRevivePop::OnClickSkip, &UIRevivePop::OnClickRevive)

 private:
  static bool CanPay() { return BagModule::Instance().IsEnough(BagModule::DIAMOND, ConstValue::BattleReviveCost); }

  // It is paid. The price, the use and the new life belong to one frame.
  void Revive() {
    if (std::exchange(_isOver, true)) return;
    TimesModule::UseTimes(TimesModule::REVIVALS);
    OnClickClose();
    BattleManager::Revive();
  }

  Bound<Image> btnRevive;
  Bound<Text> textTimes, textTips, textCost;
  bool _isOver = false;
};
EXPORT_CLASS(UIRevivePop)

// Pennies for an ad, when there are too few for new offers.
class UIBuyCoinPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    btnBuy->SetInteractable(TimesModule::GetTimesByAd(EAd::Pennies) > 0);
    textBuyTimes->SetText(TimesLeft(EAd::Pennies));
    textTips->SetText(Util::GetLocalize("battle_buy_coin_tips", ConstValue::BattleAdGetCoin));
    textAdd->SetText(fmt::format("x{}", ConstValue::BattleAdGetCoin));
    ActivityManager::CheckDownGift(BELOW);
    AddListener<EGameEvent::ActivityChange>([] { ActivityManager::CheckDownGift(BELOW); });
  }
  void OnClose() override {
    WindowBase::OnClose();
    ActivityManager::CloseDownGift();
  }
  void OnClickBuy() { Start(shown, Buy()); }

  FIELDS_OF(WindowBase, btnBuy, rectCoin, textAdd, textBuyTimes, textTips)
  ACTIONS(&UIBuyCoinPop::OnClickBuy)

 private:
  static constexpr float BELOW = -390;  // where a small gift lies

  Task<> Buy() {
    constexpr int ICONS = 10;
    if (!co_await BattleShop::Pennies()) co_return;
    GlobalEvent::DispatchEvent<EGameEvent::BattleDrop>(RunProp::PENNIES, ConstValue::BattleAdGetCoin, ICONS,
                                                       UIManager::UICamera().ToScreen(rectCoin->WorldPosition()));
    OnClickClose();
  }

  Bound<Button> btnBuy;
  Bound<Object> rectCoin;
  Bound<Text> textAdd, textBuyTimes, textTips;
};
EXPORT_CLASS(UIBuyCoinPop)

// The faster speed for an ad; the run remembers it.
class UIBuySpeedUpPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "offer of speed");
    const int max = TimesModule::GetMaxTimesByAd(EAd::BattleSpeed);
    textTips->SetText(
        Util::GetLocalize("battle_speed_up_tips", max - TimesModule::GetTimesByAd(EAd::BattleSpeed), max));
  }
  void OnClickSpeedUp() { Start(shown, Buy()); }

  FIELDS_OF(WindowBase, textTips)
  ACTIONS(&UIBuySpeedUpPop::OnClickSpeedUp)

 private:
  Task<> Buy() {
    if (co_await BattleShop::Speed()) Close();
  }

  Bound<Text> textTips;
};
EXPORT_CLASS(UIBuySpeedUpPop)
