#pragma once
#include "battle/core/ActorBuilding.h"

// Hearthwall itself. Its health is the player's; when it falls the battle decides how to go on.
class ActorHome final : public ActorBuilding {
 public:
  Maybe<Object> goNormal, goDead;
  FIELDS_OF(ActorBuilding, goNormal, goDead)

  void OnInit() override;
  void ShowBuilding(int id, int insID, int offset, int rotType) override;
  DamageData OnHurt(DamageData hit, std::string_view eff = {}, int soundID = 0) override;
  void OnDead(DamageData& hit) override;
  void Revive();
  void SetInvincible(bool invincible) { _isInvincible = invincible; }

 private:
  void ShowLook(bool isWhole);
  bool _isInvincible = false;
};
