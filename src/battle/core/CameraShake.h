#pragma once
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Time.h"

// Pushes a camera to and fro for some seconds, ever less. Whose camera it is calls OnUpdate in each frame, with the
// camera where it rests.
class CameraShake {
 public:
  void Shake(Camera& camera, float intensity = .05f, float duration = 2) {  // units; seconds
    _camera = &camera;
    _intensity = intensity;
    _duration = _timer = duration;
  }
  void OnUpdate() {
    if (!IsOn() || GameTime::Delta() <= 0) return;
    _camera->object->position += Random::Looks().InCircle(_intensity * _timer / _duration);
    _timer -= GameTime::Delta();
  }
  bool IsOn() const { return _timer > 0 && _camera; }

 private:
  Ref<Camera> _camera;
  float _intensity = 0, _duration = 0, _timer = 0;
};
