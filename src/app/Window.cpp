#include "app/Window.h"

#include "engine/Gpu.h"
#include "engine/Input.h"
#include "services/actions/KorvoSDK.h"
#include "start/GameManager.h"

void ReadInput(Gpu& gpu) {
  GameManager& game = GameManager::Instance();
  Input::Poll([&](Input::EWindow what) {
    switch (what) {
      case Input::EWindow::Close: game.Quit(); break;
      case Input::EWindow::Hidden: game.OnApplicationPause(true); break;
      case Input::EWindow::Shown: game.OnApplicationPause(false); break;
      case Input::EWindow::FocusLost: game.OnApplicationFocus(false); break;
      case Input::EWindow::FocusGained: game.OnApplicationFocus(true); break;
      case Input::EWindow::Uncovered: gpu.ShowAnew(); break;
      case Input::EWindow::GraphicsLost: gpu.Restore(); break;
      case Input::EWindow::Help: Korvo::KorvoSDK::KestroOpenGM(); break;
      default: break;
    }
  });
}
