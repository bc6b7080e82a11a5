#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

// A line of text as the outline of an SVG path, so that pictures need no installed font.
class Letters {
 public:
  explicit Letters(const std::filesystem::path& font);
  ~Letters();

  // Centred on x 0 and standing on y 0. Empty if the font or one of the letters is missing.
  std::string Path(std::string_view text, double size) const;

 private:
  struct Font;
  std::unique_ptr<Font> _font;
};
