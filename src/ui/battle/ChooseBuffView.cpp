#include "ui/battle/ChooseBuffView.h"

#include "battle/run/BattleModule.h"
#include "battle/run/BuffOffers.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "framework/AudioManager.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "player/Popups.h"
#include "player/TowerModule.h"
#include "ui/Texts.h"

void ChooseBuffView::Show(int buffID) {
  _buffID = buffID;
  SetValid(true);
  const BuffCfg* buff = BuffConfig::Get(buffID);
  const RandBuffCfg* card = RandBuffConfig::Get(buffID);
  if (!buff || !card) return;
  const int quality = std::clamp(card->Quality.value, 1, 7);
  background->SetSprite(fmt::format("quality/frame_{}", quality));
  shadow->SetSprite(background->sprite);
  shadow->object->SetActive(false);
  art->SetSprite(fmt::format("quality/art_{}", quality));

  const TowerInfoCfg* tower =
      buff->BindType == EBindType::Tower && buff->BindID > 0 ? TowerInfoConfig::Get(buff->BindID) : nullptr;
  icon->SetSprite(tower && !tower->IconQuality.empty() ? tower->IconQuality.front() : buff->Icon);
  title->SetText(Util::GetLocalize(buff->Name));
  targetTags->Show(tower ? tower->TargetTypes : std::vector<EEnemyType>{});

  // Sentences about the home, the purse or heroes name them; those about towers leave it to the line above.
  const bool isForTowers = buff->BindType == EBindType::Tower;
  textWhom->object->SetActive(isForTowers);
  textWhom->SetText(Util::GetLocalize(tower ? tower->Name : "battle_every_tower"));
  textWhat->SetText(BuffExt::GetDesc(*buff, "gain"));
  ShowStars(isForTowers || buff->TargetType == EBuffTargetType::Skill ? buff->BindID : 0);
  ShareRoom();
}

// Below the picture: what the card gives, then the stars, and what the next one brings as high as it needs.
void ChooseBuffView::ShareRoom() {
  constexpr float TOP = -242, BOTTOM = -506, STARS = 34, WHOM = 30;
  const bool hasStars = btnNext->IsActiveSelf();
  const float words = hasStars ? textNext->ContentSize(1) : 0;
  const float room = TOP - BOTTOM - (hasStars ? words + STARS + 4 : 0);
  textNext->object->size.y = words;
  textNext->object->position.y = BOTTOM + words / 2;
  stars->object->position.y = BOTTOM + words + STARS / 2;
  paper->size.y = room;
  paper->position.y = TOP - room / 2;
  const float above = textWhom->object->IsActiveSelf() ? WHOM : 0;
  textWhat->object->size.y = -12 - above;
  textWhat->object->position.y = -above / 2;
}

// Which star brings the next buff, and which; after the last one that.
static std::pair<int, int> NextGain(int towerID, int stars) {
  std::pair<int, int> next;
  for (const auto& [star, buff] : TowerModule::GetStarBuff(towerID)) {
    next = {star, buff};
    if (star > stars) break;
  }
  return next;
}

// Stars belong to a kind of towers; some of them bring a buff of their own.
void ChooseBuffView::ShowStars(int towerID) {
  const TowerInfoCfg* tower = towerID > 0 ? TowerInfoConfig::Get(towerID) : nullptr;
  const BattleData* run = BattleModule::Instance().Data();
  const int has = tower && run ? GetTowerStar(*run, towerID) : 0, withThis = has + 1;
  const auto [star, buff] = tower ? NextGain(towerID, has) : std::pair(0, 0);
  _nextStar = static_cast<std::size_t>(has);
  _nextBuffID = buff;

  const BuffCfg* next = BuffConfig::Get(buff);
  btnNext->SetActive(next);
  if (buff && !next) Log::Error("塔星级BUFF不存在，tower: {0} next buff: {1}", towerID, buff);
  std::string words = next ? BuffExt::GetDesc(*next) : "";
  if (withThis < star) words = Util::GetLocalize("battle_card_at_star", star) + "\n" + words;
  if (withThis == star) words = Util::GetLocalize("battle_card_now") + "\n" + words;
  textNext->SetText(words);
  stars->object->SetActive(tower);
  DrawStars(std::max(star, withThis));
}

