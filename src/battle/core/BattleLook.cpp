#include "battle/core/BattleLook.h"

// Effects and sounds of the framework are called from here as soon as they exist.
void PlayWorldEffect(std::string_view, glm::vec2, const WorldEffect&) {}
void PlayAudio(int) {}
void Vibrate() {}
