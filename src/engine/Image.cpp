#include "engine/Image.h"

#include <glm/common.hpp>
#include <set>

#include "engine/Pictures.h"

namespace {
constexpr float BOARD_UNIT = .01f;
constexpr float MOST_TILES = 4000;

Rect Drawn(const PictureInfo& info) { return {info.drawnMin, info.drawnMax}; }

// From a place in the picture to its page.
glm::vec2 Texel(const PictureInfo& info, glm::vec2 place) {
  glm::vec2 part = (place - info.drawnMin) / (info.drawnMax - info.drawnMin);
  return {info.left + part.x * (info.right - info.left), info.bottom + part.y * (info.top - info.bottom)};
}

PageArea Area(const PictureInfo& info, const Rect& part) {
  glm::vec2 from = Texel(info, part.min), to = Texel(info, part.max);
  return {static_cast<std::uint8_t>(info.page), from.x, to.y, to.x, from.y};
}
}  // namespace

void PictureRenderer::SetSprite(std::string_view name) {
  if (_info && _info->name == name) return;
  sprite = std::string(name);
  _info = name.empty() ? nullptr : FindPicture(name);
  static std::set<std::string, std::less<>> missed;
  if (!_info && !name.empty() && PicturePages() > 0 && missed.emplace(name).second)
    Log::Warn("there is no picture \"{0}\"", name);
}

void PictureRenderer::OnCreated() { SetSprite(std::string(sprite)); }

void PictureRenderer::DrawOver(DrawContext& context, const Rect& rect, float unit) {
  if (!_info || fill <= 0) return;
  if (fill < 1 && (fillBy == EFill::Clockwise || fillBy == EFill::Counterclockwise)) return DrawRound(context, rect);
  if (tiled) return DrawTiled(context, rect, unit);

  const Insets& insets = _info->insets;
  bool isSliced = insets != Insets{};
  Rect part = rect;
  if (fill < 1) {
    glm::vec2 size = rect.Size() * fill;
    if (isSliced)  // a bar gets shorter, but never shorter than its round ends
      size = glm::max(size,
                      glm::min(rect.Size(), glm::vec2(insets.left + insets.right, insets.top + insets.bottom) * unit));
    if (fillBy == EFill::Right) part.max.x = rect.min.x + size.x;
    if (fillBy == EFill::Left) part.min.x = rect.max.x - size.x;
    if (fillBy == EFill::Up) part.max.y = rect.min.y + size.y;
    if (fillBy == EFill::Down) part.min.y = rect.max.y - size.y;
  }
  if (isSliced)
    DrawSliced(context, part, unit);
  else
    DrawPart(context, rect, part);
}

void PictureRenderer::DrawPart(DrawContext& context, const Rect& rect, const Rect& part) {
  if (!_info) return;
  glm::vec2 scale = _info->size / rect.Size();
  Rect seen{glm::max((part.min - rect.min) * scale, _info->drawnMin),
            glm::min((part.max - rect.min) * scale, _info->drawnMax)};
  if (!(seen.min.x < seen.max.x && seen.min.y < seen.max.y)) return;
  context.Box(rect.min + seen.min / scale, rect.min + seen.max / scale, Area(*_info, seen),
              {colour, 0, flash, additive});
}

void PictureRenderer::DrawSliced(DrawContext& context, Rect rect, float unit) {
  const Insets& insets = _info->insets;
  glm::vec2 size = _info->size, room = rect.Size() / unit;
  float fit = std::min({1.f, room.x / (insets.left + insets.right), room.y / (insets.top + insets.bottom)}) * unit;
  const glm::vec2 from[] = {{0, 0}, {insets.left, insets.bottom}, size - glm::vec2(insets.right, insets.top), size};
  const glm::vec2 to[] = {rect.min, rect.min + from[1] * fit, rect.max - (size - from[2]) * fit, rect.max};
  for (int y = 0; y < 3; ++y)
    for (int x = 0; x < 3; ++x) {
      Rect part{{from[x].x, from[y].y}, {from[x + 1].x, from[y + 1].y}};
      Rect place{{to[x].x, to[y].y}, {to[x + 1].x, to[y + 1].y}};
      if (place.min.x < place.max.x && place.min.y < place.max.y)
        context.Box(place.min, place.max, Area(*_info, part), {colour, 0, flash, additive});
    }
}

