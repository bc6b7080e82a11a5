#include "pack/Atlas.h"

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

void Trim(Rendered& r) {
  const Pixels& all = r.pixels;
  int left = all.width, top = all.height, right = 0, bottom = 0;
  for (int y = 0; y < all.height; ++y)
    for (int x = 0; x < all.width; ++x)
      if (all.Row(y)[x]) {
        left = std::min(left, x);
        right = std::max(right, x + 1);
        top = std::min(top, y);
        bottom = std::max(bottom, y + 1);
      }
  if (right == 0) {
    r.pixels = {};
    return;
  }
  left = std::max(left - 1, 0);
  top = std::max(top - 1, 0);
  right = std::min(right + 1, all.width);
  bottom = std::min(bottom + 1, all.height);
  Pixels cut(right - left, bottom - top);
  for (int y = 0; y < cut.height; ++y) std::copy_n(all.Row(top + y) + left, cut.width, cut.Row(y));
  r.left += left;
  r.top += top;
  r.pixels = std::move(cut);
}

Atlas PlaceOnPages(const std::vector<ToPlace>& pictures, glm::ivec2 pageSize) {
  // In steps of the border's width, so that pages halved once or twice keep the pictures apart.
  auto steps = [](int length) { return (length + 3 * ATLAS_BORDER - 1) / ATLAS_BORDER; };
  std::vector<stbrp_rect> open;
  for (const auto& [pixels, turn] : pictures)
    open.push_back({.id = static_cast<int>(open.size()), .w = steps(pixels->width), .h = steps(pixels->height)});
  const auto pictureOf = [&](const stbrp_rect& r) { return pictures[static_cast<std::size_t>(r.id)]; };

  Atlas atlas;
  atlas.spots.resize(pictures.size());
  std::vector<stbrp_node> nodes(static_cast<std::size_t>(pageSize.x / ATLAS_BORDER));
  while (!open.empty()) {
    stbrp_context context;
    stbrp_init_target(&context, pageSize.x / ATLAS_BORDER, pageSize.y / ATLAS_BORDER, nodes.data(),
                      static_cast<int>(nodes.size()));
    for (const ETurn turn : {ETurn::First, ETurn::Next, ETurn::Board, ETurn::Any}) {
      if (turn == ETurn::Board && atlas.pages.empty()) continue;
      const auto others = std::stable_partition(open.begin(), open.end(),
                                                [&](const stbrp_rect& r) { return pictureOf(r).turn == turn; });
      stbrp_pack_rects(&context, open.data(), static_cast<int>(others - open.begin()));
    }
    auto rest = std::stable_partition(open.begin(), open.end(), [](const stbrp_rect& r) { return r.was_packed; });
    assert(rest != open.begin() && "a picture larger than a page");
    int page = static_cast<int>(atlas.pages.size());
    Pixels& to = atlas.pages.emplace_back(pageSize.x, pageSize.y);
    for (auto r = open.begin(); r != rest; ++r) {
      const Pixels& from = *pictureOf(*r).pixels;
      int left = (r->x + 1) * ATLAS_BORDER, top = (r->y + 1) * ATLAS_BORDER;
      atlas.spots[static_cast<std::size_t>(r->id)] = {page, left, top};
      for (int y = -ATLAS_BORDER; y < from.height + ATLAS_BORDER; ++y)
        for (int x = -ATLAS_BORDER; x < from.width + ATLAS_BORDER; ++x)
          to.Row(top + y)[left + x] = from.Row(std::clamp(y, 0, from.height - 1))[std::clamp(x, 0, from.width - 1)];
    }
    open.erase(open.begin(), rest);
  }
  return atlas;
}
