#pragma once
#include <glm/vec2.hpp>
#include <memory>
#include <string>

class DrawList;

// The window and what is seen in it. Only this file knows OpenGL. Without a graphics driver Open says so once; all the
// rest of the engine runs the same, it is just not shown.
class Gpu {
 public:
  struct Options {
    std::string title;
    glm::ivec2 pixels{720, 1280};
    bool offscreen = false;  // no window and no display: for pictures of the game, tests and servers
  };

  Gpu();
  ~Gpu();

  // Empty on success, otherwise one sentence for the player. Tells Screen the window's size, later changes of which
  // whoever reads its events passes on.
  std::string Open(const Options& options);
  bool IsOpen() const;

  // Draws the next picture of the window, which is seen from Show on. What looks as it did is not drawn again.
  void Draw(const DrawList& list);
  void Show();
  void ShowAnew();        // the next one in any case: the window was covered
  int DrawCalls() const;  // that the last picture took
  // The same as a PNG, in the size that Screen has. Empty on success.
  std::string SavePicture(const DrawList& list, const std::string& path);

  // Phones take the graphics away while a game is in the background: everything is handed over anew.
  void Restore();

 private:
  struct Impl;
  std::unique_ptr<Impl> _impl;
};
