#pragma once
#include "battle/core/DamageData.h"
#include "engine/Object.h"

class BuffBase;
class Clips;
class PictureRenderer;
class SkillBase;

enum class EActorType { None = 0, Hero = 1, Enemy = 2, Building = 3, TowerSummon = 4, Wall = 5 };

constexpr int INS_LEVEL = 10000;  // an instance id is the kind x this + a number

// Whoever takes part in a battle: towers, enemies, heroes, summoned units, walls, the home.
//
// An actor comes out of the pool, lives from Show to Hide and is used again. The battle mode calls both; to get rid of
// somebody dispatch RemoveActor with his instance id. Keep others as Ref or by that id: both end with this one life.
// `life` is that life as well, so handlers, tasks and tweens tied to it need no clearing up.
//
// While the fight runs an actor steps itself, then its skills, then its buffs; outside it none of them.
class ActorBase : public Component, public AttributeOwner {
 public:
  bool clampPos = true;  // stays on the board
  // From where it stands: bars hang over its head, others aim at its body, and effects hang on both.
  glm::vec2 head{0, 0}, body{0, 0};
  FIELDS_OF(Component, clampPos, head, body)

 protected:
  // Hundreds are asked in every frame: what that reads lies here together.
  bool _isCanAtk = false, _needTarget = true, _isCanDoSkill = true, _hasShowBar = false;
  bool _isFallen = false;  // it dies once a life
  int _insID = 0;
  float _clipSpeed = 1, _moveSpeed = 0;
  glm::vec2 _curPos{0, 0}, _curDir{0, 0};
  Clips* _clips = nullptr;  // may be missing
  Object* _look = nullptr;
  Halt _halt;  // in these ways:
  enum { FROZEN, STOPPED, UNSEEN, AWAY, HARMLESS };
  Sum _faster;
  double _hurtColorEnd = 0;  // game time; 0 without a flash
  double _hp = 0, _hpMax = 0;
  std::vector<std::unique_ptr<SkillBase>> _listSkill;
  std::vector<std::unique_ptr<BuffBase>> _listBuff;

 public:
  ActorBase();
  ~ActorBase() override;

