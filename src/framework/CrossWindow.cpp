#include "framework/CrossWindow.h"

void CrossWindow::Show() {
  _sequence.Stop();
  object->alpha = 1;
  topLeft->position = bottomRight->position = {0, 0};
  object->SetActive(true);
}

void CrossWindow::Hide(float closeTime) {
  if (!object->IsActive()) return;
  _sequence.Stop();
  _sequence = Tween::Sequence(object)
                  .Then(Tween::Fade(object, 0).For(closeTime))
                  .Join(Tween::Move(topLeft, {-500, 600}).For(closeTime))
                  .Join(Tween::Move(bottomRight, {500, -600}).For(closeTime))
                  .Unscaled()
                  .OnDone([this] { Close(); });
}

void CrossWindow::Close() {
  _sequence.Stop();
  object->SetActive(false);
}

EXPORT_CLASS(CrossWindow)
