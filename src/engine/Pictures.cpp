#include "engine/Pictures.h"

#include <cstring>
#include <iterator>
#include <sstream>

#include "engine/Pack.h"

// The index: Header, one Record for each picture sorted by name, then all names.
namespace {
constexpr std::uint32_t VERSION = 2;

struct Header {
  std::uint32_t version = VERSION, pages = 0, count = 0;
};
struct Record {
  std::uint32_t nameOffset = 0, nameSize = 0, page = 0;
  // As in PictureInfo.
  float left, top, right, bottom;
  float drawn[4], size[2], pivot[2], insets[4];
  std::uint32_t isSolid;
};

std::vector<PictureInfo> pictures;
std::vector<std::byte> stored;  // holds their names
int pages = 0;
std::vector<std::string> places;  // where each page is seen
PageSet expected = 0, coming = 0;

bool IsSound(const PictureInfo& p) {
  for (float value :
       {p.left, p.top, p.right, p.bottom, p.drawnMin.x, p.drawnMin.y, p.drawnMax.x, p.drawnMax.y, p.size.x, p.size.y,
        p.pivot.x, p.pivot.y, p.insets.left, p.insets.top, p.insets.right, p.insets.bottom})
    if (!(std::abs(value) <= 100'000)) return false;
  return p.left >= 0 && p.top >= 0 && p.left <= p.right && p.top <= p.bottom && p.right <= PICTURE_PAGE.x &&
         p.bottom <= PICTURE_PAGE.y;
}

bool Read(std::span<const std::byte> bytes, std::vector<PictureInfo>& found, int& foundPages) {
  Header header;
  if (bytes.size() < sizeof header) return false;
  std::memcpy(&header, bytes.data(), sizeof header);
  if (header.version != VERSION || header.pages > MOST_PICTURE_PAGES ||
      header.count > (bytes.size() - sizeof header) / sizeof(Record))
    return false;
  std::span<const std::byte> names = bytes.subspan(sizeof header + header.count * sizeof(Record));
  for (std::size_t i = 0; i < header.count; ++i) {
    Record r;
    std::memcpy(&r, bytes.data() + sizeof header + i * sizeof r, sizeof r);
    if (r.nameOffset > names.size() || r.nameSize > names.size() - r.nameOffset || r.page >= header.pages) return false;
    found.push_back({.name = {reinterpret_cast<const char*>(names.data()) + r.nameOffset, r.nameSize},
                     .page = static_cast<int>(r.page),
                     .left = r.left,
                     .top = r.top,
                     .right = r.right,
                     .bottom = r.bottom,
                     .drawnMin = {r.drawn[0], r.drawn[1]},
                     .drawnMax = {r.drawn[2], r.drawn[3]},
                     .size = {r.size[0], r.size[1]},
                     .pivot = {r.pivot[0], r.pivot[1]},
                     .insets = {r.insets[0], r.insets[1], r.insets[2], r.insets[3]},
                     .isSolid = r.isSolid != 0});
    PictureInfo& p = found.back();
    p.hasCorners = p.insets != Insets{};
    p.onBoard = {(p.drawnMin - p.pivot * p.size) * BOARD_UNIT, (p.drawnMax - p.pivot * p.size) * BOARD_UNIT};
    if (!IsSound(p) || (i > 0 && found[i].name <= found[i - 1].name)) return false;
  }
  foundPages = static_cast<int>(header.pages);
  return true;
}
}  // namespace

bool LoadPictures(const Pack& pack) {
  pictures.clear();
  pages = 0;
  std::istringstream names{std::string(pack.FindText("picture/places"))};
  places.assign(std::istream_iterator<std::string>(names), {});
  places.resize(std::min<std::size_t>(places.size(), MOST_PICTURE_PAGES));
  ExpectPictures({});
  std::span<const std::byte> bytes = pack.Find("picture/index");
  stored.assign(bytes.begin(), bytes.end());
  const bool isSound = Read(stored, pictures, pages);
  LookForPages(pack);
  if (isSound) return true;
  pictures.clear();
  Log::Error("the pack has no sound list of pictures");
  return false;
}

const PictureInfo* FindPicture(std::string_view name) {
  auto found = std::lower_bound(pictures.begin(), pictures.end(), name,
                                [](const PictureInfo& p, std::string_view n) { return p.name < n; });
  return found != pictures.end() && found->name == name ? &*found : nullptr;
}

std::span<const PictureInfo> AllPictures() { return pictures; }
int PicturePages() { return pages; }

void ExpectPictures(std::initializer_list<std::string_view> at) {
  expected = 0;
  for (std::size_t i = 0; i < places.size(); ++i)
    if (places[i] == "first" || places[i] == "everywhere" || std::ranges::find(at, places[i]) != at.end())
      expected |= PageSet{1} << i;
}
PageSet ExpectedPages() { return expected; }

void LookForPages(const Pack& pack) {
  coming = 0;
  for (int i = 0; i < pages; ++i)
    if (pack.IsComing(fmt::format("page/{}", i))) coming |= PageSet{1} << i;
}
PageSet ComingPages() { return coming; }

std::vector<std::byte> WritePictures(std::vector<PictureInfo> all, int pageCount) {
  std::sort(all.begin(), all.end(), [](const PictureInfo& a, const PictureInfo& b) { return a.name < b.name; });
  Header header{.pages = static_cast<std::uint32_t>(pageCount), .count = static_cast<std::uint32_t>(all.size())};
  std::vector<std::byte> bytes(sizeof header + all.size() * sizeof(Record));
  std::memcpy(bytes.data(), &header, sizeof header);
  std::string names;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const PictureInfo& p = all[i];
    Record r{static_cast<std::uint32_t>(names.size()),
             static_cast<std::uint32_t>(p.name.size()),
             static_cast<std::uint32_t>(p.page),
             p.left,
             p.top,
             p.right,
             p.bottom,
             {p.drawnMin.x, p.drawnMin.y, p.drawnMax.x, p.drawnMax.y},
             {p.size.x, p.size.y},
             {p.pivot.x, p.pivot.y},
             {p.insets.left, p.insets.top, p.insets.right, p.insets.bottom},
             p.isSolid};
    std::memcpy(bytes.data() + sizeof header + i * sizeof r, &r, sizeof r);
    names += p.name;
  }
  auto* start = reinterpret_cast<const std::byte*>(names.data());
  bytes.insert(bytes.end(), start, start + names.size());
  return bytes;
}