  // ---- its life
  virtual void OnInit() {}  // once, when the object was made
  // Kinds read their row here and set health by SetHp. A new life has no skills, buffs, attributes or shield.
  virtual void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0);
  virtual void OnUpdate() {}  // every frame of the fight
  virtual void Hide();        // back to the pool
  bool IsShown() const { return _insID != 0; }

  int CfgID() const { return _cfgID; }
  int InsID() const { return _insID; }  // kind x 10000 + a number, 0 in the pool
  EActorType ActorType() const { return _actorType; }
  virtual bool IsAlive() const { return _hp > 0 && _insID > 0; }
  bool IsCanAtk() const { return _isCanAtk; }  // a target for bullets and searches

  // Actors that leave together with this one.
  void AddChild(ActorBase& child) { _listChild.push_back(child._insID); }
  void ClearChild();

  // ---- where it is
  virtual glm::vec2 WorldPos() const { return _curPos; }
  virtual glm::vec2 HeadPos() const { return _curPos + head * object->scale; }
  virtual glm::vec2 BodyPos() const { return _curPos + body * object->scale; }
  glm::vec2 ShootPos() const { return _tsShoot->WorldPosition(); }
  glm::vec2 ShootPosUp() const { return _tsShootUp->WorldPosition(); }
  glm::vec2 ShootPosDown() const { return _tsShootDown->WorldPosition(); }
  glm::vec2 CurDir() const { return _curDir; }  // the last step
  virtual void SetPos(glm::vec2 pos);
  void SetRot(float degrees) { object->rotation = degrees; }
  void SetScale(float scale) { object->scale = {scale, scale}; }
  virtual void Move(glm::vec2 offset);  // carried by a finger, counted from where that took it up
  void EndDrag() { _prePos.reset(); }

  // ---- how fast it is: 1 as usual. Each change ends with its reason.
  void AddAnimSpeed(const Life& reason, float share) { _faster.Add(reason, share); }
  void Freeze(const Life& reason) { _halt.Add(reason, FROZEN); }     // neither moves nor acts
  void StopMove(const Life& reason) { _halt.Add(reason, STOPPED); }  // acts where it stands
  bool IsUnmoved() const;  // with the luck of its IgnoreControl: what is no buff asks before it slows or drags it
  float AnimSpeed() const { return _halt.IsOn(FROZEN) ? 0 : std::max(0.f, 1 + _faster.Total()); }
  bool IsStopped() const { return _halt.IsOn(STOPPED); }
  float MoveSpeed() const { return IsStopped() ? 0 : _moveSpeed * AnimSpeed(); }  // units a second

  // ---- clips. An unknown name shows the body as it is drawn. scale: how fast this one plays, 0 as usual.
  virtual void PlayAnim(std::string_view anim, bool isLoop, bool useMix = true, float scale = 0);
  void AddAnim(std::string_view anim, bool isLoop, float delay);
  bool CheckHasAnim(std::string_view anim) const;
  float GetAnimDuration(std::string_view anim) const;  // 0 without such a clip
  std::string_view GetCurAnim() const;

  // ---- health
  double Hp() const { return _hp; }
  double Shield() const { return _shield; }
  virtual double GetHpMax([[maybe_unused]] bool isInit = false) const { return _hpMax; }
  float HpPercent() const { return _hpMax > 0 ? static_cast<float>(_hp / _hpMax) : 0; }  // 0 to 1
  float ShieldPercent() const { return _hpMax > 0 ? static_cast<float>(_shield / _hpMax) : 0; }
  virtual void SetHp(double hp, double maxHp = 0);  // 0 keeps the maximum
  virtual void AddHp(double add, std::string_view eff = {});
  virtual void AddShield(double add);

  // ---- attacks. A skill calls Attack, which begins it; what was begun calls DoAttack at the moment it strikes.
  virtual void Attack(const DamageData&) {}
  virtual void DoAttack(const DamageData&) {}
  virtual ActorBase* GetTarget() { return nullptr; }  // whom it can hit now
  bool IsNeedTarget() const { return _needTarget; }   // its skills wait for one
  virtual float GetDamage() const;
  int TargetTypes() const { return _targetTypes; }  // as in DamageData
  std::span<const EActorType> AtkActorTypes() const { return _atkActorTypes; }

  // Takes a hit: buffs may change it, then shield and health pay for it. Answers the hit as it became. Whoever hits
  // several passes each the hit as it was.
  virtual DamageData OnHurt(DamageData hit, std::string_view eff = {}, int soundID = 0);
  virtual void OnDead(DamageData& hit);
  virtual void OnTargetHurt(const DamageData& hit);  // its own hit was felt
  virtual void Giddy([[maybe_unused]] float duration) {}

  void OnAttrChange() override;  // tells the skills

  // ---- skills, by the id of their row
  SkillBase* AddSkill(int id);  // nullptr, and a line in the log, if it cannot be made or is there already
  virtual SkillBase* GetSkill(int id, bool autoAdd = false);
  virtual std::vector<SkillBase*> GetAllSkills() const;
  void DoSkill(int id);
  virtual bool CanDoSkill() const { return _isCanDoSkill && !_halt.IsOn(HARMLESS); }
  void SetCanDoSkill(bool can) { _isCanDoSkill = can; }
  void StopSkills(const Life& reason) { _halt.Add(reason, HARMLESS); }

  // ---- buffs, by the id of their row
  // One that is there already gets a further layer. `hit` is what caused it, `seconds` how long it lasts where the buff
  // does not know. nullptr if it was refused or there is no such buff.
  virtual BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0);
  virtual void RemoveBuff(int id);
  BuffBase* GetBuff(int id) const;
  std::span<const std::unique_ptr<BuffBase>> GetAllBuff() const { return _listBuff; }
  // Those always on that raise this skill, buff or kind of them.
  std::vector<BuffBase*> GetBuffListByTarget(int id, EBuffTargetType type) const;
  int GetBuffNum() const;  // layers of those that talents know
  // Those with this trigger hear of a hit, in the order in which they came, and may change it.
  void TellBuffs(ETriggerType type, DamageData& hit);

  // ---- how it looks
  float BuffScale = 1, HpBarScale = 1;
  void HideLook(const Life& reason) { _halt.Add(reason, UNSEEN); }  // what hangs on its body stays to be seen
  void GoAway(const Life& reason);                                  // neither seen nor anywhere for a while
  bool IsAway() const { return _halt.IsOn(AWAY); }
  Object* HangEffect(std::string_view name, glm::vec2 at, float scale = 1) const;  // out of the pool
  virtual void ShowBattleFloat(std::string_view text, EDamageType type, glm::vec2 screenPos);
  virtual void DoHurtColor();  // a flash
  virtual void HideHurtColor();

  void OnCreated() final;
  void OnFrame() override;

 protected:
  virtual void CreateStateMachine() {}
  virtual void CreateSkills() {}
  virtual void CreateBuffs() {}
  void ShowHpBar();                     // once in a life
  void EndLife();                       // its skills, buffs and children go
  virtual void WardOff(DamageData&) {}  // the last word on a hit before it is felt

  EActorType _actorType = EActorType::None;
  int _targetTypes = 0;
  std::vector<EActorType> _atkActorTypes;  // whom it attacks, the most urgent first
  double _shield = 0;
  Object *_tsShoot = nullptr, *_tsShootUp = nullptr, *_tsShootDown = nullptr;
  std::optional<glm::vec2> _prePos;  // where a finger took it up

 private:
  void ClearSkill();
  void ClearBuff();
  void Feel(DamageData& hit);  // with its shield first, then with its health; without any it falls

  int _cfgID = 0;
  std::vector<int> _listChild;
  std::vector<PictureRenderer*> _pictures;
};
