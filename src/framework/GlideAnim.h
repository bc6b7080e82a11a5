#pragma once
#include "engine/Clips.h"
#include "engine/Tween.h"

// Motions that a template holds, by name: the clips of the Clips on the same object, one at a time. What should begin
// whenever it is shown is its Clips.play.
//
//   <Node Clips.clips="badge" GlideAnim.OverHide="true"> ...
//
//   bubble->Get<GlideAnim>()->Play("Hide", [this] { Next(); });
class GlideAnim final : public Component {
 public:
  bool OverHide = false;             // its object is hidden when one is over
  std::vector<std::string> endless;  // clips that go on until they are stopped
  FIELDS_OF(Component, OverHide, endless)

  // The one before ends without its action.
  void Play(std::string_view name, std::function<void()> action = {});
  void Stop(std::string_view name);  // jumps to its end
  bool IsPlaying() const { return _isPlaying && !IsEndless(_name); }
  bool IsPlaying(std::string_view name) const { return IsPlaying() && _name == name; }
  static bool IsStable(const Tween& tween) { return !tween.IsPlaying() || tween.IsEndless(); }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  bool IsEndless(std::string_view name) const { return std::count(endless.begin(), endless.end(), name) > 0; }
  void OnEnded(std::string_view name);

  Clips* _clips = nullptr;
  std::string _name;
  std::function<void()> _action;
  bool _isPlaying = false;
};
