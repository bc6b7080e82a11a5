// What a phone shows of the game while it does not run: the icon on its home screen, and the castle of the loading
// picture. They are drawn like any picture of content/pictures/, each in its own size.
#include <cairo.h>

#include "engine/Colour.h"
#include "pack/Render.h"

namespace {
constexpr struct {
  const char *file, *picture;
  int width;  // pixels
} FILES[] = {{"castle.png", "menu/logo", 720},
             {"icon-180.png", "menu/app", 180},
             {"icon-192.png", "menu/app", 192},
             {"icon-512.png", "menu/app", 512}};

bool WritePicture(const Rendered& drawn, const std::string& path) {
  Pixels pixels = drawn.pixels;
  for (std::uint32_t& t : pixels.texels) t = (t & 0xff00ff00) | (t & 255) << 16 | (t >> 16 & 255);  // cairo's order
  cairo_surface_t* surface =
      cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.texels.data()), CAIRO_FORMAT_ARGB32,
                                          pixels.width, pixels.height, pixels.width * 4);
  const bool isWritten = cairo_surface_write_to_png(surface, path.c_str()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_destroy(surface);
  return isWritten;
}
}  // namespace

int DrawApp(Packer& packer, const std::filesystem::path& folder) {
  NameColours(packer.Read("colours.txt"));
  const std::vector<Drawing> drawings = ReadDrawings(packer);
  Emojis emojis(packer.packages);
  std::filesystem::create_directories(folder);
  for (const auto& [file, picture, width] : FILES) {
    const auto found = std::ranges::find(drawings, picture, &Drawing::name);
    std::string problem = found == drawings.end() ? "is missing" : "";
    if (problem.empty()) {
      Drawing drawing = *found;
      drawing.density = width / ((drawing.max.x - drawing.min.x) * drawing.scale);
      const Rendered drawn = Render(drawing, emojis);
      problem = drawn.problem;
      if (problem.empty() && !WritePicture(drawn, (folder / file).string())) problem = "cannot be written";
    }
    if (problem.empty()) continue;
    fmt::print(stderr, "{}: {} {}\n", file, picture, problem);
    return 1;
  }
  return 0;
}