void PictureRenderer::DrawTiled(DrawContext& context, const Rect& rect, float unit) {
  glm::vec2 tile = _info->size * unit, count = rect.Size() / tile;
  if (!(count.x * count.y <= MOST_TILES)) return DrawPart(context, rect, rect);
  // Half a texel stays out, or the neighbours in the page would shine through the joints.
  PageArea area = Area(*_info, Drawn(*_info));
  area.left += .5f, area.top += .5f, area.right -= .5f, area.bottom -= .5f;
  for (float y = 0; y < count.y; ++y)
    for (float x = 0; x < count.x; ++x) {
      glm::vec2 part = glm::min(count - glm::vec2(x, y), {1, 1}), corner = rect.min + glm::vec2(x, y) * tile;
      context.Box(corner, corner + part * tile,
                  {area.page, area.left, area.bottom + part.y * (area.top - area.bottom),
                   area.left + part.x * (area.right - area.left), area.bottom},
                  {colour, 0, flash, additive});
    }
}

// A fan of triangles around the middle, from the top to where the filling ends.
void PictureRenderer::DrawRound(DrawContext& context, const Rect& rect) {
  glm::vec2 scale = rect.Size() / _info->size, middle = rect.Centre();
  Rect seen{rect.min + _info->drawnMin * scale, rect.min + _info->drawnMax * scale};
  float side = fillBy == EFill::Clockwise ? 1.f : -1.f;
  constexpr float TURN = 6.2831853f;

  std::array<float, 6> turns{0, fill * TURN};
  std::size_t count = 2;
  for (glm::vec2 corner : {seen.min, seen.max, glm::vec2(seen.min.x, seen.max.y), glm::vec2(seen.max.x, seen.min.y)}) {
    glm::vec2 away = corner - middle;
    float turn = std::atan2(side * away.x, away.y);
    if (turn < 0) turn += TURN;
    if (turn > 0 && turn < fill * TURN) turns[count++] = turn;
  }
  std::sort(turns.begin(), turns.begin() + static_cast<std::ptrdiff_t>(count));

  auto corner = [&](glm::vec2 at) { return DrawContext::Corner{at, Texel(*_info, (at - rect.min) / scale)}; };
  auto rim = [&](float turn) {
    glm::vec2 way{side * std::sin(turn), std::cos(turn)};
    glm::vec2 room{way.x > 0 ? seen.max.x - middle.x : middle.x - seen.min.x,
                   way.y > 0 ? seen.max.y - middle.y : middle.y - seen.min.y};
    glm::vec2 reach = room / glm::max(glm::abs(way), glm::vec2(1e-6f));
    return corner(middle + way * std::min(reach.x, reach.y));
  };
  for (std::size_t i = 0; i + 1 < count; ++i) {
    DrawContext::Corner end = rim(turns[i + 1]);
    context.Quad({corner(middle), rim(turns[i]), end, end}, static_cast<std::uint8_t>(_info->page),
                 {colour, 0, flash, additive});
  }
}

void Image::OnCreated() {
  PictureRenderer::OnCreated();
  if (object->size == glm::vec2{0, 0} && object->anchorMin == object->anchorMax) SetNativeSize();
}

void Image::SetSprite(std::string_view name, bool nativeSize) {
  PictureRenderer::SetSprite(name);
  if (nativeSize) SetNativeSize();
}

void Image::SetNativeSize() {
  if (Info()) object->size = Info()->size;
}

void Image::Draw(DrawContext& context) { DrawOver(context, context.rect, 1); }
bool Image::Catches(glm::vec2 point) const {
  glm::vec2 size = object->Size(), corner = -object->pivot * size;
  return touch && Rect{corner, corner + size}.Contains(point);
}
float Image::ContentSize(int axis) const { return Info() ? Info()->size[axis] : -1; }

Rect Sprite::Bounds() const {
  glm::vec2 own = size != glm::vec2{0, 0} || !Info() ? size : Info()->size * BOARD_UNIT;
  glm::vec2 pivot = Info() ? Info()->pivot : glm::vec2{.5f, .5f};
  return {-pivot * own, (glm::vec2{1, 1} - pivot) * own};
}

void Sprite::Draw(DrawContext& context) { DrawOver(context, Bounds(), BOARD_UNIT); }

void Mask::Clip(DrawContext& context) {
  glm::vec2 a = context.toScreen * context.rect.min, b = context.toScreen * context.rect.max;
  context.clip = ClipBox::Of(glm::min(a, b), glm::max(a, b)).Within(context.clip);
}

EXPORT_CLASS(Image)
EXPORT_CLASS(Mask)
EXPORT_CLASS(Sprite)
