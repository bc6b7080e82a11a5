#include "battle/core/BattleLook.h"

#include "battle/core/BattleRoot.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"

Object* PlayWorldEffect(std::string_view name, glm::vec2 pos, const WorldEffect& how) {
  if (name.empty()) return nullptr;
  return EffectManager::PlayWorldEffect(name, BattleRoot::Instance().EffectRoot, pos,
                                        {.duration = how.duration,
                                         .unscaleTime = how.unscaled,
                                         .isRepeat = how.isRepeat,
                                         .interval = how.interval,
                                         .order = how.order,
                                         .scale = how.scale,
                                         .rotation = how.rotation});
}

void PlayAudio(int id) {
  if (id) AudioManager::PlayAudio(id);
}
void PlaySound(std::string_view name, float interval) { AudioManager::PlaySound(name, interval); }
// The device is called from here as soon as it can.
void Vibrate() {}
