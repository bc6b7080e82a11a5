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

  // Empty on success, otherwise one sentence for the player.
  std::string Open(const Options& options);
  bool IsOpen() const;

  // The screen in its own units: 720 wide and at least 1280 high; a wider window keeps empty margins at its sides.
  glm::vec2 Screen() const;
  glm::vec2 ToScreen(glm::vec2 pixel) const;  // from the window's pixels, which count from the top

  void Show(const DrawList& list);
  // The same as a PNG. Empty on success.
  std::string SavePicture(const DrawList& list, const std::string& path);

  // Phones take the graphics away while a game is in the background: everything is handed over anew.
  void Restore();

 private:
  struct Impl;
  std::unique_ptr<Impl> _impl;
};
