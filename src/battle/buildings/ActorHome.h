#pragma once
#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/ActorHomeTower.h"
#include "engine/Image.h"

// Hearthwall itself. Its health is the player's; when it falls the battle decides how to go on. Its cannons fight by
// themselves; the Keeper's skills and the cards for the home sit on it.
class ActorHome final : public ActorBuilding {
 public:
  std::vector<Bound<ActorHomeTower>> homeTowers;
  std::vector<Bound<Sprite>> yards;  // whole and in ruins
  Maybe<Object> goNormal, goDead, goRange;
  FIELDS_OF(ActorBuilding, homeTowers, yards, goNormal, goDead, goRange)

  void OnInit() override;
  void ShowBuilding(int id, int insID, int offset, int rotType) override;
  void Hide() override;

  DamageData OnHurt(DamageData hit, std::string_view eff = {}, int soundID = 0) override;
  void OnDead(DamageData& hit) override;
  void Revive();
  // Of what a revival gives, all that the home keeps for the rest of the run.
  static Attribute KeptOf(const Attribute& revival);
  void SetInvincible(bool invincible) { _isInvincible = invincible; }
  void AddShield(double add) override;
  void SetShield(double shield);

  void OnAttrChange() override;
  SkillBase* GetSkill(int id, bool autoAdd = false) override;  // of a cannon first
  std::vector<SkillBase*> GetAllSkills() const override;       // of the cannons, not of the Keeper
  ActorHomeTowerDouble* DoubleTower() const;                   // nullptr without one
  void SetRange() override;
  void ShowRange(bool show) override;

 protected:
  std::int16_t RestingOrder() const override { return BoardOrder::HOME; }
  void WardOff(DamageData& hit) override;

 private:
  void ShowLook(bool isWhole);
  void ShieldCrush();

  bool _isInvincible = false;
  float _rangeScale = 0;  // of the disc for a range of one unit
  Ref<Object> _shieldEffect;
  Life _shieldLeaves;
};
