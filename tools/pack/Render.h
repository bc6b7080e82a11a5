#pragma once
#include <cstdint>
#include <filesystem>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "pack/Drawings.h"

// Texels: premultiplied RGBA, the first row is the top.
struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> texels;

  Pixels() = default;
  Pixels(int w, int h) : width(w), height(h), texels(static_cast<std::size_t>(w) * static_cast<std::size_t>(h)) {}
  std::uint32_t* Row(int y) { return texels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width); }
  const std::uint32_t* Row(int y) const { return const_cast<Pixels*>(this)->Row(y); }
};

// The emoji of the npm package, as SVG elements in a square of 32.
class Emojis {
 public:
  explicit Emojis(const std::filesystem::path& packages) : _folder(packages / "@iconify-json/fluent-emoji") {}
  std::string Version() const;                       // changes with the package
  const std::string* Find(const std::string& name);  // nullptr if there is none

 private:
  void ReadIndex();

  std::filesystem::path _folder;
  std::once_flag _read;
  std::string _json;  // 100 MB, read only when something has to be drawn
  std::unordered_map<std::string, std::size_t> _places;
  std::mutex _guard;
  std::unordered_map<std::string, std::string> _bodies;
};

// What is seen of a drawing, in the texels of its canvas.
struct Rendered {
  int canvasWidth = 0, canvasHeight = 0, left = 0, top = 0;
  Pixels pixels;
  std::string problem;  // empty: all is well
};
// Drawn finer than needed and reduced, since emoji are cut by masks that are not smoothed.
Rendered Render(const Drawing& drawing, Emojis& emojis);
