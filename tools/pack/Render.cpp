/*
 * Draws a Drawing into pixels. Render builds one SVG document, with the emojis put in by
 * Emojis::Find, lets librsvg draw it on a cairo surface finer than wanted, and Reduce averages
 * that down to the canvas. The emojis come from one JSON file that is read once and searched as
 * text; a body is parsed only when it is first asked for. On failure the result carries a problem,
 * and its pixels are not filled.
 */
#include "pack/Render.h"

#include <librsvg/rsvg.h>

#include <fstream>
#include <nlohmann/json.hpp>

namespace {
constexpr std::string_view BODY = "\"body\"";  // cannot stand inside a JSON text, where quotes are escaped
// Finer texels to a texel in each direction: 4 gives 16 for the mean.
constexpr int FINER = 4;
constexpr int MOST_TEXELS = 6 << 20;  // of one canvas while it is drawn

// Opened at its end, so that the position is the size. A file that cannot be opened gives an empty
// text.
std::string ReadAll(const std::filesystem::path& path) {
  std::ifstream in(path, std::ios::binary | std::ios::ate);
  std::string text(in ? static_cast<std::size_t>(in.tellg()) : 0, 0);
  in.seekg(0);
  in.read(text.data(), static_cast<std::streamsize>(text.size()));
  return text;
}

// Makes a C function the deleter of a unique_ptr, so that each early return frees what was made.
template <class T, void (*Free)(T*)>
struct Freed {
  void operator()(T* thing) const { Free(thing); }
};
using Surface = std::unique_ptr<cairo_surface_t, Freed<cairo_surface_t, cairo_surface_destroy>>;
using Context = std::unique_ptr<cairo_t, Freed<cairo_t, cairo_destroy>>;

// The mean of each square of finer texels. Cairo keeps ARGB in one number, the game wants the bytes R, G, B, A.
Pixels Reduce(const cairo_surface_t* surface, int width, int height, int finer) {
  auto* data = cairo_image_surface_get_data(const_cast<cairo_surface_t*>(surface));
  // In bytes, and possibly more than 4 * width, so rows are found by bytes and not by texels.
  int stride = cairo_image_surface_get_stride(const_cast<cairo_surface_t*>(surface));
  Pixels out(width, height);
  std::uint32_t area = static_cast<std::uint32_t>(finer * finer);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // Starting at half the area rounds to the nearest: 16 texels that add up to 24 give (8 + 24)
      // / 16 = 2. Cairo's colours are already multiplied by their alpha, so a plain mean is right
      // at soft edges too.
      std::uint32_t sum[4] = {area / 2, area / 2, area / 2, area / 2};
      for (int dy = 0; dy < finer; ++dy) {
        auto* from =
            reinterpret_cast<const std::uint32_t*>(data + static_cast<std::ptrdiff_t>(y * finer + dy) * stride) +
            x * finer;
        for (int dx = 0; dx < finer; ++dx)
          for (int c = 0; c < 4; ++c) sum[c] += from[dx] >> (8 * c) & 255;
      }
      // Red and blue change places here: red was in bits 16 to 23 and moves to the lowest byte.
      out.Row(y)[x] = sum[2] / area | sum[1] / area << 8 | sum[0] / area << 16 | sum[3] / area << 24;
    }
  return out;
}
}  // namespace

std::string Emojis::Version() const { return ReadAll(_folder / "package.json"); }

void Emojis::ReadIndex() {
  _json = ReadAll(_folder / "icons.json");
  std::string_view all = _json;
  for (std::size_t at = all.find(BODY); at != all.npos; at = all.find(BODY, at + 1)) {  // "rat": { "body": "<g ...
    // Goes backwards from "body" to the nearest brace and then to the quotes of the name before
    // it. The place kept is the opening quote of the body's text, as a position in _json.
    std::size_t end = all.rfind('"', all.rfind('{', at)), start = all.rfind('"', end - 1) + 1;
    _places.emplace(all.substr(start, end - start), all.find('"', at + BODY.size()));
  }
}

const std::string* Emojis::Find(const std::string& name) {
  // After this _places is only read, so the search needs no lock; _bodies still grows and does.
  std::call_once(_read, [this] { ReadIndex(); });
  auto place = _places.find(name);
  if (place == _places.end()) return nullptr;
  std::scoped_lock lock(_guard);
  std::string& body = _bodies[name];
  if (body.empty()) {
    // A backslash skips the character after it, so an escaped quote does not end the text. The
    // parser gets the text with both quotes and resolves the escapes.
    std::size_t end = place->second + 1;
    while (end < _json.size() && _json[end] != '"') end += _json[end] == '\\' ? 2 : 1;
    body =
        nlohmann::json::parse(_json.substr(place->second, end + 1 - place->second), nullptr, false).get<std::string>();
  }
  return &body;
}

Rendered Render(const Drawing& d, Emojis& emojis) {
  Rendered out;
  glm::dvec2 size = d.max - d.min;
  out.canvasWidth = std::max(1, static_cast<int>(std::lround(size.x * d.scale * d.density)));
  out.canvasHeight = std::max(1, static_cast<int>(std::lround(size.y * d.scale * d.density)));
  // Large canvases are drawn less fine: 1000 x 1000 is above the limit of 393216 for 4 but below
  // 1572864 for 2. At 1 the size is no longer limited.
  int finer = FINER;
  while (finer > 1 && out.canvasWidth * out.canvasHeight > MOST_TEXELS / finer / finer) finer /= 2;
  int width = out.canvasWidth * finer, height = out.canvasHeight * finer;

  // The viewBox is in units of the drawing and the size in finer texels, so librsvg does the
  // scaling. Both sides are rounded on their own; without "none" the slightly different ratio
  // would leave a margin.
  std::string svg = fmt::format(
      R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{}" height="{}" viewBox="{} {} {} {}" preserveAspectRatio="none">)",
      width, height, d.min.x, d.min.y, size.x, size.y);
  constexpr std::string_view OPEN = "<emoji>", CLOSE = "</emoji>";
  for (std::size_t at = 0; at < d.svg.size();) {
    std::size_t next = std::min(d.svg.find(OPEN, at), d.svg.size());
    svg.append(d.svg, at, next - at);
    if (next == d.svg.size()) break;
    next += OPEN.size();
    std::size_t end = d.svg.find(CLOSE, next);
    std::string name = d.svg.substr(next, end - next);
    const std::string* body = emojis.Find(name);
    if (!body) {
      out.problem = fmt::format("there is no emoji \"{}\"", name);
      return out;
    }
    // The emoji is centred on the origin of its surroundings, so a transform around it says where
    // it goes.
    svg += R"(<svg x="-16" y="-16" width="32" height="32" viewBox="0 0 32 32" overflow="visible">)" + *body + "</svg>";
    at = end + CLOSE.size();
  }
  svg += "</svg>";

  GError* error = nullptr;
  std::unique_ptr<RsvgHandle, Freed<void, g_object_unref>> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
  Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
  Context context(cairo_create(surface.get()));
  RsvgRectangle all{0, 0, static_cast<double>(width), static_cast<double>(height)};
  if (!handle || !rsvg_handle_render_document(handle.get(), context.get(), &all, &error)) {
    // The message is copied before the error that owns it is freed.
    out.problem = error ? error->message : "cannot be drawn";
    g_clear_error(&error);
    return out;
  }
  // Cairo may hold back drawing; it must be finished before the texels are read directly.
  cairo_surface_flush(surface.get());
  out.pixels = Reduce(surface.get(), out.canvasWidth, out.canvasHeight, finer);
  return out;
}
