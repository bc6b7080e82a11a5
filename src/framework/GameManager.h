#pragma once
#include "engine/Singleton.h"

// The application: gives everybody the time of each frame, and tells of quitting, pausing and getting the focus once
// the game has started.
class GameManager final : public Singleton<GameManager> {
 public:
  GameManager();
  ~GameManager();

  bool IsInit() const { return _isInit; }
  void SetInit(bool isInit) { _isInit = isInit; }
  float Progress() const { return _progress; }  // of the start, 0 to 1
  void SetProgress(float progress);

  // From the system.
  void OnApplicationQuit();
  void OnApplicationPause(bool isPaused);
  void OnApplicationFocus(bool hasFocus);

 private:
  bool _isInit = false;
  float _progress = 0;
};
