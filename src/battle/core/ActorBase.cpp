#include "battle/core/ActorBase.h"

#include <ranges>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/classes.h"
#include "config/Progress.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "engine/Retire.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"

ActorBase::ActorBase() = default;
ActorBase::~ActorBase() = default;

// ---- its life

void ActorBase::OnCreated() {
  const auto find = [this](std::string_view name) {
    Object* point = object->FindBelow(name);
    return point ? point : object;
  };
  _tsShoot = find("shoot"), _tsShootUp = find("shoot_up"), _tsShootDown = find("shoot_down");
  _look = find("base");
  _look->CollectBelow(_pictures);
  _clips = object->GetBelow<Clips>();
  if (_clips) _clips->unscaled = true;  // it breathes also while the game stands still
  OnInit();
}

void ActorBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  // Muzzles move with the body, and shots begin there: so that is no matter of the looks' chance.
  constexpr float GOLDEN = .618034f;  // neighbours are far apart
  if (_clips) _clips->SetApart(std::fmod(static_cast<float>(insID % INS_LEVEL) * GOLDEN, 1.f));
  object->SetActive(true);
  _cfgID = cfgID;
  _insID = insID;
  _attr.Clear();
  _shield = 0;
  _hasShowBar = _isFallen = false;
  _isCanDoSkill = true;
  _prePos.reset();
  _clipSpeed = 1;
  _faster.Clear();
  _halt.Clear();
  SetPos(pos);
  SetRot(rot);
  ClearSkill();
  ClearBuff();
  HideHurtColor();
}

void ActorBase::OnFrame() {
  if (_hurtColorEnd > 0 && GameTime::Now() >= _hurtColorEnd) HideHurtColor();
  if (_clips) {
    _clips->speed = _clipSpeed * AnimSpeed();
    _clips->pace = _moveSpeed;
  }
  _look->alpha = _halt.IsOn(UNSEEN) ? 0.f : 1.f;
  if (!BattleManager::InFight()) return;
  const int insID = _insID;
  OnUpdate();
  // Skills and buffs may take away others, or the actor itself.
  if (CanDoSkill())
    for (std::size_t i = _listSkill.size(); i-- > 0;)
      if (i < _listSkill.size() && _insID == insID) _listSkill[i]->Update();
  for (std::size_t i = _listBuff.size(); i-- > 0;)
    if (i < _listBuff.size() && _insID == insID) _listBuff[i]->Step();
}

void ActorBase::Hide() {
  if (!_insID) return;
  DamageData hit{.AttackID = _insID, .TargetID = _insID, .Pos = WorldPos()};
  BattleEvent::DispatchEvent<EBattleEvent::OnActorHide>(hit);
  EndLife();
  ObjectPool::Release(object);
}

void ActorBase::GoAway(const Life& reason) {
  Freeze(reason);
  HideLook(reason);
  _halt.Add(reason, AWAY);
}

void ActorBase::EndLife() {
  _hp = 0;
  _insID = 0;
  ClearSkill();
  ClearBuff();
  ClearChild();
}

void ActorBase::ClearChild() {
  for (const std::vector<int> children = std::exchange(_listChild, {}); int child : std::views::reverse(children))
    BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(child);
}

void ActorBase::Move(glm::vec2 offset) {
  if (!_prePos) _prePos = WorldPos();
  SetPos(*_prePos + offset);
}

void ActorBase::SetPos(glm::vec2 pos) {
  _curDir = pos - _curPos;
  if (clampPos) pos = BattleRoot::ClampPos(pos);
  _curPos = object->position = pos;
}

// ---- clips

void ActorBase::PlayAnim(std::string_view anim, bool isLoop, bool useMix, float scale) {
  if (!_clips) return;
  _clipSpeed = scale > 0 ? scale : 1;
  _clips->speed = _clipSpeed * AnimSpeed();
  _clips->Play(anim, isLoop, useMix);
}
void ActorBase::AddAnim(std::string_view anim, bool isLoop, float delay) {
  if (_clips) _clips->Then(anim, isLoop, delay);
}
bool ActorBase::CheckHasAnim(std::string_view anim) const { return _clips && _clips->Has(anim); }
float ActorBase::GetAnimDuration(std::string_view anim) const { return _clips ? _clips->Length(anim) : 0; }
std::string_view ActorBase::GetCurAnim() const { return _clips ? _clips->Current() : std::string_view{}; }

// ---- health

void ActorBase::ShowHpBar() {
  if (_hasShowBar) return;
  _hasShowBar = true;
  GlobalEvent::DispatchEvent<EGameEvent::BattleHpBar>(_insID);
}

void ActorBase::SetHp(double hp, double maxHp) {
  _hp = hp;
  if (maxHp > 0) _hpMax = maxHp;
  if (_hp >= 1) _isFallen = false;
  if (_actorType != EActorType::Building) ShowHpBar();
}

