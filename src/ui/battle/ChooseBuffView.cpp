#include "ui/battle/ChooseBuffView.h"

#include "battle/controller/BattleModule.h"
#include "battle/controller/BuffOffers.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "ui/battle/BattleTexts.h"

void ChooseBuffView::Show(int buffID) {
  _buffID = buffID;
  SetValid(true);
  const BuffCfg* buff = BuffConfig::Get(buffID);
  const RandBuffCfg* card = RandBuffConfig::Get(buffID);
  if (!buff || !card) return;
  const int quality = std::clamp(card->Quality.value, 1, 7);
  background->SetSprite(fmt::format("quality/frame_{}", quality));
  art->SetSprite(fmt::format("quality/art_{}", quality));

  const TowerInfoCfg* tower =
      buff->BindType == EBindType::Tower && buff->BindID > 0 ? TowerInfoConfig::Get(buff->BindID) : nullptr;
  icon->SetSprite(tower && !tower->IconQuality.empty() ? tower->IconQuality.front() : buff->Icon);
  title->SetText(Util::GetLocalize(buff->Name));
  targetTags->Show(tower ? tower->TargetTypes : std::vector<EEnemyType>{});

  // The first two numbers say what it gives; a card without any says it in words.
  std::size_t line = 0;
  for (std::size_t i = 0; i < buff->AttrTypes.size() && line < attrs.size(); ++i) {
    const AttributeCfg* attribute = AttributeConfig::Get(buff->AttrTypes[i]);
    if (!attribute || AttrExt::Name(*attribute, buff->AttrValues[i]).empty()) continue;
    attrs[line]->SetText(Util::GetLocalize(AttrExt::Name(*attribute, buff->AttrValues[i])));
    values[line++]->SetText("+" + AttrManager::GetConfigAttrString(*attribute, std::abs(buff->AttrValues[i])));
  }
  const bool inWords = line == 0;
  if (inWords) attrs[0]->SetText(BuffExt::GetDesc(*buff));
  for (std::size_t i = 0; i < attrs.size(); ++i) {
    attrs[i]->object->SetActive(i < line || (i == 0 && inWords));
    values[i]->object->SetActive(i < line);
  }
  attrs[0]->object->size.y = inWords ? 106.f : 28.f;
  ShowStars(buff->BindType == EBindType::Tower || buff->TargetType == EBuffTargetType::Skill ? buff->BindID : 0);
}

// Stars belong to a kind of towers; some of them bring a buff of their own.
void ChooseBuffView::ShowStars(int towerID) {
  const TowerInfoCfg* tower = towerID > 0 ? TowerInfoConfig::Get(towerID) : nullptr;
  const BattleData* run = BattleModule::Instance().Data();
  const int have = tower && run ? GetTowerStar(*run, towerID) : 0;
  for (std::size_t i = 0; i < stars.size(); ++i) {
    stars[i]->object->SetActive(tower);
    Tween::Stop(stars[i]->object);
    stars[i]->object->alpha = 1;
    stars[i]->SetSprite(static_cast<int>(i) <= have ? "common/star" : "common/star_off");
    if (tower && static_cast<int>(i) == have)
      Tween::Fade(stars[i]->object, 1)
          .From(0)
          .For(1)
          .Ease(EEase::InCubic)
          .Loop(-1, ELoop::Yoyo)
          .Unscaled()
          .With(active);
  }
  const BuffCfg* next = nullptr;
  if (tower)
    for (std::size_t i = static_cast<std::size_t>(have); i < tower->StarUpBuff.size() && !next; ++i)
      next = BuffConfig::Get(tower->StarUpBuff[i]);
  textNext->SetText(next ? BuffExt::GetDesc(*next) : "");
}

void ChooseBuffView::ShowAppearAnim() {
  AudioManager::PlayAudio(EAudio::BuffAppear);
  Tween::Stop(root);
  Tween::Sequence(root)
      .Then(Tween::Scale(root, .5f).From(2).For(.25f).Ease(EEase::InSine))
      .Then(Tween::Scale(root, 1).For(.25f).Ease(EEase::OutBack))
      .Unscaled();
  Tween::Fade(root, 1).From(.2f).For(.25f).Unscaled();
}

void ChooseBuffView::ShowDisappearAnim() {
  Tween::Scale(root, .3f).For(.25f).After(.25f).Unscaled();
  Tween::Fade(root, 0).For(.25f).After(.25f).Unscaled();
}

Tween ChooseBuffView::ShowSelectedAnim() {
  AudioManager::PlayAudio(EAudio::BuffSelected);
  object->SetSiblingIndex(1000);
  return Tween::Scale(root, 1.15f).For(.5f).Unscaled();
}
EXPORT_CLASS(ChooseBuffView)
