#include "battle/core/BattleLook.h"

#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "config/Texts.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/SdkManager.h"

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

int BlowOrder() {
  constexpr int AS_DRAWN = 0, BEHIND = -1;
  return BattleManager::HasBoss() ? BEHIND : AS_DRAWN;
}

void PlayAudio(int id) {
  if (id) AudioManager::PlayAudio(id);
}
void PlaySound(std::string_view name, float interval) { AudioManager::PlaySound(name, interval); }
std::optional<int> PlayLoop(int id) {
  const AudioCfg* row = AudioConfig::Get(id);
  return row ? AudioManager::PlayLoopSound(row->res, static_cast<float>(row->volume) * .01f, row->volume_gain)
             : std::nullopt;
}
void StopLoop(std::optional<int>& loop) {
  if (loop) AudioManager::StopLoop(*loop);
  loop.reset();
}
void Vibrate() { SdkManager::Instance().Vibrate(); }
