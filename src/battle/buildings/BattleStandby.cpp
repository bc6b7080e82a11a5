#include "battle/buildings/BattleStandby.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/Scenery.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/run/BattleData.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/Tween.h"

namespace {
Ref<BattleStandby> instance;

// In the tray's own space, in which a hundred units of the screen are one.
constexpr glm::vec2 SCREEN_POS{3.6f, 2.54f};  // of its middle, from the lower left corner
constexpr float LEFT = -3.3f, RIGHT = 3.3f, STORAGE_WIDTH = 2.04f;
constexpr float HEIGHT = 1.16f, GAP = .08f;
constexpr std::size_t FEWEST_SLOTS = 3;
constexpr float MOST_SCALE = 1.3f;

constexpr float REST_TIME = .2f;
constexpr float DEAL_INTERVAL = .08f;  // from one offer to the next
constexpr float STILL_TIME = .5f;

// What a building shows with its connectors, in units of the board, and where its middle lies from the building's own.
Rect LookOf(const Shape& shape) {
  const glm::vec2 anchor = GetAnchorOffset(shape);
  const auto rows = static_cast<float>(shape.size()), cols = static_cast<float>(shape[0].size());
  const glm::vec2 middle = anchor + glm::vec2{cols - 1, 1 - rows} * GRID_SIZE / 2.f;
  return Rect::Around(middle, glm::vec2{cols, rows} * GRID_SIZE);
}
}  // namespace

BattleStandby& BattleStandby::Instance() {
  BattleRoot::Instance();  // it is part of the scene
  return *instance.Get();
}

void BattleStandby::OnCreated() {
  instance = this;
  slot->SetActive(false);
}

void BattleStandby::OnBattleState(EBattleState state) {
  const bool isThere = BattleManager::BattleMode(), isMain = isThere && !BattleManager::AgainstDragon();
  const bool isOver = state == EBattleState::None || state == EBattleState::Start;
  object->SetActive(isMain ? state == EBattleState::Building : isThere && !isOver);
  storage->Init(isMain && IsShown());
  sprFade->colour = LookOf(BattleRoot::Instance().Ground()).fade;
}

// ---- who lies there

void BattleStandby::Add(ActorBuilding& building, int index) {
  const int count = static_cast<int>(_seats.size());
  _seats.insert(_seats.begin() + (index < 0 ? count : std::min(index, count)), {&building});
  for (std::size_t i = 0; i < _seats.size(); ++i) _seats[i].building->SetStandbyIndex(static_cast<int>(i));
}

void BattleStandby::Deal(ActorBuilding& building, int index) {
  Add(building, index);
  building.SetScale(0);
}

void BattleStandby::Remove(ActorBuilding& building) {
  if (std::erase_if(_seats, [&](const Seat& seat) { return seat.building == &building; }) == 0) return;
  building.SetStandbyIndex(-1);
  for (std::size_t i = 0; i < _seats.size(); ++i) _seats[i].building->SetStandbyIndex(static_cast<int>(i));
}

void BattleStandby::KeepStill() { _stillUntil = GameTime::UnscaledNow() + STILL_TIME; }

int BattleStandby::GetIndex(glm::vec2 pos) const {
  return static_cast<int>(std::count_if(_seats.begin(), _seats.end(),
                                        [&](const Seat& seat) { return seat.building->WorldPos().x < pos.x; }));
}

void BattleStandby::SetStorage(ActorBuilding* building) {
  _stored = {building};
  storage->goEmpty->SetActive(!building);
}

bool BattleStandby::CheckInStandby(glm::vec2 pos) const {
  return IsShown() && sprPlatform->Bounds().Contains(sprPlatform->object->ToLocal(pos));
}

float BattleStandby::HeightAbove(glm::vec2 pos) const {
  const float edge = sprPlatform->Bounds().max.y;
  return IsShown() ? std::clamp(sprPlatform->object->ToLocal(pos).y / edge, 0.f, 1.f) : 1;
}

// ---- where it lies

void BattleStandby::OnLateFrame() {
  if (BattleManager::BattleMode()) FollowCamera();
  ShowSlots();
  for (std::size_t i = 0; i < _seats.size(); ++i)
    Rest(_seats[i], object->ToLocal(_slots[i]->WorldPosition()), SlotSize());
  if (_stored.building)
    Rest(_stored, object->ToLocal(storage->tsSetPos->WorldPosition()), {STORAGE_WIDTH - 2 * GAP, HEIGHT});
}

