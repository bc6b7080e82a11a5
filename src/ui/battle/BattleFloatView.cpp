#include "ui/battle/BattleFloatView.h"

#include "battle/core/DamageData.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/Util.h"

std::string_view TransformDamage(std::string_view content, EDamageType type) {
  static std::string text;
  text.clear();
  const std::string_view colour = type == EDamageType::Cri ? "hong" : type == EDamageType::Cure ? "lv" : "bai";
  const bool isMiss = type == EDamageType::Miss;
  const std::string word = isMiss ? Util::GetLocalize("dodge") : std::string();
  bool isInTag = false;
  for (char c : isMiss ? std::string_view(word) : content) {
    if (!isMiss && c >= 'A' && c <= 'Z') c += 'a' - 'A';
    if (!isInTag && std::string_view("0123456789+-k").find(c) != std::string_view::npos) {
      text.append("<sprite name=\"sz_").append(colour).append(1, '_').append(1, c).append("\">");
      continue;
    }
    text += c;
    if (c == '<' || c == '>') isInTag = c == '<';
  }
  return text;
}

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
  _life = isKill ? 3.33f : .3f;
  _animTime = 0;

  txtNum->object->SetActive(!isKill);
  secKill->object->SetActive(isKill);
  if (content.starts_with('-')) content.remove_prefix(1);  // only what is gained has a sign
  if (!isKill) txtNum->SetText(TransformDamage(content, type));
}

void BattleFloatView::OnFrame() {
  _animTime += GameTime::UnscaledDelta();
  if (_animTime >= _life) return object->SetActive(false);
  const float t = _animTime / _life, back = 1 - t;
  object->position = back * back * _path[0] + 2 * back * t * _path[1] + t * t * _path[2];
  object->alpha = std::clamp(back / .3f, 0.f, 1.f);
}
EXPORT_CLASS(BattleFloatView)
