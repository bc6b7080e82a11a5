#include "battle/buildings/BattleStorage.h"

#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/PlayerSide.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/Util.h"
#include "player/UnlockManager.h"

namespace {
constexpr std::size_t BUBBLES = 6;
// They stand in a row above the tray, between the buttons in the corners, and one more above them.
constexpr int ROW = 5;
constexpr glm::vec2 FIRST{-.4f, 1.34f}, STEP{-.97f, .97f};
constexpr float ICON = .58f, GLIDE = .2f;
}  // namespace

// ---- the slot

void BattleStorage::Init(bool isOpen) {
  const PlayerSide& player = BattleManager::Player();
  isOpen = isOpen && player.IsUnlocked(UnlockManager::STORAGE);
  if (isOpen) {
    const BattleData& run = *BattleModule::Instance().Data();
    _isLock = !run.StorageUnlock && !player.IsWithoutAds();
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
  const auto* building = over ? over->GetAbove<ActorBuilding>() : nullptr;
  const bool isOwn = over && (over->IsBelow(object) || (building && building->InStorage()));
  if (!isOwn) DoDisplay(false);
}

void BattleStorage::DoDisplay(bool isShow) {
  if (std::exchange(_isDisplayAll, isShow) == isShow) return;
  goSelect->SetActive(isShow);
  for (BattleStorageSelect* bubble : _listSelect) bubble->Hide();
  if (!isShow) return;
  std::vector<const ActorBuilding*> offers;
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->InStandby() && !building->IsLock()) offers.push_back(building);
  // As they lie on the tray, the last one next to the slot.
  std::sort(offers.begin(), offers.end(),
            [](const ActorBuilding* a, const ActorBuilding* b) { return a->StandbyIndex() > b->StandbyIndex(); });
  offers.resize(std::min(offers.size(), BUBBLES));
  std::size_t count = 0;
  for (const ActorBuilding* building : offers) {
    if (count == _listSelect.size()) {
      Object* bubble = selectTemp->object->Clone(selectTemp->object->Parent());
      bubble->SetName(fmt::format("select_{}", count));
      _listSelect.push_back(bubble->Get<BattleStorageSelect>());
    }
    const glm::vec2 place(count % ROW, count / ROW);
    _listSelect[count++]->Show(*building, FIRST + STEP * place);
  }
}

void BattleStorageSelect::Show(const ActorBuilding& building, glm::vec2 pos) {
  _insID = building.InsID();
  if (const Object* piece = building.object->FindBelow("piece"))  // a road is its own sign
    sprIcon->SetSprite(piece->Get<Sprite>()->sprite);
  else
    sprIcon->SetSprite(building.Cfg().Icon);
  const glm::vec2 size = sprIcon->Bounds().Size();
  sprIcon->object->scale = glm::vec2(ICON / std::max({.1f, size.x, size.y}));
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