void ActorBase::AddHp(double add, std::string_view eff) {
  if (add <= 0 || _hp >= _hpMax) return;
  _hp = std::min(_hp + add, _hpMax);
  if (!eff.empty()) PlayWorldEffect(eff, WorldPos(), {.isRepeat = true, .order = 3});
  ShowBattleFloat("+" + Extend::ToShort(add, true), EDamageType::Cure, BattleRoot::WorldPosToScreen(HeadPos()));
}

void ActorBase::AddShield(double add) {
  if (add <= 0) return;
  _shield += add;
  ShowHpBar();
}

// ---- attacks

float ActorBase::GetDamage() const { return GetAttr(EAttr::Atk) + GetAttr(EAttr::SecondsDamage); }

DamageData ActorBase::OnHurt(DamageData hit, std::string_view eff, int soundID) {
  if (!IsRunning()) return hit;
  // Whoever hears of it may take this actor away, and somebody else may come in its place.
  const int insID = _insID;
  const auto isHere = [&] { return _insID == insID; };
  hit.TargetID = insID;
  hit.Pos = WorldPos();
  // The buffs of both sides are told directly: hundreds of actors have some, and most hits concern two of them. Who is
  // hit has the last word, and what saves a life comes after what wards off.
  if (ActorBase* attacker = BattleManager::GetActor(hit.AttackID)) attacker->TellBuffs(ETriggerType::OnHit, hit);
  BattleEvent::DispatchEvent<EBattleEvent::OnHurt>(hit);
  if (isHere()) TellBuffs(ETriggerType::OnHurt, hit);
  if (isHere()) TellBuffs(ETriggerType::OnWillDead, hit);
  if (hit.DamageType == EDamageType::NotWork || !isHere()) return hit;
  WardOff(hit);

  const glm::vec2 head = BattleRoot::WorldPosToScreen(HeadPos()), body = BodyPos();
  Feel(hit);
  if (hit.Damage > 1) {
    ShowBattleFloat("-" + Extend::ToShort(hit.Damage, true), hit.DamageType, head);
    if (hit.DamageExtra > 1) ShowBattleFloat("-" + Extend::ToShort(hit.DamageExtra, true), hit.DamageType, head);
    if (ActorBase* attacker = BattleManager::GetActor(hit.AttackID)) attacker->OnTargetHurt(hit);
  } else {
    if (hit.DamageType != EDamageType::Void) hit.DamageType = EDamageType::Miss;
    ShowBattleFloat("0", hit.DamageType, head);
  }
  if (isHere() && _actorType != EActorType::Building) ShowHpBar();
  PlayWorldEffect(eff, body, {.isRepeat = true, .order = BlowOrder(), .interval = 0});
  PlayAudio(soundID);
  return hit;
}

void ActorBase::Feel(DamageData& hit) {
  double amount = hit.Damage + hit.DamageExtra;
  if (_shield > 0) {
    const double blocked = std::min(amount, _shield);
    _shield -= blocked;
    amount -= blocked;
  }
  const double before = _hp, after = std::max(0., _hp - amount);
  _hp = after;
  if (_hp < 1) {
    if (!std::exchange(_isFallen, true)) OnDead(hit);
  } else if (hit.Damage > 0 && _hurtColorEnd == 0) {
    DoHurtColor();
  }
  BattleEvent::DispatchEvent<EBattleEvent::OnDamage>(hit);
  BattleEvent::DispatchEvent<EBattleEvent::OnHpChange>(hit, after, before);
}

void ActorBase::OnDead(DamageData& hit) {
  const int insID = _insID;
  BattleEvent::DispatchEvent<EBattleEvent::OnDeadBefore>(hit);
  BattleEvent::DispatchEvent<EBattleEvent::OnDead>(hit);
  if (_insID == insID) HideHurtColor();
}

void ActorBase::OnTargetHurt(const DamageData& hit) {
  if (SkillBase* skill = hit.SkillID > 0 ? GetSkill(hit.SkillID) : nullptr) skill->OnTargetHurt(hit);
}

// ---- attributes

void ActorBase::OnAttrChange() {
  for (const auto& skill : _listSkill) skill->OnAttrChange();
}

// ---- skills

SkillBase* ActorBase::AddSkill(int id) {
  if (GetSkill(id)) {
    Log::Info("actor has this skill:{0}", id);
    return nullptr;
  }
  const SkillCfg* row = SkillConfig::Get(id);
  if (!row) {
    Log::Error("no skill cfg:{0}", id);
    return nullptr;
  }
  if (row->Actor.empty()) {
    Log::Error("skill:{0} actor class is not set", id);
    return nullptr;
  }
  std::unique_ptr<SkillBase> skill = CreateSkill(row->Actor, id);
  if (!skill) {
    Log::Error("not find skill;{0} actor class: {1}", id, row->Actor);
    return nullptr;
  }
  skill->Init(*this);
  return _listSkill.emplace_back(std::move(skill)).get();
}