// As many as lead there. The one that this card brings changes between grey and gold.
void ChooseBuffView::DrawStars(int count) {
  stars->Show(static_cast<int>(_nextStar));
  for (std::size_t i = 0; i < stars->stars.size(); ++i) {
    Object* star = stars->stars[i]->object;
    Tween::Stop(star);
    star->scale = {1, 1};
    star->SetActive(static_cast<int>(i) < count);
  }
  if (Object* star = NextStar())
    Tween::Value(star, 0, 1,
                 [image = star->Get<Image>()](float share) {
                   image->SetSprite(share < .5f ? "common/star_off" : "common/star");
                 })
        .For(1)
        .Loop(-1, ELoop::Yoyo)
        .Unscaled()
        .With(active);
}

Object* ChooseBuffView::NextStar() const {
  return stars->object->IsActiveSelf() && _nextStar < stars->stars.size() ? stars->stars[_nextStar]->object : nullptr;
}

void ChooseBuffView::OnClick() {
  if (Object* star = NextStar()) {
    AudioManager::PlayAudio(EAudio::SettleStar);
    Tween::Stop(star);
    star->Get<Image>()->SetSprite("common/star");
    Tween::Scale(star, 1).From(2.4f).For(.25f).Ease(EEase::OutBack).Unscaled();
  }
  chosen(_buffID);
}

void ChooseBuffView::OnClickNext() {
  const BuffCfg* next = BuffConfig::Get(_nextBuffID);
  if (next)
    UIManager::OpenPop<UITipsPop>(
        TipsData{.Title = Util::GetLocalize(next->Name), .ListTips = {BuffExt::GetDesc(*next)}},
        btnNext->WorldPosition());
}

// Nobody takes what he has not seen.
void ChooseBuffView::Hide() {
  root->SetActive(false);
  SetValid(false);
}

void ChooseBuffView::ShowAppearAnim() {
  root->SetActive(true);
  SetValid(true);
  AudioManager::PlayAudio(EAudio::BuffAppear);
  Tween::Stop(root);
  Tween::Sequence(root)
      .Then(Tween::Scale(root, .88f).From(2).For(.25f).Ease(EEase::InSine))
      .Then(Tween::Scale(root, 1).For(.25f).Ease(EEase::OutBack))
      .Unscaled();
  Tween::Fade(root, 1).From(.2f).For(.25f).Unscaled();
  _shine.End();
  Start(_shine, Shine());
}

Task<> ChooseBuffView::Shine() {
  co_await UnscaledSeconds(.4);
  Tween::Value(root, .7f, 0, [this](float flash) { background->flash = art->flash = icon->flash = flash; })
      .For(.3f)
      .Unscaled();
  const BuffCfg* buff = BuffConfig::Get(_buffID);
  while (buff && buff->BindType == EBindType::Tower && buff->BindID > 0) {
    co_await UnscaledSeconds(1.5);
    Tween::PunchScale(icon->object, {.14f, .14f}, 2).For(.4f).Unscaled();
  }
}

void ChooseBuffView::ShowDisappearAnim() {
  Tween::Scale(root, .3f).For(.25f).After(.25f).Unscaled();
  Tween::Fade(root, 0).For(.25f).After(.25f).Unscaled();
}

// It grows, and then its outline flies off.
Tween ChooseBuffView::ShowSelectedAnim() {
  AudioManager::PlayAudio(EAudio::BuffSelected);
  object->SetSiblingIndex(1000);
  shadow->object->SetActive(true);
  Tween::Fade(shadow->object, 0).From(.5f).For(.25f).After(.25f).Unscaled();
  Tween::Scale(shadow->object, 1.5f).From(1).For(.25f).After(.25f).Unscaled();
  return Tween::Sequence(root).Then(Tween::Scale(root, 1.15f).For(.25f)).Pause(.25f).Unscaled();
}
EXPORT_CLASS(ChooseBuffView)
