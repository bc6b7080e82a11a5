#pragma once
// The room start/: how the game begins. It starts all others, so it knows all others.

#include "engine/Singleton.h"
#include "engine/Task.h"

// The application: gives everybody the time of each frame, and tells of quitting, pausing and getting the focus once
// the game has started.
class GameManager final : public Singleton<GameManager> {
 public:
  GameManager();
  ~GameManager();

  // ---- the start. All that the game knows and the player owns; false if the game cannot run with its content.
  Task<bool> LoadAssets();
  // Then: a new player is in his first level, everybody else in the menu.
  void OpenFirstWindow();
  bool IsInit() const { return _isInit; }
  void SetInit(bool isInit) { _isInit = isInit; }
  float Progress() const { return _progress; }  // of the start, 0 to 1
  void SetProgress(float progress);

  void Quit() { _isLeaving = true; }  // at the end of this frame
  bool IsLeaving() const { return _isLeaving; }

  // A task without an owner. It runs until it is done, or stopped by the handle.
  static std::shared_ptr<Life> DoCoroutine(Task<> routine);
  static void StopDoCoroutine(const std::shared_ptr<Life>& handle) {
    if (handle) handle->End();
  }

  // From the system.
  void OnApplicationQuit();
  void OnApplicationPause(bool isPaused);  // put aside: until it comes back there should be no frames
  bool IsPaused() const { return _isPaused; }
  void OnApplicationFocus(bool hasFocus);

 private:
  bool _isInit = false, _isLeaving = false, _isPaused = false;
  float _progress = 0;
  Life _noPops;  // until the first window is there
  Life _watch;   // over the saved values
  Life _life;
};
