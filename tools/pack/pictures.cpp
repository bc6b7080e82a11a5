// content/colours.txt -> colours; content/pictures/*.xml -> picture/index, picture/places and page/N: every picture
// drawn, cut to what is seen of it, and placed on pages of texels.
#include <cstring>
#include <optional>

#include "engine/Colour.h"
#include "engine/PictureMemory.h"
#include "pack/Atlas.h"

namespace {
constexpr std::string_view FIRST = "first";  // of the pages for everywhere those that are wanted early:
constexpr std::size_t FIRST_PAGES = 2;

void PackColours(Packer& packer) {
  std::string list = packer.Read("colours.txt");
  if (int line = NameColours(list))
    packer.Report({"colours.txt", line, 1}, "a name and its values are expected: ink #2B2140");
  packer.Add({"colours", BytesOf(list)});
}

// All that the look of a drawing depends on.
std::string Key(const Drawing& d, const std::string& emojis) {
  return fmt::format("picture {} {} {} {} {} {} {} {} {} {}", MADE_BY, emojis, d.min.x, d.min.y, d.max.x, d.max.y,
                     d.scale, d.density, d.slice != Insets{}, d.svg);
}

Packer::Bytes ToBytes(const Rendered& r) {
  int head[] = {r.canvasWidth, r.canvasHeight, r.left, r.top, r.pixels.width, r.pixels.height};
  Packer::Bytes bytes(sizeof head + r.pixels.texels.size() * 4);
  std::memcpy(bytes.data(), head, sizeof head);
  if (!r.pixels.texels.empty())
    std::memcpy(bytes.data() + sizeof head, r.pixels.texels.data(), r.pixels.texels.size() * 4);
  return bytes;
}

Rendered FromBytes(const Packer::Bytes& bytes) {
  int head[6];
  if (bytes.size() < sizeof head) return {};
  std::memcpy(head, bytes.data(), sizeof head);
  Rendered r{.canvasWidth = head[0],
             .canvasHeight = head[1],
             .left = head[2],
             .top = head[3],
             .pixels = Pixels(head[4], head[5])};
  if (bytes.size() == sizeof head + r.pixels.texels.size() * 4)
    std::memcpy(r.pixels.texels.data(), bytes.data() + sizeof head, r.pixels.texels.size() * 4);
  return r;
}

std::optional<Packer::Bytes> Draw(Packer& packer, const Drawing& d, Emojis& emojis) {
  if (!d.sound) return {};
  Rendered r = Render(d, emojis);
  if (d.slice == Insets{}) Trim(r);
  const Pixels& seen = r.pixels;
  if (r.problem.empty() && seen.texels.empty()) r.problem = "there is nothing to see";
  bool touches =
      r.left == 0 || r.top == 0 || r.left + seen.width == r.canvasWidth || r.top + seen.height == r.canvasHeight;
  if (r.problem.empty() && !d.framed && touches) r.problem = "it is cut off: raise its reach";
  if (seen.width > PICTURE_PAGE.x - 2 * ATLAS_BORDER || seen.height > PICTURE_PAGE.y - 2 * ATLAS_BORDER)
    r.problem = "it is larger than a page: lower its density";
  if (r.problem.empty()) return ToBytes(r);
  packer.Report(d.place, fmt::format("{}: {}", d.name, r.problem));
  return {};
}

PictureInfo Describe(const Drawing& d, const Rendered& r, const Atlas::Spot& spot) {
  glm::dvec2 unit = (d.max - d.min) * d.scale / glm::dvec2(r.canvasWidth, r.canvasHeight);  // canvas units to a texel
  glm::dvec2 min{r.left, r.canvasHeight - r.top - r.pixels.height};  // from the lower left corner
  glm::dvec2 max = min + glm::dvec2(r.pixels.width, r.pixels.height);
  glm::dvec2 origin = d.framed ? glm::dvec2(0, 0) : min;
  glm::dvec2 size = d.framed ? glm::dvec2(r.canvasWidth, r.canvasHeight) : max - min;
  glm::dvec2 pivot = glm::dvec2(d.pivot.x - d.min.x, d.max.y - d.pivot.y) * d.scale / unit;
  if (d.standing) pivot.y = min.y;
  auto scaled = [&](float inset) { return inset * static_cast<float>(d.scale); };
  return {.page = spot.page,
          .left = static_cast<float>(spot.left),
          .top = static_cast<float>(spot.top),
          .right = static_cast<float>(spot.left + r.pixels.width),
          .bottom = static_cast<float>(spot.top + r.pixels.height),
          .drawnMin = (min - origin) * unit,
          .drawnMax = (max - origin) * unit,
          .size = size * unit,
          .pivot = (pivot - origin) / size,
          .insets = {scaled(d.slice.left), scaled(d.slice.top), scaled(d.slice.right), scaled(d.slice.bottom)},
          .isSolid = std::ranges::all_of(r.pixels.texels, [](std::uint32_t texel) { return texel >> 24 == 255; })};
}

// What is seen at one place lies on pages of its own, so that no others have to be in memory there. On the screen is
// what is seen everywhere and, as when two windows lie over an island, at most three such places.
std::optional<Atlas> PlaceByWhereSeen(Packer& packer, const std::vector<Drawing>& drawings,
                                      const std::vector<std::optional<Rendered>>& rendered, std::string& placeNames) {
  std::map<std::string, std::vector<std::size_t>> places;
  for (std::size_t i = 0; i < drawings.size(); ++i) places[drawings[i].seen].push_back(i);
  Atlas all;
  all.spots.resize(drawings.size());
  std::vector<std::size_t> sizes(3);  // in pages, without what is seen everywhere
  std::size_t everywhere = 0;
  std::string list;
  for (auto& [place, members] : places) {
    std::vector<ToPlace> pictures;
    for (std::size_t i : members) pictures.push_back({&rendered[i]->pixels, drawings[i].turn});
    Atlas own = PlaceOnPages(pictures, PICTURE_PAGE);
    for (std::size_t i = 0; i < members.size(); ++i) {
      all.spots[members[i]] = own.spots[i];
      all.spots[members[i]].page += static_cast<int>(all.pages.size());
    }
    if (place == EVERYWHERE)
      everywhere = own.pages.size();
    else
      sizes.push_back(own.pages.size());
    list += fmt::format(" {} {}", place, own.pages.size());
    for (std::size_t i = 0; i < own.pages.size(); ++i)
      placeNames += fmt::format("{}\n", place == EVERYWHERE && i < FIRST_PAGES ? FIRST : place);
    std::ranges::move(own.pages, std::back_inserter(all.pages));
  }
  std::ranges::sort(sizes, std::greater());
  const std::size_t most = everywhere + sizes[0] + sizes[1] + sizes[2];
  if (most <= PictureMemory::LAYERS && all.pages.size() <= MOST_PICTURE_PAGES) return all;
  packer.Report({"pictures"},
                fmt::format("{} pages may be seen at once, phones have room for {}. Lower some densities, "
                            "or say where more pictures are seen:{}",
                            most, PictureMemory::LAYERS, list));
  return {};
}

// The index, the places where each page is seen, and the pages, ready for the pack. Nothing if a picture cannot be
// drawn.
std::vector<Packer::Bytes> MakePages(Packer& packer, const std::vector<Drawing>& drawings,
                                     const std::vector<std::string>& keys, Emojis& emojis) {
  std::vector<std::optional<Rendered>> rendered(drawings.size());
  packer.Each(drawings.size(), [&](std::size_t i) {
    if (auto bytes = packer.Remember(keys[i], [&] { return Draw(packer, drawings[i], emojis); }))
      rendered[i] = FromBytes(*bytes);
  });
  if (!std::ranges::all_of(rendered, [](const auto& r) { return r.has_value(); })) return {};
  std::string places;
  const std::optional<Atlas> atlas = PlaceByWhereSeen(packer, drawings, rendered, places);
  if (!atlas) return {};

  std::vector<PictureInfo> infos;
  for (std::size_t i = 0; i < drawings.size(); ++i) {
    PictureInfo info = Describe(drawings[i], *rendered[i], atlas->spots[i]);
    info.name = drawings[i].name;
    infos.push_back(info);
    for (const std::string& also : drawings[i].also) {
      info.name = also;
      infos.push_back(info);
    }
  }
  std::vector<Packer::Bytes> made(2 + atlas->pages.size());
  made[0] = WritePictures(std::move(infos), static_cast<int>(atlas->pages.size()));
  made[1] = BytesOf(places);
  packer.Each(atlas->pages.size(),
              [&](std::size_t i) { made[2 + i] = Compress(std::as_bytes(std::span(atlas->pages[i].texels))); });
  return made;
}
}  // namespace

