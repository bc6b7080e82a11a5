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

using Pictures = std::vector<const PictureInfo*>;

// By the folder of their names, each picture once.
std::map<std::string_view, Pictures> Folders() {
  std::map<std::string_view, Pictures> folders;
  std::set<std::tuple<int, float, float>> seen;
  for (bool first : {true, false})
    for (const PictureInfo& p : AllPictures()) {
      std::string_view name = p.name.substr(0, p.name.find('/'));
      if ((std::find(std::begin(FIRST), std::end(FIRST), name) != std::end(FIRST)) != first) continue;
      if (seen.emplace(p.page, p.left, p.top).second) folders[name].push_back(&p);
    }
  return folders;
}

// Calls draw(picture, x, y, scale of the small one) for each, line by line. Answers how much room they take.
template <class F>
double Arrange(const Pictures& pictures, F draw) {
  double x = GAP, y = GAP, row = 0;
  for (const PictureInfo* p : pictures) {
    double small = std::min(1., SMALL / std::max(p->size.x, p->size.y));
    double width = std::max<double>(p->size.x + GAP + p->size.x * small, 110);
    if (x + width > WIDTH && x > GAP) {
      x = GAP;
      y += row + GAP;
      row = 0;
    }
    draw(*p, x, y, small);
    x += width + GAP;
    row = std::max<double>(row, p->size.y + LINE);
  }
  return y + row + GAP;
}

void SetColour(cairo_t* to, std::string_view name) {
  Colour colour;
  ParseColour(name, colour);
  cairo_set_source_rgb(to, colour.r / 255., colour.g / 255., colour.b / 255.);
}

void DrawSheet(const Pictures& pictures, const std::vector<cairo_surface_t*>& pages, const std::string& path) {
  const double height = Arrange(pictures, [](const PictureInfo&, double, double, double) {});
  cairo_surface_t* sheet =
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, static_cast<int>(WIDTH), static_cast<int>(height));
  cairo_t* to = cairo_create(sheet);
  SetColour(to, "grass.1");
  cairo_paint(to);
  SetColour(to, "ink");
  cairo_set_font_size(to, 11);
  Arrange(pictures, [&](const PictureInfo& p, double x, double y, double small) {
    cairo_surface_t* page = pages[static_cast<std::size_t>(p.page)];
    DrawPicture(to, page, p, x, y, 1);
    if (small < 1) DrawPicture(to, page, p, x + p.size.x + GAP, y, small);
    cairo_move_to(to, x, y + p.size.y + LINE - 3);
    cairo_show_text(to, std::string(p.name.substr(p.name.find('/') + 1)).c_str());
  });
  cairo_surface_write_to_png(sheet, path.c_str());
  cairo_destroy(to);
  cairo_surface_destroy(sheet);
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

  for (const auto& [name, pictures] : Folders())
    DrawSheet(pictures, pages, (folder / fmt::format("{}.png", name)).string());
  for (cairo_surface_t* page : pages) cairo_surface_destroy(page);
  return 0;
}
