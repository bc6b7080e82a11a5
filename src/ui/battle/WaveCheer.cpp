#include "battle/core/BattleManager.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "battle/towers/ActorTower.h"
#include "engine/Clips.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"

// A moment of joy when a wave is beaten, and a larger one when it was the last.
class WaveCheer final : public Component {
 public:
  Bound<Text> text;
  FIELDS_OF(Component, text)

  void OnEnabled() override {
    text->object->SetActive(false);
    GlobalEvent::AddEvent<EGameEvent::BattleWaveComplete>(active, [this](int, int wave) { Start(active, Hold(wave)); });
    GlobalEvent::AddEvent<EGameEvent::BattleSettle>(active, [](EBattleType, int, bool isWin) {
      if (!isWin) return;
      Hop();
      const glm::vec2 top = UIManager::UICamera().ToWorld(Screen::Size() * glm::vec2{.5f, 1});
      EffectManager::PlayEffect("eff_confetti", EWindowLayer::Popup, top, {.duration = 6, .unscaleTime = true});
    });
  }

 private:
  Task<> Hold(int wave) {
    co_await NextFrame();  // the towers are at ease by now
    if (BattleManager::State() != EBattleState::Building) co_return;
    Hop();
    text->SetText(Util::GetLocalize("battle_wave_held", wave));
    Object* words = text->object;
    words->SetActive(true);
    Tween::Stop(words);
    Tween::Scale(words, 1).From(0).For(.25f).Ease(EEase::OutBack).Unscaled();
    Tween::Sequence(words)
        .Then(Tween::Fade(words, 1).From(0).For(.1f))
        .Then(Tween::Fade(words, 0).For(.25f).After(1.2f))
        .Unscaled()
        .OnDone([words] { words->SetActive(false); });
  }

  static void Hop() {
    for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
      if (building->BuildingType() != EBuildingType::Tower || !building->InBattle()) continue;
      building->PlayAnim("cheer", false);
      building->AddAnim("daiji", true, 0);
    }
    const ActorBase* home = BattleManager::Home();
    if (Object* castle = home ? home->object->FindBelow("castle") : nullptr)
      Tween::PunchScale(castle, {-.04f, .1f}, 2).For(.7f).Unscaled();
    for (std::string_view name : {"fire_left", "fire_right"})
      if (Object* fire = home ? home->object->FindBelow(name) : nullptr) {
        fire->Get<Clips>()->Play("blaze");
        fire->Get<Clips>()->Then("daiji", true);
      }
  }
};
EXPORT_CLASS(WaveCheer)
