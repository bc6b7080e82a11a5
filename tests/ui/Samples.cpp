#include "tests/ui/Samples.h"

#include "battle/run/BattleModule.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "config/Texts.h"
#include "config/Towers.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/PassportModule.h"
#include "player/PlayerModule.h"
#include "player/Popups.h"
#include "player/ProfileData.h"
#include "player/PurchaseModule.h"
#include "player/RankingModule.h"
#include "player/ShopModule.h"
#include "player/TowerModule.h"
#include "services/native/StandIn.h"
#include "tests/support/EditRun.h"
#include "ui/battle/LevelPreview.h"
#include "ui/menus/PhoneCards.h"

class PropPop;
class RandomShopLevelPop;
class RewardsShowPop;
class ShopWindow;
class TowerStarInfoPopup;
class UIBoxResultPop;
class UIChooseBuffPop;
class UIDailyGiftPop;
class UIDownGiftPop;
class UIExchangeBox;
class UIFirstRechargePop;
class UIHelpPop;
class UIHeroPop;
class UILevelPreviewPop;
class UILevelPreviewWindow;
class UILimitGiftListPop;
class UILimitGiftPop;
class UIPassportPop;
class UISaveSoldierPop;
class UISettlePop;
class UIProfilePop;
class UIRanking;
class UIStoreCard;
class UITowerPop;
class UITowerStepsWindow;
class UIUnlockPop;
class UIUseNoAdCardPop;
class TalentDetailsPop;
class UILevelOverviewPop;
class UIVipPop;
class UIVipUpgradePop;

namespace {
const std::vector<RewardShow> REWARDS{{1, 12500}, {2, 340}, {2001, 6}, {2002, 12}, {2003, 4}, {10, 5}};

void WinLevels(int last) {
  for (int id = LevelModule::Instance().CurrLevel(); id <= last; ++id)
    LevelModule::Instance().PassLevel(true, id, 1, 1, false);
}

// A run in level 8, for a player who has come as far.
void ShowRun(const BattleData& what) {
  WinLevels(7);
  BattleModule::Instance().CreateBattleData(EBattleType::Main, 8);
  BattleData& run = EditRun();
  run.ListRandBuff = what.ListRandBuff;
  run.ListTower = what.ListTower;
  run.DicDamage = what.DicDamage;
}

// Everybody has joined, so that shop and chests offer all they have.
void UnlockAll() {
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList()) TowerModule::Instance().UnlockTower(row.Key);
  for (int hero : {1, 2, 3}) CollectModule::Instance().UnlockHero(hero);
}
void ShowShop(EShopType type) { UIManager::OpenPop<ShopWindow>(true, static_cast<int>(type)); }

