/*
 * Plays one named clip at a time on the Clips beside it and calls back when that clip ends; ends
 * of other names are ignored.
 */
#include "framework/GlideAnim.h"

void GlideAnim::OnCreated() {
  _clips = object->Get<Clips>();
  if (!_clips) return Log::Error("{0} has a GlideAnim and no Clips", object->Path());
  _clips->ended.Add(life, [this](std::string_view name) { OnEnded(name); });
}

void GlideAnim::Play(std::string_view name, std::function<void()> action) {
  if (!_clips) return;
  _name = name;
  _action = std::move(action);
  _isPlaying = true;
  _clips->Play(name, IsEndless(name), false);
}
void GlideAnim::Stop(std::string_view name) {
  if (_isPlaying && _name == name) _clips->Finish();
}

void GlideAnim::OnEnded(std::string_view name) {
  if (!_isPlaying || name != _name) return;
  _isPlaying = false;
  // Taken out before anything else runs: OnDisabled clears _action, and the action itself may call
  // Play, which stores a new one.
  const auto action = std::exchange(_action, {});
  if (OverHide) object->SetActive(false);
  if (action) action();
}
void GlideAnim::OnDisabled() {
  _action = {};
  // The flag falls first, so an end reported during Stop would not count in OnEnded.
  if (std::exchange(_isPlaying, false)) _clips->Stop();
}

EXPORT_CLASS(GlideAnim)
