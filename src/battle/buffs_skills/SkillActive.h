#pragma once
#include "battle/core/SkillBase.h"

class ActorHome;

// A skill of the Keeper: it sits on the home and is cast by its button, around the middle of the board. It strikes by
// its own numbers, not by the home's, and the run remembers its cool-down.
class SkillActive : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override;
  void OnAttrChange() override;
  void Update() override;
  void DoSkill() override;
  std::optional<DamageData> CreateDamage() override;
  DamageData CreateNoTargetDamage() override;
  float GetCri() const override;
  void Release() override;

  // Marks where it will strike, if that is not everywhere, while the player holds its button.
  void ShowPlace(bool isHeld);

 protected:
  void Strike(float range);  // all enemies within that of the middle
  // The row's effect, in the middle of the board; Release takes it back. Nothing strikes without one.
  Object* ShowEffect(float scale, int loop = 0);  // heard for as long as it is seen
  void HideEffect();
  void HideWhenBuilding();  // from Init on
  ActorHome& Home() const;
  static glm::vec2 Centre();

  float _duration = 0;  // seconds of a cast

 private:
  int _targetTypes = 0;
  Ref<Object> _eff;
  std::optional<int> _loop;
};
