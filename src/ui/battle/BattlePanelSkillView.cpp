#include "ui/battle/BattlePanelSkillView.h"

#include "battle/buffs_skills/SkillActive.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/field/BattleBuffs.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Pointer.h"
#include "framework/DelayTimer.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/Popups.h"
#include "player/PurchaseModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"

class UIBuySpeedUpPop;

namespace {
constexpr float CLICK_TIME = 1.5f;
// Where a hero goes who is led: never out of the picture. At its edge he is still led, or he would turn to his enemies
// and back in every frame.
glm::vec2 InSight(const ActorHeroBase& hero, glm::vec2 dir) {
  constexpr float HALF = .4f, HARDLY = .001f;
  const Rect seen = BattleView::Seen();
  const glm::vec2 feet = hero.WorldPos();
  if (dir.x < 0 ? feet.x - HALF < seen.min.x : feet.x + HALF > seen.max.x) dir.x *= HARDLY;
  if (dir.y < 0 ? feet.y < seen.min.y : hero.HeadPos().y > seen.max.y) dir.y *= HARDLY;
  return dir;
}

SkillBase* FindSkill(int id) {
  return id && BattleManager::Home() ? BattleManager::Buffs().GetSkill(id, BattleManager::Home()->InsID()) : nullptr;
}
}  // namespace

void BattleSkillView::Show(SkillBase* skill, const TowerData* tower) {
  _skillID = skill ? skill->ID() : 0;
  _towerID = tower ? tower->TowerId : 0;
  _shownSeconds = -1;
  goLock->SetActive(!skill);
  imgIcon->object->SetActive(skill);
  if (skill) imgIcon->SetSprite(skill->Cfg().Icon);
  const QualityCfg* quality = QualityConfig::Get(tower && skill ? tower->Quality : 0);
  if (quality) imgQuality->SetSprite(quality->RhombusQuality);
  ShowCoolDown();
}

void BattleSkillView::OnFrame() { ShowCoolDown(); }

void BattleSkillView::ShowCoolDown() {
  const SkillBase* skill = FindSkill(_skillID);
  const bool isCooling = skill && skill->CdTime() > 0;
  if (imgMask->object->IsActiveSelf() != isCooling) {
    imgMask->object->SetActive(isCooling);
    textCd->object->SetActive(isCooling);
    _shownSeconds = -1;
  }
  if (!isCooling) return;
  imgMask->fill = skill->CdPercent();
  const int seconds = static_cast<int>(std::ceil(skill->CdTime()));
  if (std::exchange(_shownSeconds, seconds) != seconds) textCd->SetText(std::to_string(seconds));
}

void BattleSkillView::OnClick() {
  if (const TowerInfoCfg* row = _skillID ? nullptr : TowerInfoConfig::Get(_towerID))
    return Util::FloatTips(UnlockManager::GetUnlockTip(row->Unlock));
  const SkillBase* skill = FindSkill(_skillID);
  if (skill && skill->CdTime() <= 0) BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(_skillID);
}

void BattleSkillView::OnPointerDown(const PointerEvent& event) {
  _hold.End();
  ShowPlace(true);
  if (_skillID)
    DelayTimer::Add(_hold, CLICK_TIME, false, [this, finger = event.finger] {
      const Object* under = Pointer::Under(Pointer::Get(finger).at);
      if (!under || !under->IsBelow(object)) return;  // it has slid off
      Pointer::CallOff(finger);                       // he wanted to read it, not to cast it
      Log::Info("长按完成! 持续了 {0} 秒", CLICK_TIME);
      Explain();
    });
}

void BattleSkillView::OnPointerUp(const PointerEvent&) {
  _hold.End();
  ShowPlace(false);
}

void BattleSkillView::ShowPlace(bool isHeld) {
  if (auto* skill = dynamic_cast<SkillActive*>(FindSkill(_skillID))) skill->ShowPlace(isHeld);
}

void BattleSkillView::Explain() {
  if (const SkillBase* skill = FindSkill(_skillID))
    UIManager::OpenPop<UITipsPop>(
        TipsData{.Title = Util::GetLocalize(skill->Cfg().Name), .ListTips = {Util::GetLocalize(skill->Cfg().Desc)}},
        object->WorldPosition(), EArrowType::Top);
}