// Arguments that fill a window, with long texts; by alphabet.
const struct {
  std::string_view window;
  void (*open)();
} SAMPLES[] = {
    {"RandomShopLevelPop",
     [] {
       UnlockAll();
       UIManager::OpenPop<RandomShopLevelPop>();
     }},
    {"RewardsShowPop",
     [] {
       UIManager::OpenPop<RewardsShowPop>(REWARDS, std::vector{REWARDS[0], REWARDS[1]});
     }},
    {"ShopWindow",
     [] {
       UnlockAll();
       ShopModule::Instance().RefreshDiscountShop();
       ShowShop(EShopType::Box);
     }},
    {"ShopWindow", [] { ShowShop(EShopType::Resource); }},
    {"ShopWindow", [] { ShowShop(EShopType::Diamond); }},
    {"ShopWindow", [] { ShowShop(EShopType::Ticket); }},
    {"ShopWindow",  // who paid for quiet before gets the other pass for less
     [] {
       const int gain[] = {static_cast<int>(EShopGainType::NoAdForever)}, once[] = {1};
       PurchaseModule::Instance().AddGain(gain, once);
       ShowShop(EShopType::MonthCard);
     }},
    {"ShopWindow",  // one pass runs and brought today's share, the other waits with it
     [] {
       for (int pass : {5001, 5002})
         if (ShopModule::Instance().CanBuy(pass)) ShopModule::Instance().BuyGoods(pass);
       ShopModule::Instance().ReceiveGoods(5001);
       UIManager::CloseAll();
       ShowShop(EShopType::MonthCard);
     }},
    {"TalentDetailsPop",
     [] {
       UIManager::OpenPop<TalentDetailsPop>(TalentConfig::GetList().back().ID, glm::vec2(0, 250), glm::vec2(0, 140));
     }},
    {"TowerStarInfoPopup", [] { UIManager::OpenPop<TowerStarInfoPopup>(1); }},
    {"TowerStarInfoPopup", [] { UIManager::OpenPop<TowerStarInfoPopup>(3); }},
    {"UIAchievementsPop",
     [] {
       std::vector<AchievementData> all;
       for (int goal : {100, 1000, 10000, 100000})
         all.push_back({.name = Util::GetLocalize(fmt::format("achievement_kills_{}", goal)),
                        .content = Util::GetLocalize("achievement_kills", Extend::ToShort(goal)),
                        .steps = 1340,
                        .goal = goal,
                        .isReached = goal < 1000});
       for (int chapter = 1; chapter <= 6; ++chapter)
         all.push_back({.name = Util::GetLocalize(fmt::format("chapter_name_{}", chapter)),
                        .content = Util::GetLocalize("achievement_chapter")});
       UIManager::OpenPop<UIAchievementsPop>(all);
     }},
    {"UIBoxResultPop",
     [] {
       std::vector<RewardShow> all;
       for (const RewardBoxCfg& row : RewardBoxConfig::GetList())
         if (row.Level == 4)
           for (int prop : row.Ids) all.push_back({prop, 12500});
       UIManager::OpenPop<UIBoxResultPop>(1001, all);
     }},
    {"UICostBox",
     [] {
       CostBoxData data{.TextTips = Util::GetLocalize("recover_content"),
                        .TextCancel = Util::GetLocalize("btn_cancel"),
                        .TextOk = Util::GetLocalize("btn_buy")};
       data.DicCost[1] = 12500;
       data.DicCost[2] = 340;
       UIManager::OpenPop<UICostBox>(data);
     }},
    {"UICostBox", [] { UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = 101}); }},
    {"UICostBox", [] { UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = 1003}); }},
    {"UICostBox", [] { UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = 131, .CallbackSkip = [](bool) {}}); }},
    {"UIDailyGiftPop",
     [] {
       WinLevels(10);
       UIManager::OpenPop<UIDailyGiftPop>(2);
     }},
    {"UIDailyGiftPop", [] { UIManager::OpenPop<UIDailyGiftPop>(3, 4); }},
    {"UIDailyGiftPop",
     [] {
       ActivityModule::Instance().GetActivityGiftReward(5001);
       ActivityModule::Instance().GetActivityGiftReward(5101);
       UIManager::OpenPop<UIDailyGiftPop>();
     }},
    {"UIDailyGiftPop", [] { UIManager::OpenPop<UIDailyGiftPop>(2); }},
    {"UIDownGiftPop",
     [] {
       WinLevels(20);
       UIManager::OpenPop<UIDownGiftPop>(-500.f);
     }},
    {"UIExchangeBox",
     [] {
       BagModule::Instance().AddProp(BagModule::DIAMOND, 12500);
       UIManager::OpenPop<UIExchangeBox>(1, 1250);
     }},
    {"UIFirstRechargePop",
     [] {
       ActivityModule::Instance().GetActivityGiftReward(1001);
       UIManager::OpenPop<UIFirstRechargePop>();
     }},
    {"UIFirstRechargePop",
     [] {
       GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
       UIManager::OpenPop<UIFirstRechargePop>();
     }},
    {"UIHelpPop",
     [] {
       UIManager::OpenPop<UIHelpPop>(Util::GetLocalize("random_box_about"), Util::GetLocalize("random_box_help"));
     }},
    {"UIHeroPop", [] { UIManager::OpenPop<UIHeroPop>(1); }},
    {"UIHeroPop",
     [] {
       CollectModule::Instance().UnlockHero(2);
       UIManager::OpenPop<UIHeroPop>(2);
     }},
    {"UIHeroPop", [] { UIManager::OpenPop<UIHeroPop>(HeroData{.ID = 1, .Level = 5, .IsUnlock = true}); }},
    {"UILevelPreviewWindow",
     [] {
       ShowRun({.ListTower = {12, 3, 11, 9, 2}});
       UIManager::OpenPop<UILevelPreviewWindow>();
     }},
    {"UILevelOverviewPop",
     [] {
       WinLevels(9);
       UIManager::OpenPop<UILevelOverviewPop>();
     }},
    {"UILevelOverviewPop",
     [] {
       WinLevels(59);
       UIManager::OpenPop<UILevelOverviewPop>();
     }},
    {"UILimitGiftListPop",
     [] {
       WinLevels(10);
       ActivityModule::Instance().OfferUntilMidnight(6001);
       ActivityModule::Instance().OfferUntilMidnight(6002);
       UIManager::OpenPop<UILimitGiftListPop>();
     }},
    {"UILimitGiftPop",
     [] {
       ActivityModule::Instance().OfferUntilMidnight(6001);
       UIManager::OpenPop<UILimitGiftPop>(6001);
     }},
    {"UILimitGiftPop",
     [] {
       ActivityModule::Instance().OfferUntilMidnight(6002);
       UIManager::OpenPop<UILimitGiftPop>(6002);
     }},
    {"UIMessageBox",
     [] {
       UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("recover_title"),
                                                       .TextContent = Util::GetLocalize("recover_content"),
                                                       .TextCancel = Util::GetLocalize("btn_cancel"),
                                                       .TextOk = Util::GetLocalize("btn_ok")});
     }},
    {"UIMessageBox",
     [] {
       UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("pause_quit_title"),
                                                       .TextContent = Util::GetLocalize("pause_quit_tips"),
                                                       .TextCancel = Util::GetLocalize("pause_quit"),
                                                       .TextOk = Util::GetLocalize("pause_stay")});
     }},
    {"UIPassportPop",
     [] {
       WinLevels(15);
       PassportModule::Instance().GetItemReward(1001);
       UIManager::OpenPop<UIPassportPop>();
     }},
    {"UIPassportPop",
     [] {
       PassportModule::Instance().ActivePassport(1);
       UIManager::OpenPop<UIPassportPop>();
     }},
    {"UIProfilePop",
     [] {
       Korvo::StandIn::Instance().userId = "c03ccfbe-52f1-4d83-9d5a-0f6b2c88a7e1";
       ProfileData data = ProfileData::GenerateSelfData(ELevelMode::Normal, 20);
       data.Name = "WWWWWWWWWWWW";
       data.VipLevel = 12;
       data.Star = 1234;
       for (const RoleCfg& row : RoleConfig::GetList()) data.Heroes[row.ID] = 20;
       for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
         if (row.Type == ETowerType::Tower) data.Towers[row.Key] = 10;
       UIManager::OpenPop<UIProfilePop>(data);
     }},
    {"UIProfilePop",
     [] {
       UIManager::OpenPop<UIProfilePop>(ProfileData{.ID = "somebody", .Name = "<size=90>Ada", .Heroes = {{1, 5}}});
     }},
    {"UIRanking",  // he is among a hundred, and his chest waits
     [] {
       WinLevels(20);
       Korvo::StandIn::Instance().userId = "c03ccfbe-52f1-4d83-9d5a-0f6b2c88a7e1";
       RankingLists::Rows rows;
       for (int i = 1; i <= 100; ++i) {
         const std::string id = i == 57 ? PlayerModule::Instance().ID() : fmt::format("{}", i);
         rows.push_back({i,
                         {.ID = id,
                          .Name = "WWWWWWWWWWWW",
                          .HeadId = i % 7,
                          .FrameId = i % 4,
                          .VipLevel = i % 13,
                          .TopWave = 12012 - i * 50,
                          .Star = 360 - i}});
       }
       RankingModule::Instance().UpdateRankingData(ELevelMode::Normal, rows);
       UIManager::OpenPop<UIRanking>();
     }},
    {"UIRanking",  // nobody knows of the others
     [] {
       RankingModule::Instance().UpdateRankingData(ELevelMode::Normal, {});
       UIManager::OpenPop<UIRanking>();
     }},
    {"UISaveSoldierPop",
     [] {
       WinLevels(6);
       ActivityModule::Instance().UpdateActivityProgress(ActivityModule::SAVE_SOLDIER, 7);
       UIManager::OpenPop<UISaveSoldierPop>();
     }},
    {"UISettlePop",
     [] {
       BattleData run{.Type = EBattleType::Main};
       for (int kind : {1, 11, 12, 18, 2, 9, 16}) run.DicDamage[kind] = 1234567. / kind;
       ShowRun(run);
       BattleModule::Instance().AddSettleReward(REWARDS);
       LevelModule::Instance().PassLevel(true, 8, 10, 1, false);
       UIManager::OpenPop<UISettlePop>(true);
     }},
    {"UISettlePop",
     [] {
       ShowRun({.Type = EBattleType::Main});
       UIManager::OpenPop<UISettlePop>(false);
     }},
    {"UIPhoneNotice",
     [] {
       UIManager::OpenPop<UIPhoneNotice>(PhoneNoticeData{"icon/trophy", Util::GetLocalize("achievement_reached"),
                                                         Util::GetLocalize("achievement_kills_100000")});
     }},
    {"UIStoreCard",
     [] { UIManager::OpenPop<UIStoreCard>(std::function<void(bool)>(), IapConfig::GetList().back().id); }},
    {"UITipsPop",
     [] {
       UIManager::OpenPop<UITipsPop>(TipsData{.Title = Util::GetLocalize("random_box_title"),
                                              .ListReward = {REWARDS.begin(), REWARDS.begin() + 3},
                                              .ListTips = {Util::GetLocalize("recover_content")}},
                                     glm::vec2(300, 0));
     }},
    {"UITowerStepsWindow",
     [] { UIManager::OpenPop<UITowerStepsWindow>(TowerData{.TowerId = 3, .Level = 7, .Unlock = true, .Quality = 2}); }},
    {"UIUnlockPop",
     [] {
       UIManager::OpenPop<UIUnlockPop>(2, std::vector{124, 1009});
     }},
    {"UIUseNoAdCardPop",
     [] {
       BagModule::Instance().AddProp(7, 12);
       UIManager::OpenPop<UIUseNoAdCardPop>();
     }},
    {"UIVipPop",
     [] {
       WinLevels(9);
       BagModule::Instance().AddProp(BagModule::VIP_EXP, 5000);
       UIManager::OpenPop<UIVipPop>();
     }},
    {"UIVipUpgradePop",
     [] {
       WinLevels(9);
       BagModule::Instance().AddProp(BagModule::VIP_EXP, 10000);
       UIManager::OpenPop<UIVipUpgradePop>();
     }},
};

