#include "battle/core/BattleStorage.h"

#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/core/ActorBuilding.h"
#include "battle/core/BattleEvents.h"
#include "config/ConstValue.h"
#include "config/Progress.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/Util.h"
#include "player/ADManager.h"

namespace {
constexpr int UNLOCK = 201, AD = 2004;
constexpr int BUBBLES = 6;
constexpr float RADIUS = 1.46f, FIRST_ANGLE = 80, STEP = 40;  // of the arc of bubbles, in degrees
constexpr float GLIDE = .2f;
}  // namespace

// ---- the slot

void BattleStorage::Init(bool isOpen) {
  const BattleModeBase* mode = BattleManager::BattleMode();
  isOpen = isOpen && mode && mode->player.IsUnlocked(UNLOCK);
  if (isOpen) {
    const BattleData& run = *BattleModule::Instance().Data();
    _isLock = !run.StorageUnlock && !mode->player.IsWithoutAds();
    const UnLockCfg* row = UnLockConfig::Get(UNLOCK);
    _isFree = _isLock && row && row->Condition + 1 >= run.Level;
    Refresh();
  }
  object->SetActive(isOpen);
}

void BattleStorage::Refresh() {
  goLock->SetActive(_isLock);
  goAdIcon->SetActive(_isLock && !_isFree);
  goFree->SetActive(_isFree);
  textName->SetText(Util::GetLocalize(_isFree ? "storage_name" : "storage_name_normal"));
  textFree->SetText(_isFree ? Util::GetLocalize("storage_free") : "");
}

void BattleStorage::Unlock() {
  _isLock = _isFree = false;
  Refresh();
  Util::FloatTips("storage_unlock_tips");
}

void BattleStorage::OnClick() {
  if (!_isLock) return DoDisplay(!_isDisplayAll);
  const BattleData& run = *BattleModule::Instance().Data();
  const auto unlock = [this, type = run.Type, level = run.Level, seen = Ref(this)] {
    BattleModule::Instance().UnlockStorage(type, level);
    if (seen && IsShown()) Unlock();
  };
  if (_isFree) return unlock();
  if (GameTime::UnscaledNow() - _lastAdTime < ConstValue::AdButtonDisableTime) return;
  _lastAdTime = GameTime::UnscaledNow();
  ADManager::ShowRewardAd(AD, unlock);
}

bool BattleStorage::InArea(glm::vec2 pos) const {
  return IsShown() && !_isLock && sprBG->Bounds().Contains(sprBG->object->ToLocal(pos));
}

// ---- the bubbles

void BattleStorage::OnFrame() {
  // A tap on anything else closes them.
  const Pointer::Finger& finger = Pointer::Get();
  if (!_isDisplayAll || !finger.wentUp) return;
  const Object* over = Pointer::Under(finger.at);
  if (!over || !over->IsBelow(object)) DoDisplay(false);
}

void BattleStorage::DoDisplay(bool isShow) {
  if (std::exchange(_isDisplayAll, isShow) == isShow) return;
  goSelect->SetActive(isShow);
  for (BattleStorageSelect* bubble : _listSelect) bubble->Hide();
  if (!isShow) return;
  std::size_t count = 0;
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    if (!building->InStandby() || building->IsLock() || count == BUBBLES) continue;
    if (count == _listSelect.size()) {
      Object* bubble = selectTemp->object->Clone(selectTemp->object->Parent());
      bubble->SetName(fmt::format("select_{}", count));
      _listSelect.push_back(bubble->Get<BattleStorageSelect>());
    }
    const glm::vec2 way = Direction(FIRST_ANGLE + STEP * static_cast<float>(count));
    _listSelect[count++]->Show(building->CfgID(), building->InsID(), RADIUS * way);
  }
}

void BattleStorageSelect::Show(int cfgID, int insID, glm::vec2 pos) {
  _insID = insID;
  if (const BuildingCfg* row = BuildingConfig::Get(cfgID)) sprIcon->SetSprite(row->Icon);
  object->SetActive(true);
  Tween::Stop(object);
  Tween::Move(object, pos).From({0, 0}).For(GLIDE).Ease(EEase::OutBack).Unscaled();
  Tween::Scale(object, 1).From(0).For(GLIDE).Ease(EEase::OutBack).Unscaled();
}

void BattleStorageSelect::Hide() {
  Tween::Stop(object);
  Tween::Scale(object, 0).For(GLIDE / 2).Ease(EEase::InBack).Unscaled().OnDone([this] { object->SetActive(false); });
}

void BattleStorageSelect::OnPointerClick(const PointerEvent&) {
  BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(_insID);
  object->GetAbove<BattleStorage>()->OnClick();
}

EXPORT_CLASS(BattleStorage)
EXPORT_CLASS(BattleStorageSelect)