void BattleSkillView::MakeReady() {
  if (SkillBase* skill = FindSkill(_skillID)) skill->ClearCD();
}
EXPORT_CLASS(BattleSkillView)

void BattlePanelSkillView::OnCreated() {
  joystick->moveDir.Add(life, [this](glm::vec2 dir) { OnMoveDir(dir); });
  GlobalEvent::AddEvent<EGameEvent::BattleOver>(life, [this] { _isGuided = false; });
}

void BattlePanelSkillView::Show(bool showSkill) {
  object->SetActive(true);
  listSkill->SetActive(showSkill);
  object->Find("fade")->SetActive(showSkill);
  btnSpeed->object->position.y = showSkill ? 130.f : 90.f;  // beside the button for new offers
  ShowSkills();
  UpdateSpeed();
  const bool hasHeroes = !BattleManager::Actors().heroes.All().empty();
  joystick->object->SetActive(hasHeroes);
  if (!hasHeroes || BattleModule::Instance().JoystickGuided.Get() || std::exchange(_isGuided, true)) return;
  guideMove->SetActive(true);
  PlaceGuide();
}

// Three places are always there, with a lock until their skill opens. The fourth opens so late that nobody waits for
// it.
void BattlePanelSkillView::ShowSkills() {
  constexpr std::size_t ALWAYS = 3;
  std::vector<const TowerData*> towers;
  for (const TowerData* tower : TowerModule::Instance().TowerList())
    if (tower->TowerType == ETowerType::Skill) towers.push_back(tower);
  const auto& places = listSkill->Children();
  for (std::size_t i = 0; i < places.size(); ++i) {
    const TowerData* tower = i < towers.size() ? towers[i] : nullptr;
    const TowerInfoCfg* row = tower && tower->Unlock ? TowerInfoConfig::Get(tower->TowerId) : nullptr;
    SkillBase* skill = row && !row->Skills.empty() ? FindSkill(row->Skills.front()) : nullptr;
    places[i]->SetActive(skill || i < ALWAYS);
    places[i]->Get<BattleSkillView>()->Show(skill, tower);
  }
}

void BattlePanelSkillView::OnFrame() {
  if (guideMove->IsActiveSelf()) PlaceGuide();
}

// Beside the foot of the home, where the board is wider: nothing is built there, and nobody walks there.
void BattlePanelSkillView::PlaceGuide() {
  const float lowest = listSkill->IsActiveSelf() ? 232.f : 392.f;  // above the skills or the tray
  const Rect& home = BattleManager::Map().HomeRect();
  const bool isLeft = home.Centre().x > -.1f;
  const glm::vec2 foot{isLeft ? home.min.x : home.max.x, home.min.y + GRID_SIZE / 2};
  const glm::vec2 at = object->ToLocal(BattleRoot::ToInterface(foot));
  guideMove->position = {(at.x + object->Size().x * (isLeft ? -.5f : .5f)) / 2, std::max(at.y, lowest)};
}

void BattlePanelSkillView::OnMoveDir(glm::vec2 dir) {
  for (ActorHeroBase* hero : BattleManager::Actors().heroes.All()) hero->SetManualMoveDir(InSight(*hero, dir));
  guideMove->SetActive(false);
  if (dir != glm::vec2{0, 0}) BattleModule::Instance().JoystickGuided.Set(true);
}

void BattlePanelSkillView::UpdateSpeed() {
  textSpeed->SetText(fmt::format("x{}", BattleManager::SPEED[BattleManager::SpeedIndex()]));
  btnSpeed->object->Get<Image>()->SetSprite(BattleManager::SpeedIndex() ? "common/button_orange"
                                                                        : "common/button_blue");
}

void BattlePanelSkillView::OnClickSpeed() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  if (!run->CanSpeedUp && TimesModule::GetTimesByAd(EAd::BattleSpeed) > 0 && !PurchaseModule::Instance().InNoAD())
    return UIManager::OpenPop<UIBuySpeedUpPop>();
  BattleManager::SetSpeed((BattleManager::SpeedIndex() + 1) % static_cast<int>(std::size(BattleManager::SPEED)));
}
EXPORT_CLASS(BattlePanelSkillView)
