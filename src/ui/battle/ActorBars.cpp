#include "ui/battle/ActorBars.h"

#include "battle/buildings/BattleStandby.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "config/ConstValue.h"
#include "engine/Image.h"
#include "engine/Pictures.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/Util.h"
#include "player/LevelModule.h"

void BarPicture::OnCreated() {
  _track = FindPicture(track);
  for (std::size_t i = 0; i < std::min(std::size(_fillings), fillings.size()); ++i)
    _fillings[i] = {FindPicture(fillings[i]), i < shares.size() ? shares[i] : 0};
}

void BarPicture::SetPicture(EFilling filling, std::string_view name) { _fillings[filling].picture = FindPicture(name); }

void BarPicture::DrawAt(DrawContext& context, const Rect& bounds, float scale) const {
  const Rect full{bounds.min + margin * scale, bounds.max - margin * scale};
  if (_track) DrawPicture(context, *_track, bounds, scale);
  for (const auto& [picture, share] : _fillings) {
    if (!picture || share <= 0) continue;
    const Rect part{full.min, {full.min.x + full.Size().x * share, full.max.y}};
    DrawPicture(context, *picture, part, full.Size().y / picture->size.y);
  }
}
EXPORT_CLASS(BarPicture)

// ---- of a crowd

void HpBarView::UpdateHp(float health) {
  constexpr float STEP_TIME = .2f, STEP = .1f;
  health = std::min(health, 1.f);
  if (std::abs(health - _health) > .0001f) {
    _hpBuffer += _health - health;
    _health = health;
  }
  _time += GameTime::UnscaledDelta();
  if (_time < STEP_TIME) return;
  _time = 0;
  const bool isDraining = _rest > _health && _hpBuffer > 0;
  _rest = isDraining ? _rest - STEP * _hpBuffer : _health;
  if (!isDraining) _hpBuffer = 0;
}

void CrowdBars::Add(const ActorBase& actor) {
  std::erase_if(_bars, [](const Bar& old) { return !old.actor; });
  _bars.push_back({.actor = &actor, .scale = actor.HpBarScale});
}

void CrowdBars::Follow(const Affine& fromBoard) {
  for (Bar& bar : _bars) {
    const ActorBase* actor = bar.actor.Get();
    bar.isSeen = actor && actor->IsShown() && !actor->IsAway();
    if (!bar.isSeen) continue;
    bar.health.UpdateHp(actor->HpPercent());
    bar.at = fromBoard * actor->HeadPos();
  }
}

void CrowdBars::Draw(DrawContext& context) {
  for (const Bar& bar : _bars) {
    if (!bar.isSeen) continue;
    look->Fill(BarPicture::HEALTH, bar.health.Health());
    look->Fill(BarPicture::BEHIND, bar.health.Behind());
    look->DrawAt(context, Rect::Around(bar.at, look->object->size * bar.scale), bar.scale);
  }
}
EXPORT_CLASS(CrowdBars)

// ---- one's own

void ActorBar::Show(const ActorBase& actor) {
  _actor = &actor;
  object->scale = glm::vec2(actor.HpBarScale);
  object->SetActive(true);
}

void ActorBar::Follow(const Affine& fromBoard) {
  const ActorBase* actor = _actor.Get();
  if (!actor || !actor->IsShown()) return Hide();
  UpdateHp(*actor);
  object->alpha = actor->IsAway() ? 0.f : 1.f;
  object->position = fromBoard * Place(*actor);
}

// ---- the home's

void HpHomeBarView::Show(const ActorBase& actor) {
  _health = {};
  UpdateHp(actor);
  ActorBar::Show(actor);
}

void HpHomeBarView::UpdateHp(const ActorBase& actor) {
  _health.UpdateHp(actor.HpPercent());
  Fill(HEALTH, _health.Health());
  Fill(BEHIND, _health.Behind());
  Fill(SHIELD, actor.ShieldPercent());
  constexpr float NOTHING = .005f;  // health counts in whole percents
  half->grey = actor.HpPercent() > .5f - NOTHING ? 0.f : 1.f;
  whole->grey = actor.HpPercent() > 1 - NOTHING ? 0.f : 1.f;
  const BattleModeBase* mode = BattleManager::BattleMode();
  for (Object* star : {half.target, whole.target})  // a dragon's level has none
    star->SetActive(!mode || mode->BattleType() == EBattleType::Main);
  const float turn = actor.object->rotation;
  object->rotation = std::abs(std::remainder(turn, 180.f)) > 45 ? turn : 0;
  for (Object* sign : object->Children()) sign->rotation = -object->rotation;
}

