#include "battle/run/BattleData.h"
#include "config/Activities.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "engine/Button.h"
#include "engine/Engine.h"
#include "engine/Pack.h"
#include "engine/Template.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/PurchaseModule.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "services/native/StandIn.h"
#include "tests/ui/Samples.h"
#include "tests/ui/WindowTest.h"

namespace {
// Whoever has won 24 levels and has plenty of all but Tickets, so that ads come without a question.
class EveryButton : public WindowTest {
 protected:
  EveryButton() : WindowTest(24) {
    constexpr int PLENTY = 3000, TICKETS = 7;
    for (const PropCfg& prop : PropConfig::GetList())
      if (prop.ID < 1300 && prop.ID != TICKETS && !RunProp::Is(prop.ID)) BagModule::Instance().AddProp(prop.ID, PLENTY);
    Korvo::StandIn& phone = Korvo::StandIn::Instance();
    phone.showVideo = [](const std::string&, auto answer) { answer(true); };
    phone.sell = [](int, auto answer) { answer(Korvo::EPaid::Yes); };
    UIManager::HoldPops(alone);
  }

  static std::vector<double> Owned() {
    std::vector<double> all{double(TalentModule::Instance().CurTalentId()),
                            double(BaseCultivateModule::Instance().CurLevel())};
    for (const PropCfg& prop : PropConfig::GetList()) all.push_back(BagModule::Instance().GetPropNum(prop.ID));
    for (const TimesCfg& row : TimesConfig::GetList()) all.push_back(TimesModule::GetTimes(row.ID));
    for (const GoodsCfg& row : GoodsConfig::GetList())
      all.push_back(PurchaseModule::Instance().GetGoodsData(row.ID).Count);
    for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
      all.push_back(ActivityModule::Instance().GetActivityGiftData(row.ID).BuyAcc);
    for (const TowerData* tower : TowerModule::Instance().TowerList()) all.push_back(tower->Level);
    for (const HeroData* hero : CollectModule::Instance().HeroList()) all.push_back(hero->Level);
    return all;
  }

  // In how many frames of the next moment something that he owns changes. The tap belongs to the first.
  static int CountChanges(std::vector<double> before) {
    constexpr int ANSWERED = 20;
    int changes = 0;
    for (int frame = 0; frame < ANSWERED; ++frame) {
      Engine::Frame();
      std::vector<double> now = Owned();
      changes += now != before;
      before = std::move(now);
    }
    return changes;
  }

  Life alone;
};

// A kill after any frame leaves the price with the player, or what he paid for.
TEST_F(EveryButton, TakesAndGivesInOneFrame) {
  int deals = 0;
  for (std::string_view entry : GamePack().Names("template/")) {
    const std::string name(entry.substr(entry.find('/') + 1));
    if (const Object* prototype = FindPrototype(name); !prototype || !prototype->Get<WindowBase>()) continue;
    if (name == "UIChooseBuffPop") continue;  // its cards need a battle
    for (const auto& open : OpenSamples(name))
      for (std::size_t i = 0;; ++i) {
        open();
        game.Run(.3f);
        std::vector<Button*> buttons;
        if (const WindowBase* window = UIManager::GetOpenedWindow(name)) window->object->CollectBelow(buttons);
        if (i >= buttons.size()) break;
        const std::string path = buttons[i]->object->Path();
        const std::vector<double> before = Owned();
        if (buttons[i]->IsRunning() && Pointer::Tap(*buttons[i]->object)) {
          const int changes = CountChanges(before);
          deals += changes > 0;
          EXPECT_LE(changes, 1) << path;
        }
        UIManager::CloseAll();
      }
    UIManager::CloseAll();
  }
  EXPECT_GT(deals, 50);
}

// The phone says only later that he has seen the ad.
TEST_F(EveryButton, OfAnAdBringsAllOfItToWhoDoesNotWait) {
  const struct {
    const char *window, *ad, *other;
    int prop;
  } CASES[] = {{"UISevenDaySignPop", "btn_sign_ad", "btn_sign", BagModule::COIN},
               {"UISettlePop", "btn_double", "btn_receive", BagModule::DIAMOND}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.window);
    std::function<void(bool)> answer;
    Korvo::StandIn::Instance().showVideo = [&](const std::string&, auto later) { answer = std::move(later); };
    OpenSamples(c.window)[std::string_view(c.window) == "UISettlePop"]();
    game.Run(.5f);
    const std::string buttons = fmt::format("{}/Content/buttons/", c.window);
    const double before = BagModule::Instance().GetPropNum(c.prop);
    Tap(buttons + c.ad);
    game.Run(Game::AD_COMES);
    Tap(buttons + c.other);
    const double once = BagModule::Instance().GetPropNum(c.prop) - before;
    EXPECT_GT(once, 0);
    answer(true);
    game.Run(.5f);
    EXPECT_EQ(BagModule::Instance().GetPropNum(c.prop) - before, 2 * once);
    UIManager::CloseAll();
  }
}
}  // namespace