void BattleStandby::FollowCamera() {
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  const float unit = camera.HalfView().x * 200 / Screen::Size().x;
  object->scale = {unit, unit};
  object->SetWorldPosition(camera.ToWorld(SCREEN_POS * 100.f + glm::vec2{0, Screen::Unsafe().bottom}));
}

glm::vec2 BattleStandby::SlotSize() const {
  const float right = storage->IsShown() ? RIGHT - STORAGE_WIDTH : RIGHT;
  return {(right - LEFT) / static_cast<float>(std::max(_seats.size(), FEWEST_SLOTS)), HEIGHT};
}
glm::vec2 BattleStandby::SlotPos(std::size_t index) const {
  return {LEFT + SlotSize().x * (static_cast<float>(index) + .5f), 0};
}

void BattleStandby::ShowSlots() {
  const std::size_t count = std::max(_seats.size(), FEWEST_SLOTS);
  while (_slots.size() < count) {
    _slots.push_back(slot->Clone(slot->Parent()));
    _slots.back()->SetName(fmt::format("building_{}", _slots.size()));
    _roads.push_back(Scene::Make(fmt::format("road_{}", _slots.size()), slot->Parent()));
  }
  const bool isStill = GameTime::UnscaledNow() < _stillUntil;
  std::size_t roads = 0;
  for (std::size_t i = 0; i < _slots.size(); ++i) {
    _slots[i]->SetActive(i < count);
    _slots[i]->position = SlotPos(i);
    const ActorBuilding* building = i < _seats.size() ? _seats[i].building : nullptr;
    if (building && building->BuildingType() == EBuildingType::Road) _roads[roads++]->position = SlotPos(i);
    ShowMarks(*_slots[i], building && !isStill && _seats[i].way == 1 ? building : nullptr);
  }
}

void BattleStandby::ShowMarks(Object& place, const ActorBuilding* building) {
  place.Find("dent")->size = SlotSize() - glm::vec2{GAP, 0};
  const bool isTower = building && building->BuildingType() == EBuildingType::Tower && !building->IsHeld();
  Object* marks = place.Find("marks");
  marks->position.x = GAP - SlotSize().x / 2;
  marks->Find("suggest")->SetActive(isTower && building->Recommend);
  for (const auto& [name, type] : {std::pair{"land", EEnemyType::Ground}, {"air", EEnemyType::Fly}})
    marks->Find(name)->SetActive(isTower && building->TargetTypes() >> static_cast<int>(type) & 1);
}

void BattleStandby::Rest(Seat& seat, glm::vec2 to, glm::vec2 room) {
  ActorBuilding& building = *seat.building;
  const float unit = object->scale.x;
  if (building.IsHeld()) {
    seat.way = 0;
    return;
  }
  if (GameTime::UnscaledNow() < _stillUntil && building.object->scale.x > 0) return;
  const Rect look = LookOf(building.Cfg().Shape);
  const auto fit = [&](glm::vec2 size) { return std::min({MOST_SCALE, (room.x - 2 * GAP) / size.x, room.y / size.y}); };
  // A long road lies down, so that it is as plump as the others.
  const float upright = fit(look.Size()), lying = fit({look.Size().y, look.Size().x});
  const bool isLying = building.BuildingType() == EBuildingType::Road && lying > upright;
  const float scale = isLying ? lying : upright;
  const glm::vec2 centre = look.Centre();
  to -= (isLying ? glm::vec2{-centre.y, centre.x} : centre) * scale;
  if (building.object->scale.x == 0 && seat.to != to)
    seat = {&building, to, to, 0, -static_cast<float>(building.StandbyIndex()) * DEAL_INTERVAL / REST_TIME};
  else if (seat.way == 0 || glm::distance(seat.to, to) > .001f)
    seat = {&building, object->ToLocal(building.WorldPos()), to, building.object->scale.x / unit};
  seat.way = std::min(1.f, seat.way + GameTime::UnscaledDelta() / REST_TIME);
  const float way = Ease(seat.scale == 0 ? EEase::OutBack : EEase::OutQuad, std::max(0.f, seat.way));
  building.SetPos(object->ToWorld(glm::mix(seat.from, to, way)));
  building.SetScale(glm::mix(seat.scale, scale, way) * unit);
  building.SetRot(isLying ? 90 : 0);
  if (building.object->scale.x > 0) building.SetTouchSize(room * unit);
}

EXPORT_CLASS(BattleStandby)