glm::vec2 HpHomeBarView::Place(const ActorBase& actor) const {
  // While the player builds, the tray begins there: then it lies on the wall.
  const bool hasTray = BattleStandby::Instance().IsShown();
  const glm::vec2 along = Direction(object->rotation), up{-along.y, along.x};
  return actor.WorldPos() + along * .08f - up * (hasTray ? .62f : .85f);
}
EXPORT_CLASS(HpHomeBarView)

// ---- one behind the other

void SegmentBarView::Show(const ActorBase& actor) {
  _ends = Ends(actor);
  _left = -1;
  UpdateHp(actor);
  ActorBar::Show(actor);
}

void SegmentBarView::UpdateHp(const ActorBase& actor) {
  constexpr const char* TONES[] = {"battle/bar_red", "battle/bar_orange"};  // the last one is red
  constexpr float NOTHING = 1e-5f;                                          // less is lost in the sums
  const float share = std::clamp(actor.HpPercent(), 0.f, 1.f);
  const auto open = std::find_if(_ends.begin(), _ends.end(), [&](float end) { return share <= end + NOTHING; });
  const float from = open == _ends.begin() ? 0 : *std::prev(open);
  const int left = share > 0 ? static_cast<int>(open - _ends.begin()) + 1 : 0;
  Fill(HEALTH, left ? (share - from) / (*open - from) : 0);
  if (std::exchange(_left, left) == left) return;
  textSegments->SetText(fmt::format("x{}", left));
  Fill(BEHIND, left > 1 ? 1 : 0);
  if (!left) return;
  SetPicture(HEALTH, TONES[(left - 1) % 2]);
  SetPicture(BEHIND, TONES[left % 2]);
}

glm::vec2 SegmentBarView::Place(const ActorBase& actor) const {
  constexpr float MOST = .66f;   // of the way to the edge: a number stands beside it
  constexpr float PANELS = 152;  // of the screen, at its top
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  const float middle = camera.object->WorldPosition().x, most = camera.HalfView().x * MOST;
  const glm::vec2 head = actor.HeadPos();
  const float top = BattleRoot::ScreenToWorldPos(Screen::Size() - glm::vec2(0, PANELS + Screen::Unsafe().top)).y;
  return {std::clamp(head.x, middle - most, middle + most), std::min(head.y, top)};
}

std::vector<float> BossBarView::Ends(const ActorBase& actor) const {
  const float level = static_cast<float>(LevelModule::Instance().CurrLevel());
  const double one = std::ceil(level / static_cast<float>(std::max(1, ConstValue::BossHpLevelFactor))) * 1000;
  const int count = std::max(1, static_cast<int>(std::ceil(actor.GetHpMax() / std::max(1000., one))));
  std::vector<float> ends;
  for (int i = 1; i <= count; ++i) ends.push_back(static_cast<float>(i) / static_cast<float>(count));
  return ends;
}
EXPORT_CLASS(BossBarView)

// The last form has the lower end.
std::vector<float> ChangeBarView::Ends(const ActorBase& actor) const {
  std::vector<float> ends;
  float sum = 0;
  const auto& forms = static_cast<const ActorEnemyBase&>(actor).Cfg().ChangeOrder;
  for (auto form = forms.rbegin(); form != forms.rend(); ++form)
    if (const MonsterCfg* row = MonsterConfig::Get(*form)) ends.push_back(sum += static_cast<float>(row->HP));
  for (float& end : ends) end /= sum;
  if (ends.empty()) ends = {1};
  return ends;
}
EXPORT_CLASS(ChangeBarView)

// ---- with a box

void BoxBarView::Show(const ActorBase& actor) {
  _shownHp = -1;
  UpdateHp(actor);
  ActorBar::Show(actor);
}

void BoxBarView::UpdateHp(const ActorBase& actor) {
  // Two digits, or one would hide the next. A third one makes all of them smaller.
  const double hp = std::ceil(actor.Hp()), thousands = std::floor(hp / 100) / 10;
  const float size = thousands < 100 ? 1 : .8f;
  object->scale = glm::vec2(size * actor.HpBarScale * std::min(1.f, std::abs(actor.object->scale.x)));
  const double shown = hp < 1000 ? hp : thousands < 10 ? thousands : std::floor(thousands);
  if (std::exchange(_shownHp, shown) != shown) textHp->SetText(Extend::ToShort(shown, false) + (hp < 1000 ? "" : "K"));
}
EXPORT_CLASS(BoxBarView)
