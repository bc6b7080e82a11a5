#include "battle/buildings/Scenery.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Texts.h"
#include "engine/ProgressBar.h"
#include "framework/AudioManager.h"
#include "framework/GameEvents.h"
#include "framework/UIExtension.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/GuideModule.h"
#include "player/LevelModule.h"
#include "player/LimitGainModule.h"
#include "player/PurchaseModule.h"
#include "player/UnlockManager.h"
#include "ui/battle/BattlePanelBuildingView.h"
#include "ui/battle/BattlePanelSkillView.h"
#include "ui/battle/BattleTimeView.h"
#include "ui/battle/DragonView.h"
#include "ui/battle/HUDView.h"
#include "ui/battle/LevelPreview.h"
#include "ui/parts/ConsumeProp.h"

class TowerInfoPopup;
class UILimitGainPop;
class UIMonsterPreviewPop;
class UIPausePop;

// The screen of a running battle, over the board from its start to its end.
class UIBattleWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    const auto& icons = newMonsters->Children();
    for (std::size_t i = 0; i < icons.size(); ++i)
      icons[i]->Get<Button>()->clicked.Add(life, [this, i] { OnClickNewMonster(i); });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    Listen();
    homeHurt->SetActive(false);
    const bool isMain = IsMain();
    goWave->SetActive(isMain);
    ShowMode();
    coins->object->SetActive(isMain);
    dragonView->Show(shown);
    hudView->Show(shown, {.sparks = star,
                          .pennies = isMain ? coins->object : panelBuildingView->renew.target,
                          .tickets = goNoADBattle,
                          .others = isMain ? nullptr : dragonView.target});
    for (Image* fade : fades) fade->colour = LookOf(BattleRoot::Instance().Ground()).fade;
    timeCountDown->Hide();
    OnWave();
    ShowExp();
    ShowTickets();
    ShowBoosts();
    coins->SetData(RunProp::PENNIES, Coins());
    OnState();
    // A battle that goes on has them before its window is there.
    for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All()) OnMonster(*enemy);
    for (ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (const auto* tower = dynamic_cast<ActorTower*>(building); tower && tower->InStandby()) Introduce(*tower);
  }

  // Once it is over nobody leaves it without what it brought.
  void OnClickPause() {
    if (BattleManager::State() != EBattleState::Settle) UIManager::OpenPop<UIPausePop>();
  }
  void OnClickLimitGain() { UIManager::OpenPop<UILimitGainPop>(); }

  FIELDS_OF(WindowBase, btnLimitGain, goGainWorks, goWave, iconMode, fades, dragonView, textWave, coins,
            textChooseCount, expProgress, goCoinTips, star, goNoAD, txtNoAD, goNoADBattle, txtNoADBattle, homeHurt,
            hudView, timeCountDown, panelBuildingView, panelSkillView, newMonsters)
  ACTIONS(&UIBattleWindow::OnClickPause, &UIBattleWindow::OnClickLimitGain)

 private:
  void Listen() {
    AddListener<EGameEvent::BattleState>([this] { OnState(); });
    AddListener<EGameEvent::BattleExpChange>([this] { ShowExp(); });
    AddListener<EGameEvent::BattleWave>([this] { OnWave(); });
    AddListener<EGameEvent::BattleCoinChange>([this](int add) { OnCoin(add); });
    AddListener<EGameEvent::TimesChange>([this] { ShowCoinTips(); });
    AddListener<EGameEvent::StartGuide>([this] { ShowCoinTips(); });
    AddListener<EGameEvent::GuideGroupCompleted>([this] { ShowCoinTips(); });
    AddListener<EGameEvent::BattleHomeHurt>([this](const DamageData& hit) { OnHomeHurt(hit); });
    AddListener<EGameEvent::BattleSpeedChange>([this] { panelSkillView->UpdateSpeed(); });
    AddListener<EGameEvent::BattleGridStateChange>([this] {
      if (panelBuildingView->object->IsActive()) panelBuildingView->OnGridStateChange();
    });
    AddListener<EGameEvent::BattleStandbyBuilding>([this](ActorBuilding& building) {
      if (auto* tower = dynamic_cast<ActorTower*>(&building)) Introduce(*tower);
    });
    AddListener<EGameEvent::BattleDelayStart>([this](int seconds) { timeCountDown->Show(seconds); });
    AddListener<EGameEvent::PropChange>([this] { ShowTickets(); });
    AddListener<EGameEvent::BattleNoADChange>([this] { ShowTickets(); });
    AddListener<EGameEvent::NoAdChange>([this] { ShowTickets(); });
    AddListener<EGameEvent::LimitGainChange>([this] { ShowBoosts(); });
    BattleEvent::AddEvent<EBattleEvent::CreateMonster>(shown,
                                                       [this](ActorEnemyBase& enemy, bool) { OnMonster(enemy); });
  }

  static bool IsMain() {
    const BattleModeBase* mode = BattleManager::BattleMode();
    return !mode || mode->BattleType() == EBattleType::Main;
  }
  static int Coins() {
    const BattleData* run = BattleModule::Instance().Data();
    return run ? run->Coin : 0;
  }

  // Its shield says how hard the level is.
  void ShowMode() {
    const BattleData* run = BattleModule::Instance().Data();
    const int mode = run && IsMain() ? static_cast<int>(LevelModule::ModeOf(run->Level)) : 0;
    iconMode->SetSprite(mode > 0 ? fmt::format("menu/mode_{}", mode) : "icon/skull");
    iconMode->object->size = mode > 0 ? glm::vec2{75, 65} : glm::vec2{61, 61};
  }

  void OnState() {
    const EBattleState state = BattleManager::State();
    object->alpha = state == EBattleState::Start ? 0.f : 1.f;
    panelBuildingView->Hide();
    panelSkillView->Hide();
    if (state == EBattleState::Building) {
      panelBuildingView->Show();
    } else if (state == EBattleState::Battle && IsMain()) {
      panelSkillView->Show(true);
    } else if (!IsMain() && state != EBattleState::None && state != EBattleState::Start) {
      panelBuildingView->Show();
      panelSkillView->Show(false);
    }
    const LevelMusicCfg& music = BattleModule::Instance().Music();
    if (state == EBattleState::Building) AudioManager::PlayAudio(music.Building);
    if (state == EBattleState::Battle) AudioManager::PlayAudio(music.Battle);
    ShowCoinTips();
  }

  void ShowExp() {
    const BattleData* run = BattleModule::Instance().Data();
    constexpr float NEARLY = .97f;  // a bar that looks full promises a card
    const BattleModule& module = BattleModule::Instance();
    const float share = module.IsExpFull() ? 1 : std::min(NEARLY, module.ExpProgress());
    Tween::Stop(expProgress->object);
    if (share > expProgress->value)
      Tween::Value(expProgress->object, expProgress->value, share,
                   [this](float value) { expProgress->SetValue(value); })
          .For(.2f)
          .Unscaled();
    else
      expProgress->SetValue(share);
    // The cards that the Sparks have brought so far.
    const int cards = run ? run->ChooseCount + run->AdditionalChooseCount : 0;
    textChooseCount->object->Parent()->SetActive(cards > 0);
    textChooseCount->SetText(fmt::format("x{}", cards));
  }

  // Those who come make it swell when they arrive.
  void OnCoin(int add) {
    coins->SetData(RunProp::PENNIES, Coins());
    if (add < 0) UIExtension::Swell(coins->object, {.2f, .2f}, .2f);
    if (panelBuildingView->object->IsActive()) panelBuildingView->RefreshCost();
    ShowCoinTips();
  }

  // The lesson says the same.
  static bool IsTaughtToPay() {
    const GuideModule& guide = GuideModule::Instance();
    const GuideCfg* step = guide.Running() ? guide.GuideCfg() : nullptr;
    return step && std::count(step->Needs.begin(), step->Needs.end(), EGuideNeed::Pennies);
  }

  void ShowCoinTips() {
    const bool isEnough =
        !IsTaughtToPay() && panelBuildingView->CanRefresh() && Coins() >= ConstValue::BattleRefreshCost;
    if (isEnough && goCoinTips->IsActiveSelf()) return;
    _coinTips.End();
    Tween::Stop(goCoinTips);
    goCoinTips->SetActive(isEnough);
    if (isEnough) Start(_coinTips, RepeatCoinTips());
  }

  // Comes again and again as long as the player can pay for new offers, and goes when he reaches for those that it
  // covers.
  Task<> RepeatCoinTips() {
    goCoinTips->scale = {0, 0};
    for (;;) {
      co_await Until([] { return Pointer::Count() == 0; });
      co_await Tween::Scale(goCoinTips, 1).For(.2f).Ease(EEase::OutBack).Unscaled();
      const double end = GameTime::UnscaledNow() + 3;
      co_await Until([end] { return Pointer::Count() > 0 || GameTime::UnscaledNow() >= end; });
      co_await Tween::Scale(goCoinTips, 0).For(.2f).Unscaled();
      co_await UnscaledSeconds(10);
    }
  }

  // Each takes the place of an ad: those in the bag, and those found in this battle.
  void ShowTickets() {
    const BattleData* run = BattleModule::Instance().Data();
    const int inBag = static_cast<int>(BagModule::Instance().GetPropNum(BagModule::NO_AD_CARD)),
              found = run ? run->NoADCard : 0;
    const bool hasAds = !PurchaseModule::Instance().InNoAD();
    goNoAD->SetActive(hasAds && inBag > 0);
    txtNoAD->SetText(std::to_string(inBag));
    goNoADBattle->SetActive(hasAds && found > 0);
    txtNoADBattle->SetText(std::to_string(found));
  }

  void ShowBoosts() {
    btnLimitGain->SetActive(UnlockManager::GetIsUnlockById(UnlockManager::LIMIT_GAIN));
    goGainWorks->SetActive(LimitGainModule::Instance().CheckInWork());
  }

  // A kind of towers that is dealt for the first time tells what it does, one after the other. In the first waves of
  // all, and while a dragon comes, the player has enough to look at.
  void Introduce(const ActorTower& tower) {
    if (IsMain() && !BattleModule::Instance().TowerAppearWave.ContainsKey(tower.TowerID()))
      Start(shown, Introduction(&tower));
  }
  Task<> Introduction(Ref<const ActorTower> tower) {
    co_await NextFrame();
    co_await Until([] { return !BattleManager::GuideStep() && !UIManager::HasPops(); });
    const BattleData* run = BattleModule::Instance().Data();
    auto& met = BattleModule::Instance().TowerAppearWave;
    if (!run || !tower || met.ContainsKey(tower->TowerID())) co_return;
    met.SetValue(tower->TowerID(), 0);
    if (run->Level != 1 || run->Wave > 2) UIManager::OpenPop<TowerInfoPopup>(tower->InsID(), true, true);
  }

  // The edges of the screen turn red for a moment.
  void OnHomeHurt(const DamageData& hit) {
    if (hit.Damage <= 0 || homeHurt->IsActiveSelf()) return;
    homeHurt->SetActive(true);
    Tween::Fade(homeHurt, .7f).From(0).For(.15f).Loop(4, ELoop::Yoyo).With(shown).OnDone([this] {
      homeHurt->SetActive(false);
    });
  }

  void OnWave() {
    textWave->SetText(BattleManager::GetShowWave());
    _newMonsters.clear();
    ShowNewMonsters();
  }

  // Who comes for the first time has his picture at the edge until the next wave, or until the player has looked.
  void OnMonster(const ActorEnemyBase& enemy) {
    const BattleData* run = BattleModule::Instance().Data();
    const WaveCfg* wave = run && run->Type == EBattleType::Main ? GetWaveCfg(*run) : nullptr;
    const MonsterCfg* row = MonsterConfig::Get(enemy.CfgID());
    if (!wave || !row || BattleModule::Instance().MonsterAppearWave.GetValue(row->ID, 0) != wave->ID) return;
    if (row->MonsterInfoId != row->ID) return;  // half of somebody whom the player has met as a whole
    if (std::find(_newMonsters.begin(), _newMonsters.end(), row) != _newMonsters.end()) return;
    // Who changes his shape has one picture, that of the last.
    const auto same = std::find_if(_newMonsters.begin(), _newMonsters.end(), [row](const MonsterCfg* other) {
      return !row->ChangeOrder.empty() && other->ChangeOrder == row->ChangeOrder;
    });
    const auto index = static_cast<std::size_t>(same - _newMonsters.begin());
    if (same == _newMonsters.end())
      _newMonsters.push_back(row);
    else
      *same = row;
    ShowNewMonsters();
    if (index >= newMonsters->Children().size()) return;
    Object* icon = newMonsters->Children()[index];
    Tween::Stop(icon);
    Tween::Scale(icon, 1).From(0).For(.2f).Ease(EEase::OutBack).Unscaled();
    PlayControlSound("tick");
  }
  void OnClickNewMonster(std::size_t index) {
    if (index >= _newMonsters.size()) return;
    const MonsterCfg& row = *_newMonsters[index];
    BattleModule::Instance().MonsterAppearWave.SetValue(row.ID, 0);
    _newMonsters.erase(_newMonsters.begin() + static_cast<std::ptrdiff_t>(index));
    ShowNewMonsters();
    UIManager::OpenPop<UIMonsterPreviewPop>(EPreviewType::Monster, row.MonsterInfoId.value);
  }
  void ShowNewMonsters() {
    const auto& icons = newMonsters->Children();
    for (std::size_t i = 0; i < icons.size(); ++i) {
      icons[i]->SetActive(i < _newMonsters.size());
      if (i >= _newMonsters.size()) continue;
      const MonsterInfoCfg* info = MonsterInfoConfig::Get(_newMonsters[i]->MonsterInfoId);
      if (info) icons[i]->Find("Icon")->Get<Image>()->SetSprite(info->IconRound);
    }
  }

  Bound<Text> textWave, textChooseCount, txtNoAD, txtNoADBattle;
  Bound<ConsumeProp> coins;
  Bound<ProgressBar> expProgress;
  Bound<Image> iconMode;
  std::vector<Bound<Image>> fades;  // in the colour of the ground
  Bound<DragonView> dragonView;
  Bound<Object> goWave, btnLimitGain, goGainWorks, goCoinTips, star, goNoAD, goNoADBattle, homeHurt, newMonsters;
  Bound<HUDView> hudView;
  Bound<BattleTimeView> timeCountDown;
  Bound<BattlePanelBuildingView> panelBuildingView;
  Bound<BattlePanelSkillView> panelSkillView;
  std::vector<const MonsterCfg*> _newMonsters;
  Life _coinTips;
};
EXPORT_CLASS(UIBattleWindow)
