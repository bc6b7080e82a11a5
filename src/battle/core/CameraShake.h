#pragma once
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Time.h"

// Shakes any camera for some seconds; whoever has it calls OnUpdate in each frame. The battle has a shake of its own:
// BattleRoot::Shake.
class CameraShake {
 public:
  void Shake(Camera& camera, float intensity = .05f, float duration = 2) {  // units; seconds
    _camera = &camera;
    _intensity = intensity;
    _timer = duration;
  }
  void OnUpdate() {
    if (_timer <= 0 || !_camera) return;
    _camera->object->position += Random::Looks().InCircle(_intensity);
    _timer -= GameTime::Delta();
  }

 private:
  Ref<Camera> _camera;
  float _intensity = 0, _timer = 0;
};
