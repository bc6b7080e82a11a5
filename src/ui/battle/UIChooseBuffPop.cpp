#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModule.h"
#include "player/PurchaseModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"
#include "ui/battle/ChooseBuffView.h"

// Three cards to choose from, while the game stands still. One new draw may be asked for, or all three.
class UIChooseBuffPop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (const auto& view : chooseBuffViews) view->chosen.Add(life, [this](int buff) { ::Start(shown, Choose(buff)); });
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    const EBattleState state = BattleManager::State();
    if (state != EBattleState::RandBuff && state != EBattleState::None) return OnClickClose();
    _hasRefresh = _isOver = false;
    AddListener<EGameEvent::BattleRefreshRandBuff>([this] { Fill(); });
    ShowButtons();
    if (_isHidden) TimesModule::UseTimes(TimesModule::PLAIN_CHOICES);
    Fill();
  }

  void OnClickRefresh() {
    if (!_hasRefresh && !_isOver) ::Start(shown, Refresh());
  }
  void OnClickAll() {
    if (!_isOver) ::Start(shown, TakeAll());
  }

  FIELDS_OF(WindowBase, chooseBuffViews, title, btnRefresh, btnAll, labelRefresh, labelAll, goAdRefresh, goAdAll,
            textRefreshTimes, textAllTimes)
  ACTIONS(&UIChooseBuffPop::OnClickRefresh, &UIChooseBuffPop::OnClickAll)

 private:
  static constexpr float BUTTONS = -340;  // where they lie

  void ShowButtons() {
    _isHidden = LevelModule::Instance().CurrLevel() == 1 && TimesModule::GetTimes(TimesModule::PLAIN_CHOICES) > 0;
    const bool isFree = TimesModule::GetTimes(TimesModule::FREE_CARDS) > 0, isAllFree = BattleShop::AreAllCardsFree(),
               inNoAd = PurchaseModule::Instance().InNoAD();
    const bool hasRefresh = !_isHidden && !_hasRefresh,
               hasAll = !_isHidden && TimesModule::GetTimesByAd(EAd::AllCards) > 0;
    btnRefresh->object->SetActive(hasRefresh);
    btnAll->object->SetActive(hasAll);
    btnRefresh->object->position.x = hasAll ? -174.f : 0.f;
    btnAll->object->position.x = hasRefresh ? 174.f : 0.f;
    btnRefresh->object->Get<Image>()->SetSprite(isFree ? "common/button_blue" : "common/button_yellow");
    btnAll->object->Get<Image>()->SetSprite(isAllFree ? "common/button_blue" : "common/button_yellow");
    labelRefresh->SetText(Util::GetLocalize(isFree ? "battle_rand_buff_refresh_free" : "battle_rand_buff_refresh"));
    labelAll->SetText(Util::GetLocalize(isAllFree ? "battle_rand_buff_all_free" : "battle_rand_buff_all"));
    ShowAd(goAdRefresh, labelRefresh, !isFree && !inNoAd);
    ShowAd(goAdAll, labelAll, !isAllFree && !inNoAd);
    textRefreshTimes->SetText(isFree ? TimesLeft(TimesModule::FREE_CARDS) : "");
    textRefreshTimes->object->Parent()->SetActive(isFree);
    textAllTimes->SetText(TimesLeft(EAd::AllCards));
  }

  // The label makes room for the sign.
  static void ShowAd(const Bound<Object>& sign, const Bound<Text>& label, bool isOn) {
    sign->SetActive(isOn);
    label->object->position.x = isOn ? 28.f : 0.f;
  }

  void Fill() {
    const BattleData* run = BattleModule::Instance().Data();
    if (run && run->ListRandBuff.empty() && BattleManager::State() == EBattleState::RandBuff) return Take({});
    for (std::size_t i = 0; i < chooseBuffViews.size(); ++i) {
      const bool isOffered = run && i < run->ListRandBuff.size();
      chooseBuffViews[i]->object->SetActive(isOffered);
      if (isOffered) chooseBuffViews[i]->Show(run->ListRandBuff[i]);
    }
    _appear.End();
    ::Start(_appear, Appear());
  }

  Task<> Appear() {
    Tween::MoveY(title, 354).From({0, 1000}).For(.2f).Unscaled();
    for (const auto& button : {btnRefresh, btnAll}) {
      Tween::Fade(button->object, 1).From(0).For(.2f).After(1).Unscaled();
      Tween::MoveY(button->object, BUTTONS).From({0, BUTTONS - 160}).For(.2f).After(1).Unscaled();
    }
    for (const auto& view : chooseBuffViews) view->Hide();
    for (const auto& view : chooseBuffViews) {
      view->ShowAppearAnim();
      co_await UnscaledSeconds(.3);
    }
  }

  Task<> Refresh() {
    if (!co_await BattleShop::OtherCards()) co_return;
    _hasRefresh = true;
    ShowButtons();
  }

  // With the next choice this window may have opened anew.
  Task<> TakeAll() {
    const Life::Token opened = shown.Now();
    if (!co_await BattleShop::AllCards() || !opened.Alive()) co_return;
    _isOver = true;
    OnClickClose();
  }

  Task<> Choose(int buff) {
    if (_isOver) co_return;
    _isOver = true;
    _appear.End();
    Tween last;
    for (const auto& view : chooseBuffViews) {
      view->SetValid(false);
      if (view->BuffID() == buff)
        last = view->ShowSelectedAnim();
      else
        view->ShowDisappearAnim();
    }
    co_await last;
    Take({buff});
  }

  // The battle goes on when it hears of it.
  void Take(std::vector<int> buffs) {
    _isOver = true;
    Answer([&buffs] { GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(buffs); });
  }

  std::vector<Bound<ChooseBuffView>> chooseBuffViews;
  Bound<Object> title, goAdRefresh, goAdAll;
  Bound<Button> btnRefresh, btnAll;
  Bound<Text> labelRefresh, labelAll, textRefreshTimes, textAllTimes;
  Life _appear;
  bool _hasRefresh = false, _isHidden = false, _isOver = false;
};
EXPORT_CLASS(UIChooseBuffPop)