void PackPictures(Packer& packer) {
  PackColours(packer);
  std::vector<Drawing> drawings = ReadDrawings(packer);
  packer.Define("Place", FIRST);
  Emojis emojis(packer.packages);
  std::string version = emojis.Version(), all = fmt::format("pictures {}", MADE_BY);
  std::vector<std::string> keys;
  std::map<std::string, Place> names;
  for (const Drawing& d : drawings) {
    std::vector<std::string> own = d.also;
    own.push_back(d.name);
    for (const std::string& name : own) {
      if (!names.emplace(name, d.place).second)
        packer.Report(d.place, fmt::format("there are two pictures \"{}\"", name));
      packer.Define("Picture", name);
      all += " " + name;
    }
    keys.push_back(Key(d, version));
    all += fmt::format(" {} {} {} {} {} {} {} {} {} {}", d.seen, static_cast<int>(d.turn), d.framed, d.standing,
                       d.pivot.x, d.pivot.y, d.slice.left, d.slice.top, d.slice.right, d.slice.bottom) +
           keys.back();
  }

  // Nothing is drawn or placed if all pictures are as they were. What follows the last page is empty.
  std::optional<std::vector<Packer::Bytes>> made;
  for (std::size_t i = 0;; ++i) {
    auto bytes = packer.Remember(fmt::format("{} {}", i, all), [&]() -> std::optional<Packer::Bytes> {
      if (!made) made = MakePages(packer, drawings, keys, emojis);
      if (made->empty()) return {};
      return i < made->size() ? (*made)[i] : Packer::Bytes();
    });
    if (!bytes || bytes->empty()) break;
    const std::string name = i == 0 ? "picture/index" : i == 1 ? "picture/places" : fmt::format("page/{}", i - 2);
    packer.Add({name, std::move(*bytes), i > 1});
  }
}