// Whatever a player may read there.
void AddAll(std::string_view window, std::vector<std::function<void()>>& all) {
  if (window == "UIChooseBuffPop") {
    std::vector<int> cards;
    for (const RandBuffCfg& row : RandBuffConfig::GetList()) cards.push_back(row.ID);
    for (std::size_t i = 0; i < cards.size(); i += 3)
      all.emplace_back([three = std::vector(cards.begin() + std::min(i, cards.size() - 3),
                                            cards.begin() + std::min(i + 3, cards.size()))] {
        ShowRun({.ListRandBuff = three});
        UIManager::OpenPop<UIChooseBuffPop>();
      });
  }
  const auto addEach = [&](std::string_view name, const auto& rows, auto open) {
    if (window != name) return;
    for (const auto& row : rows) all.emplace_back([open, &row] { open(row); });
  };
  addEach("PropPop", PropConfig::GetList(), [](const PropCfg& row) { UIManager::OpenPop<PropPop>(row.ID); });
  addEach("UITowerPop", TowerInfoConfig::GetList(),
          [](const TowerInfoCfg& row) { UIManager::OpenPop<UITowerPop>(row.Key); });
  addEach("UIUnlockPop", std::span(UnLockConfig::GetList()).subspan(1),  // the first is there from the start
          [](const UnLockCfg& row) { UIManager::OpenPop<UIUnlockPop>(1, std::vector{row.ID}); });
  if (window == "UIFloatTips")
    for (const LanguageCfg& text : LanguageConfig::GetList())
      if (text.key.ends_with("_tips")) all.emplace_back([&text] { Util::FloatTips(text.key); });
  if (window == "UIBattleWindow")
    for (const MonsterCfg& row : MonsterConfig::GetList())
      if (row.Quality == EEnemyQuality::Boss)
        all.emplace_back([id = row.ID] {
          UIManager::OpenWindowWithOrder("UIBattleWindow", EWindowLayer::Base);
          GlobalEvent::DispatchEvent<EGameEvent::BattleBossWarn>(id);
        });
  if (window == "UILevelPreviewPop") {
    const auto add = [&all](EPreviewType type, int id) {
      all.emplace_back([type, id] { UIManager::OpenPop<UILevelPreviewPop>(type, id); });
    };
    for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
      if (row.Type == ETowerType::Tower) add(EPreviewType::Tower, row.Key);
    for (const MonsterInfoCfg& row : MonsterInfoConfig::GetList()) add(EPreviewType::Monster, row.ID);
  }
}
}  // namespace

std::vector<std::function<void()>> OpenSamples(std::string_view window) {
  std::vector<std::function<void()>> all;
  if (window != "UIProfilePop")  // shows nobody, so it closes at once
    all.emplace_back([name = std::string(window)] { UIManager::OpenWindowWithOrder(name, EWindowLayer::Popup); });
  for (const auto& sample : SAMPLES)
    if (sample.window == window) all.emplace_back(sample.open);
  AddAll(window, all);
  return all;
}
