#include "battle/field/ActorDropBox.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "engine/Collider.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"

namespace {
constexpr float BOTTOM = 2, TOP = 1.6f;  // units at the lower and upper edge that panels and bars cover
constexpr float ARRIVED = .5f;
constexpr int MOST_ICONS = 10;
}  // namespace

void ActorDropBox::Show(std::vector<RewardShow> rewards) {
  _listReward = std::move(rewards);
  _isMoveIn = false;
  hand->SetActive(TimesModule::GetTimes(TimesModule::HINT_CHEST) > 0);
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  _centerPos = camera.object->WorldPosition();
  const glm::vec2 half = camera.HalfView();
  const glm::vec2 own = object->Get<Collider>()->size * ConstValue::DropBoxSize / 2.f;
  _moveRect = {_centerPos - half + own + glm::vec2{0, BOTTOM}, _centerPos + half - own - glm::vec2{0, TOP}};
  const glm::vec2 corner{Random::Looks().Int(0, 2) * 2 - 1, Random::Looks().Int(0, 2) * 2 - 1};
  object->position = _centerPos + corner * half;
  object->scale = glm::vec2(ConstValue::DropBoxSize);
  _moveDir = -glm::normalize(corner * half) * ConstValue::DropBoxSpeed;
}

void ActorDropBox::OnLateFrame() {
  if (GameTime::Delta() <= 0) return;
  object->position += _moveDir;
  _isMoveIn = _isMoveIn || glm::distance(object->position, _centerPos) < ARRIVED;
  if (_isMoveIn && !_moveRect.Contains(object->position)) TouchSide();
}

void ActorDropBox::TouchSide() {
  const glm::vec2 at = object->position;
  const auto turn = [](float& way, bool isBelow, bool isAbove) {
    if ((isBelow && way < 0) || (isAbove && way > 0)) way = -way;
  };
  turn(_moveDir.x, at.x<_moveRect.min.x, at.x> _moveRect.max.x);
  turn(_moveDir.y, at.y<_moveRect.min.y, at.y> _moveRect.max.y);
}

void ActorDropBox::GetReward(bool isShow) {
  if (isShow) Log::Info("点击的宝箱对象是: {0}", object->Name());
  for (const RewardShow& reward : _listReward)
    BattleManager::DropReward(reward.ID, reward.Num, BattleRoot::WorldPosToScreen(object->position), MOST_ICONS, true);
  BattleModule::Instance().AddWaveBoxCount();
  if (isShow) TimesModule::UseTimes(TimesModule::HINT_CHEST);
  if (isShow) RewardManager::ShowReward(_listReward);
  Hide();
}

void ActorDropBox::Hide() {
  _listReward.clear();
  ObjectPool::Release(object);
}

std::vector<RewardShow> ActorDropBox::TakeAll() {
  std::vector<ActorDropBox*> boxes;
  BattleRoot::Instance().EffectRoot->CollectBelow(boxes);
  std::vector<RewardShow> all;
  for (ActorDropBox* box : boxes) {
    all.insert(all.end(), box->_listReward.begin(), box->_listReward.end());
    BattleModule::Instance().AddWaveBoxCount();
    box->Hide();
  }
  return MergeRewardShow(std::move(all));
}

EXPORT_CLASS(ActorDropBox)
