#include "engine/Device.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/ShakeAnim.h"
#include "framework/Util.h"

// ---- comes and goes

// <Sprite SpriteFadeAnim.alphaFrom=".4"> pulses for as long as it is shown, also in a pause.
class SpriteFadeAnim final : public Component {
 public:
  float alphaFrom = 0, alphaTo = 1, duration = 1;
  int loopCount = -1;
  FIELDS_OF(Component, alphaFrom, alphaTo, duration, loopCount)

  void OnEnabled() override {
    _pulse = Tween::Fade(object, alphaTo).From(alphaFrom).For(duration).Loop(loopCount, ELoop::Yoyo).Unscaled();
  }
  void OnDisabled() override { _pulse.Stop(); }

 private:
  Tween _pulse;
};
EXPORT_CLASS(SpriteFadeAnim)

// ---- turns

// <Sprite AutoRotate.rotSpeed="90"> goes round to the left, so many degrees a second, and stands still with the game.
class AutoRotate final : public Component {
 public:
  float rotSpeed = 30;
  FIELDS_OF(Component, rotSpeed)

  void OnLateFrame() override { object->rotation += rotSpeed * GameTime::Delta(); }
};
EXPORT_CLASS(AutoRotate)

// ---- shakes

void ShakeAnim::PlayShakeAnimation() {
  CancelShakeAnimation();
  _shake = Tween::Sequence(object);
  for (int i = 0; i < shakeCount; ++i) {
    const float angle = Random::Looks().Float(amplitudeMin, amplitudeMax);
    for (float way : {angle, -angle}) _shake.Then(Tween::Turn(object, way).For(shakeDuration).Ease(EEase::InOutQuad));
  }
  _shake.Pause(pauseDuration).Loop(isLooping ? -1 : 1);
}
void ShakeAnim::CancelShakeAnimation() {
  if (!_shake.IsPlaying()) return;
  _shake.Stop();
  object->rotation = 0;
}
EXPORT_CLASS(ShakeAnim)

// ---- counts

// How many pictures a second the player sees, anew every half second.
class FrameRate final : public Text {
 public:
  FrameRate() {
    fontSize = 60;
    colour = {0, 255, 0};
    text = "FPS:0";
  }
  void Draw(DrawContext& context) override {
    const double now = Device::Uptime(), passed = now - _since;
    ++_pictures;
    if (passed >= .5) {
      if (_since > 0) SetText(Util::Format("FPS:{0}", std::ceil(_pictures / passed)));
      _since = now;
      _pictures = 0;
    }
    Text::Draw(context);
  }

 private:
  double _since = 0;
  int _pictures = 0;
};
EXPORT_CLASS(FrameRate)
