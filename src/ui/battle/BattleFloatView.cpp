#include "ui/battle/BattleFloatView.h"

#include "battle/core/DamageData.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/Util.h"

void BattleFloatView::Show(std::string_view content, EDamageType type, glm::vec2 pos) {
  const bool isKill = type == EDamageType::SecKill;
  const bool isLarge =
      type == EDamageType::Cri || type == EDamageType::Cure || type == EDamageType::Void || type == EDamageType::Miss;
  object->scale = glm::vec2(isLarge ? 1.4f : .9f);
  object->alpha = 1;
  object->SetActive(true);
  object->SetWorldPosition(pos);
  if (isKill) object->SetSiblingIndex(std::numeric_limits<int>::max());

  const float way = Random::Looks().Float(20, 50), side = Random::Looks().Int(0, 100) < 50 ? way : -way;
  const glm::vec2 start = object->position;
  _path[0] = start;
  _path[1] = start + glm::vec2{side / 2, way};
  _path[2] = start + glm::vec2{side, way};
  _life = isKill ? 1 : .3f;
  _animTime = 0;

  txtNum->object->SetActive(!isKill);
  secKill->object->SetActive(isKill);
  if (content.starts_with('-')) content.remove_prefix(1);  // only what is gained has a sign
  if (!isKill) txtNum->SetText(Util::TransformDamage(content, type));
}

void BattleFloatView::OnFrame() {
  _animTime += GameTime::UnscaledDelta();
  if (_animTime >= _life) return object->SetActive(false);
  const float t = _animTime / _life, back = 1 - t;
  object->position = back * back * _path[0] + 2 * back * t * _path[1] + t * t * _path[2];
  object->alpha = std::clamp(back / .3f, 0.f, 1.f);
}
EXPORT_CLASS(BattleFloatView)
