#include "battle/controller/BattleModule.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "config/Levels.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/GameEvents.h"
#include "framework/WindowBase.h"
#include "ui/battle/BattlePanelBuildingView.h"
#include "ui/battle/BattlePanelSkillView.h"
#include "ui/battle/BattleTexts.h"
#include "ui/battle/HUDView.h"

class MonsterPreviewPopup;
class UIPausePop;

// The screen of a running battle, over the board from its start to its end.
class UIBattleWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    const auto& icons = newMonsters->Children();
    for (std::size_t i = 0; i < icons.size(); ++i)
      icons[i]->Get<Button>()->clicked.Add(life, [this, i] {
        if (i < _newMonsters.size()) UIManager::OpenPop<MonsterPreviewPopup>(std::vector{_newMonsters[i]->ID});
      });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::BattleState>([this] { OnState(); });
    AddListener<EGameEvent::BattleExpChange>([this] { ShowExp(); });
    AddListener<EGameEvent::BattleWave>([this] { OnWave(); });
    AddListener<EGameEvent::BattleCoinChange>([this] { OnCoin(); });
    AddListener<EGameEvent::BattleHomeHurt>([this](const DamageData& hit) { OnHomeHurt(hit); });
    AddListener<EGameEvent::BattleSpeedChange>([this] { panelSkillView->UpdateSpeed(); });
    AddListener<EGameEvent::BattleGridStateChange>([this] {
      if (panelBuildingView->object->IsActive()) panelBuildingView->OnGridStateChange();
    });
    BattleEvent::AddEvent<EBattleEvent::CreateMonster>(shown,
                                                       [this](ActorEnemyBase& enemy, bool) { OnMonster(enemy); });
    homeHurt->SetActive(false);
    hudView->Show(shown, star, rectCoin);
    OnWave();
    ShowExp();
    textCoin->SetText(std::to_string(Coins()));
    OnState();
  }

  void OnClickPause() { UIManager::OpenPop<UIPausePop>(); }

  FIELDS_OF(WindowBase, textWave, textCoin, textChooseCount, expProgress, rectCoin, star, homeHurt, hudView,
            panelBuildingView, panelSkillView, newMonsters)
  ACTIONS(&UIBattleWindow::OnClickPause)

 private:
  static int Coins() {
    const BattleData* run = BattleModule::Instance().Data();
    return run ? run->Coin : 0;
  }

  void OnState() {
    const EBattleState state = BattleManager::State();
    object->alpha = state == EBattleState::Start ? 0.f : 1.f;
    panelBuildingView->Hide();
    panelSkillView->Hide();
    if (state == EBattleState::Building) {
      panelBuildingView->Show();
      AudioManager::PlayAudio(EAudio::MusicBuilding);
    } else if (state == EBattleState::Battle) {
      panelSkillView->Show(true);
      AudioManager::PlayAudio(EAudio::MusicBattle);
    }
  }

  void ShowExp() {
    const BattleData* run = BattleModule::Instance().Data();
    const float share = std::min(1.f, BattleModule::Instance().ExpProgress());
    Tween::Stop(expProgress->object);
    if (share > expProgress->value)
      Tween::Value(expProgress->object, expProgress->value, share,
                   [this](float value) { expProgress->SetValue(value); })
          .For(.2f)
          .Unscaled();
    else
      expProgress->SetValue(share);
    textChooseCount->SetText(std::to_string(run ? run->ChooseCount + run->AdditionalChooseCount : 0));
  }

  void OnCoin() {
    textCoin->SetText(std::to_string(Coins()));
    Tween::Stop(rectCoin);
    rectCoin->scale = {1, 1};
    Tween::PunchScale(rectCoin, {.2f, .2f}, 1).For(.2f).Unscaled();
    if (panelBuildingView->object->IsActive()) panelBuildingView->RefreshCost();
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

  // Who comes for the first time has his picture at the edge until the next wave.
  void OnMonster(const ActorEnemyBase& enemy) {
    const BattleData* run = BattleModule::Instance().Data();
    const WaveCfg* wave = run && run->Type == EBattleType::Main ? GetWaveCfg(*run) : nullptr;
    const MonsterCfg* row = MonsterConfig::Get(enemy.CfgID());
    if (!wave || !row || BattleModule::Instance().MonsterAppearWave.GetValue(row->ID, 0) != wave->ID) return;
    const MonsterInfoCfg* info = MonsterInfoConfig::Get(row->MonsterInfoId);
    if (!info || std::find(_newMonsters.begin(), _newMonsters.end(), info) != _newMonsters.end()) return;
    _newMonsters.push_back(info);
    ShowNewMonsters();
  }
  void ShowNewMonsters() {
    const auto& icons = newMonsters->Children();
    for (std::size_t i = 0; i < icons.size(); ++i) {
      icons[i]->SetActive(i < _newMonsters.size());
      if (i < _newMonsters.size()) icons[i]->Find("Icon")->Get<Image>()->SetSprite(_newMonsters[i]->IconRound);
    }
  }

  Bound<Text> textWave, textCoin, textChooseCount;
  Bound<ProgressBar> expProgress;
  Bound<Object> rectCoin, star, homeHurt, newMonsters;
  Bound<HUDView> hudView;
  Bound<BattlePanelBuildingView> panelBuildingView;
  Bound<BattlePanelSkillView> panelSkillView;
  std::vector<const MonsterInfoCfg*> _newMonsters;
};
EXPORT_CLASS(UIBattleWindow)
