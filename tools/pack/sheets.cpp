// pack --sheets PACK DIR: every picture as the game finds it, for people to look at. One PNG a folder of names; beside
// each picture stands the same at 48 pixels, where its shape must still be clear.
#include <cairo.h>

#include <set>

#include "engine/Colour.h"
#include "pack/Render.h"

namespace {
constexpr std::string_view FIRST[] = {"icon", "common", "quality", "menu"};  // their pictures have names elsewhere, too
constexpr double WIDTH = 1400, GAP = 12, SMALL = 48, LINE = 13;

cairo_surface_t* ReadPage(const Pack& pack, int number) {
  cairo_surface_t* page = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, PICTURE_PAGE.x, PICTURE_PAGE.y);
  auto* texels = reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(page));
  std::span all(texels, std::size_t{PICTURE_PAGE.x} * PICTURE_PAGE.y);
  if (!pack.ReadInto(fmt::format("page/{}", number), std::as_writable_bytes(all)))
    Log::Error("page {} is missing", number);
  for (std::uint32_t& t : all) t = (t & 0xff00ff00) | (t & 255) << 16 | (t >> 16 & 255);  // the game's order to cairo's
  cairo_surface_mark_dirty(page);
  return page;
}

void DrawPicture(cairo_t* to, cairo_surface_t* page, const PictureInfo& p, double x, double y, double scale) {
  double width = p.drawnMax.x - p.drawnMin.x, height = p.drawnMax.y - p.drawnMin.y;
  cairo_save(to);
  cairo_translate(to, x + p.drawnMin.x * scale, y + (p.size.y - p.drawnMax.y) * scale);
  cairo_rectangle(to, 0, 0, width * scale, height * scale);
  cairo_clip(to);
  cairo_scale(to, width * scale / (p.right - p.left), height * scale / (p.bottom - p.top));
  cairo_set_source_surface(to, page, -p.left, -p.top);
  cairo_pattern_set_filter(cairo_get_source(to), CAIRO_FILTER_GOOD);
  cairo_paint(to);
  cairo_restore(to);
}
}  // namespace

int DrawSheets(const std::string& packPath, const std::filesystem::path& folder) {
  Pack pack;
  if (std::string problem = pack.Open(packPath); !problem.empty()) {
    fmt::print(stderr, "{}\n", problem);
    return 1;
  }
  NameColours(pack.FindText("colours"));
  if (!LoadPictures(pack)) return 1;
  std::vector<cairo_surface_t*> pages;
  for (int i = 0; i < PicturePages(); ++i) pages.push_back(ReadPage(pack, i));
  std::filesystem::create_directories(folder);

  std::map<std::string_view, std::vector<const PictureInfo*>> folders;
  std::set<std::tuple<int, float, float>> seen;
  for (bool first : {true, false})
    for (const PictureInfo& p : AllPictures()) {
      std::string_view name = p.name.substr(0, p.name.find('/'));
      if ((std::find(std::begin(FIRST), std::end(FIRST), name) != std::end(FIRST)) != first) continue;
      if (seen.emplace(p.page, p.left, p.top).second) folders[name].push_back(&p);
    }
  for (const auto& [name, pictures] : folders) {
    // Once to measure, once to draw.
    cairo_surface_t* sheet = nullptr;
    cairo_t* to = nullptr;
    for (bool drawing : {false, true}) {
      double x = GAP, y = GAP, row = 0;
      for (const PictureInfo* p : pictures) {
        double small = std::min(1., SMALL / std::max(p->size.x, p->size.y));
        double width = std::max<double>(p->size.x + GAP + p->size.x * small, 110), height = p->size.y + LINE;
        if (x + width > WIDTH && x > GAP) {
          x = GAP;
          y += row + GAP;
          row = 0;
        }
        if (drawing) {
          DrawPicture(to, pages[static_cast<std::size_t>(p->page)], *p, x, y, 1);
          if (small < 1) DrawPicture(to, pages[static_cast<std::size_t>(p->page)], *p, x + p->size.x + GAP, y, small);
          cairo_move_to(to, x, y + height - 3);
          cairo_show_text(to, std::string(p->name.substr(name.size() + 1)).c_str());
        }
        x += width + GAP;
        row = std::max(row, height);
      }
      if (drawing) break;
      sheet = cairo_image_surface_create(CAIRO_FORMAT_RGB24, static_cast<int>(WIDTH), static_cast<int>(y + row + GAP));
      to = cairo_create(sheet);
      Colour ground, ink;
      ParseColour("grass.1", ground);
      ParseColour("ink", ink);
      cairo_set_source_rgb(to, ground.r / 255., ground.g / 255., ground.b / 255.);
      cairo_paint(to);
      cairo_set_source_rgb(to, ink.r / 255., ink.g / 255., ink.b / 255.);
      cairo_set_font_size(to, 11);
    }
    cairo_surface_write_to_png(sheet, (folder / fmt::format("{}.png", name)).c_str());
    cairo_destroy(to);
    cairo_surface_destroy(sheet);
  }
  for (cairo_surface_t* page : pages) cairo_surface_destroy(page);
  return 0;
}