SkillBase* ActorBase::GetSkill(int id, bool autoAdd) {
  for (const auto& skill : _listSkill)
    if (skill->ID() == id) return skill.get();
  return autoAdd ? AddSkill(id) : nullptr;
}

std::vector<SkillBase*> ActorBase::GetAllSkills() const {
  std::vector<SkillBase*> skills;
  for (const auto& skill : _listSkill) skills.push_back(skill.get());
  return skills;
}

void ActorBase::DoSkill(int id) {
  if (SkillBase* skill = GetSkill(id, true)) skill->DoSkill();
}

void ActorBase::ClearSkill() {
  for (; !_listSkill.empty(); _listSkill.pop_back()) {
    _listSkill.back()->Release();
    Retire(std::move(_listSkill.back()));
  }
}

// ---- buffs

bool ActorBase::IsUnmoved() const {
  const float will = GetAttr(EAttr::IgnoreControl);
  return will > 0 && will * 10000 > static_cast<float>(Random::Rules().Int(0, 10000));
}

BuffBase* ActorBase::AddBuff(int id, DamageData* hit, float seconds) {
  const BuffCfg* row = BuffConfig::Get(id);
  if (!row) return nullptr;
  for (std::size_t i = _listBuff.size(); i-- > 0;)
    if (_listBuff[i]->CheckIgnoreBuff(*row)) return nullptr;
  if (BuffBase* buff = GetBuff(id)) {
    if (row->MaxLayer <= 0 || buff->Layer() < row->MaxLayer)
      buff->AddLayer(hit, seconds);
    else
      buff->AddAgain(hit);
    return buff;
  }
  if (row->Actor.empty()) return nullptr;
  std::unique_ptr<BuffBase> made = CreateBuff(row->Actor, id);
  if (!made) {
    Log::Error("not find actor class: {0}", row->Actor);
    return nullptr;
  }
  made->Init(*this);
  _listBuff.push_back(std::move(made));
  _listBuff.back()->AddLayer(hit, seconds);
  return GetBuff(id);  // it may be over already
}

void ActorBase::RemoveBuff(int id) {
  for (std::size_t i = _listBuff.size(); i-- > 0;) {
    if (i >= _listBuff.size() || _listBuff[i]->ID() != id) continue;
    std::unique_ptr<BuffBase> buff = std::move(_listBuff[i]);
    _listBuff.erase(_listBuff.begin() + static_cast<std::ptrdiff_t>(i));
    buff->Release();
    Retire(std::move(buff));
  }
}

void ActorBase::ClearBuff() {
  while (!_listBuff.empty()) {
    std::unique_ptr<BuffBase> buff = std::move(_listBuff.back());
    _listBuff.pop_back();
    buff->Release();
    Retire(std::move(buff));
  }
}

BuffBase* ActorBase::GetBuff(int id) const {
  for (const auto& buff : _listBuff)
    if (buff->ID() == id) return buff.get();
  return nullptr;
}

std::vector<BuffBase*> ActorBase::GetBuffListByTarget(int id, EBuffTargetType type) const {
  std::vector<BuffBase*> buffs;
  for (const auto& buff : _listBuff)
    if (buff->TriggerType() == ETriggerType::OnAdd && buff->IsEffect(id, type)) buffs.push_back(buff.get());
  return buffs;
}

void ActorBase::TellBuffs(ETriggerType type, DamageData& hit) {
  // Buffs may come, go and hit again meanwhile: it counts who is there now. Hits within a hit share the memory.
  static std::vector<Ref<BuffBase>> told;
  const std::size_t first = told.size();
  for (const auto& buff : _listBuff)
    if (buff->TriggerType() == type) told.emplace_back(buff.get());
  for (std::size_t i = first, end = told.size(); i < end; ++i)
    if (BuffBase* buff = told[i].Get()) buff->Hear(hit);
  told.resize(first);
}

int ActorBase::GetBuffNum() const {
  int layers = 0;
  for (const auto& buff : _listBuff)
    if (TalentConfig::Get(buff->ID())) layers += buff->Layer();
  return layers;
}

// ---- how it looks

Object* ActorBase::HangEffect(std::string_view name, glm::vec2 at, float scale) const {
  Object* effect = ObjectPool::Get(name, object, scale, false);
  if (!effect) return nullptr;
  effect->position = at;
  effect->SetActive(true);
  return effect;
}

void ActorBase::ShowBattleFloat(std::string_view text, EDamageType type, glm::vec2 screenPos) {
  GlobalEvent::DispatchEvent<EGameEvent::BattleFloat>(text, type, screenPos);
}

void ActorBase::DoHurtColor() {
  _hurtColorEnd = GameTime::Now() + .2;
  if (CheckHasAnim("hit")) return _clips->Play("hit", false, false, 1);  // it winces, whatever it does
  for (PictureRenderer* picture : _pictures) picture->flash = .5f;
}

void ActorBase::HideHurtColor() {
  _hurtColorEnd = 0;
  for (PictureRenderer* picture : _pictures) picture->flash = 0;
}
