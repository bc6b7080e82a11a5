#include "battle/core/BattleStorage.h"

#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/controller/BattleShop.h"
#include "battle/core/ActorBuilding.h"
#include "battle/core/BattleEvents.h"
#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/Util.h"
#include "player/UnlockManager.h"

namespace {
constexpr int BUBBLES = 6;
constexpr float RADIUS = 1.46f, FIRST_ANGLE = 80, STEP = 40;  // of the arc of bubbles, in degrees
constexpr float GLIDE = .2f;
}  // namespace

// ---- the slot

void BattleStorage::Init(bool isOpen) {
  const BattleModeBase* mode = BattleManager::BattleMode();
  isOpen = isOpen && mode && mode->player.IsUnlocked(UnlockManager::STORAGE);
  if (isOpen) {
    const BattleData& run = *BattleModule::Instance().Data();
    _isLock = !run.StorageUnlock && !mode->player.IsWithoutAds();
    _isFree = _isLock && BattleShop::IsStorageFree();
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

Task<> BattleStorage::Unlock() {
  if (!co_await BattleShop::StorageSlot()) co_return;
  _isLock = _isFree = false;
  Refresh();
  Util::FloatTips("storage_unlock_tips");
}

void BattleStorage::OnClick() {
  if (!_isLock) return DoDisplay(!_isDisplayAll);
  if (!_isFree && GameTime::UnscaledNow() - _lastAdTime < ConstValue::AdButtonDisableTime) return;
  _lastAdTime = GameTime::UnscaledNow();
  Start(active, Unlock());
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
