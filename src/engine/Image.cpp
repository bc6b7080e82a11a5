#include "engine/Image.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <set>

#include "engine/Pictures.h"

namespace {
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

void DrawWhole(DrawContext& context, const PictureInfo& info, const Rect& rect, const Tint& tint) {
  const glm::vec2 scale = rect.Size() / info.size, min = rect.min + info.drawnMin * scale,
                  max = rect.min + info.drawnMax * scale;
  context.Box(min, max, PageArea::Of(info), tint);
  if (info.isSolid) context.Cover(min, max, tint);
}

// Its corners keep their size.
void DrawSliced(DrawContext& context, const PictureInfo& info, const Rect& rect, float unit, const Tint& tint) {
  const Insets& insets = info.insets;
  glm::vec2 size = info.size, room = rect.Size() / unit;
  // One that is only cut across and as long as it was drawn needs no cut, and a shorter one has its two ends put
  // together: nothing between them is stretched. That spares the hundreds of bars in a battle half of what they draw.
  const bool isAcross = insets.bottom + insets.top == 0;
  if (isAcross && std::abs(room.x - size.x) < .25f) return DrawWhole(context, info, rect, tint);
  float fit = std::min({1.f, room.x / (insets.left + insets.right), room.y / (insets.top + insets.bottom)}) * unit;
  glm::vec2 from[] = {{0, 0}, {insets.left, insets.bottom}, size - glm::vec2(insets.right, insets.top), size};
  glm::vec2 to[] = {rect.min, rect.min + from[1] * fit, rect.max - (size - from[2]) * fit, rect.max};
  if (isAcross && to[1].x < to[2].x && room.x < size.x) {
    from[1].x = room.x / 2, from[2].x = size.x - room.x / 2;
    to[1].x = to[2].x = rect.Centre().x;
  }
  const glm::vec2 texels[] = {Texel(info, from[0]), Texel(info, from[1]), Texel(info, from[2]), Texel(info, from[3])};
  const std::uint8_t page = static_cast<std::uint8_t>(info.page);
  for (int y = 0; y < 3; ++y)
    for (int x = 0; x < 3; ++x)
      if (to[x].x < to[x + 1].x && to[y].y < to[y + 1].y)
        context.Box({to[x].x, to[y].y}, {to[x + 1].x, to[y + 1].y},
                    {page, texels[x].x, texels[y + 1].y, texels[x + 1].x, texels[y].y}, tint);
}
}  // namespace

void DrawPicture(DrawContext& context, const PictureInfo& picture, const Rect& rect, float unit, const Tint& tint) {
  if (picture.hasCorners)
    DrawSliced(context, picture, rect, unit, tint);
  else
    DrawWhole(context, picture, rect, tint);
}

void PictureRenderer::SetSprite(std::string_view name) {
  if (_info && _info->name == name) return;
  sprite.assign(name);
  _info = name.empty() ? nullptr : FindPicture(name);
  static std::set<std::string, std::less<>> missed;
  if (!_info && !name.empty() && PicturePages() > 0 && missed.emplace(name).second)
    Log::Warn("there is no picture \"{0}\"", name);
}

void PictureRenderer::OnCreated() { SetSprite(std::string(sprite)); }

void PictureRenderer::DrawOver(DrawContext& context, const Rect& rect, float unit) {
  if (!_info || fill <= 0) return;
  const Tint tint{colour, flash, additive};
  if (fill >= 1 && !tiled) return DrawPicture(context, *_info, rect, unit, tint);
  if (fill < 1 && (fillBy == EFill::Clockwise || fillBy == EFill::Counterclockwise)) return DrawRound(context, rect);
  if (tiled) return DrawTiled(context, rect, unit);

  const Insets& insets = _info->insets;
  Rect part = rect;
  glm::vec2 size = rect.Size() * fill;
  if (_info->hasCorners)  // a bar gets shorter, but never shorter than its round ends
    size =
        glm::max(size, glm::min(rect.Size(), glm::vec2(insets.left + insets.right, insets.top + insets.bottom) * unit));
  if (fillBy == EFill::Right) part.max.x = rect.min.x + size.x;
  if (fillBy == EFill::Left) part.min.x = rect.max.x - size.x;
  if (fillBy == EFill::Up) part.max.y = rect.min.y + size.y;
  if (fillBy == EFill::Down) part.min.y = rect.max.y - size.y;
  if (_info->hasCorners)
    DrawSliced(context, *_info, part, unit, tint);
  else
    DrawPart(context, rect, part);
}

void PictureRenderer::DrawPart(DrawContext& context, const Rect& rect, const Rect& part, const Tint& tint) {
  if (!_info) return;
  glm::vec2 scale = _info->size / rect.Size();
  Rect seen{glm::max((part.min - rect.min) * scale, _info->drawnMin),
            glm::min((part.max - rect.min) * scale, _info->drawnMax)};
  if (!(seen.min.x < seen.max.x && seen.min.y < seen.max.y)) return;
  context.Box(rect.min + seen.min / scale, rect.min + seen.max / scale, Area(*_info, seen), tint);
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
                  {colour, flash, additive});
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
    context.Shape({corner(middle), rim(turns[i]), end, end}, static_cast<std::uint8_t>(_info->page),
                  {colour, flash, additive});
  }
}

// ---- bands

struct PictureRenderer::Cut : BandPoint {
  glm::vec2 side;  // from the middle to the edge at the left
  float along;     // in tiles

  // Where two pieces meet, both end at the line that halves their angle.
  static Cut At(std::span<const BandPoint> points, std::size_t i, float along) {
    const auto way = [&](std::size_t from) {
      const glm::vec2 step = points[from + 1].at - points[from].at;
      return step / std::max(glm::length(step), 1e-6f);
    };
    const glm::vec2 before = way(i > 0 ? i - 1 : 0), after = way(std::min(i, points.size() - 2)), both = before + after;
    const float straight = glm::dot(both, both) / 2;  // 2 if it goes on, 0 if it turns back
    const glm::vec2 step = straight > .2f ? both / straight : after;
    return {points[i], glm::vec2{-step.y, step.x} * points[i].halfWidth, along};
  }
  static Cut Between(const Cut& a, const Cut& b, float part) {
    return {{glm::mix(a.at, b.at, part), glm::mix(a.halfWidth, b.halfWidth, part), glm::mix(a.alpha, b.alpha, part)},
            glm::mix(a.side, b.side, part),
            glm::mix(a.along, b.along, part)};
  }
};

void PictureRenderer::DrawBand(DrawContext& context, std::span<const BandPoint> points) {
  float length = 0, widest = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    length += glm::distance(points[i - 1].at, points[i].at);
    widest = std::max(widest, points[i].halfWidth * 2);
  }
  if (length <= 0 || widest <= 0) return;
  const glm::vec2 tile = _info ? _info->drawnMax - _info->drawnMin : glm::vec2{1, 1};
  const float tiles = tiled ? std::max(1.f, std::round(length / widest * tile.y / tile.x)) : 1;

  Cut last = Cut::At(points, 0, 0);
  for (std::size_t i = 1; i < points.size(); ++i) {
    const Cut start = last,
              end = Cut::At(points, i, start.along + glm::distance(points[i - 1].at, points[i].at) / length * tiles);
    for (float joint = std::floor(start.along + 1e-4f) + 1; joint < end.along - 1e-4f; ++joint) {
      const Cut middle = Cut::Between(start, end, (joint - start.along) / (end.along - start.along));
      DrawPiece(context, last, middle);
      last = middle;
    }
    DrawPiece(context, last, end);
    last = end;
  }
}

// Of one tile.
void PictureRenderer::DrawPiece(DrawContext& context, const Cut& from, const Cut& to) {
  const float tile = std::floor(from.along + 1e-4f), pixel = 1 / std::max(context.toScreen.Scale(), 1e-6f);
  const auto corner = [&](const Cut& cut, float side) -> DrawContext::Corner {
    if (_info)
      return {cut.at + cut.side * side,
              Texel(*_info, glm::mix(_info->drawnMin, _info->drawnMax, glm::vec2(cut.along - tile, .5f + side / 2)))};
    const float soft = pixel / 2 / std::max(cut.halfWidth, pixel / 4);  // half a pixel more, for a smooth edge
    return {cut.at + cut.side * side * (1 + soft), {1536, 1536 + 512 * side * (1 + soft)}};
  };
  const auto fade = [&](const Cut& cut) {
    return context.Mix(colour.WithAlpha(colour.a / 255.f * cut.alpha), additive);
  };
  Quad* quad = context.Shape({corner(from, -1), corner(to, -1), corner(to, 1), corner(from, 1)},
                             _info ? static_cast<std::uint8_t>(_info->page) : PLAIN_PAGE, {colour, flash, additive});
  if (quad) quad->colours = {fade(from), fade(to)};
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

void Image::Draw(DrawContext& context) { DrawOver(context, context.Bounds(), 1); }
bool Image::Catches(glm::vec2 point) const {
  glm::vec2 size = object->Size(), corner = -object->pivot * size;
  return touch && Rect{corner, corner + size}.Contains(point);
}
float Image::ContentSize(int axis) const { return Info() ? Info()->size[axis] : -1; }

Rect Sprite::Bounds() const {
  const bool isOwn = object->size == glm::vec2{0, 0} && Info();
  const glm::vec2 size = isOwn ? Info()->size * BOARD_UNIT : object->size,
                  pivot = isOwn ? Info()->pivot : object->pivot;
  return {-pivot * size, (glm::vec2{1, 1} - pivot) * size};
}

void Sprite::Draw(DrawContext& context) {
  const PictureInfo* info = Info();
  const bool isPlain = fill >= 1 && !tiled && context.size == glm::vec2{0, 0};  // as most are
  if (!isPlain || !info || info->hasCorners) return DrawOver(context, Bounds(), BOARD_UNIT);
  context.Box(info->onBoard.min, info->onBoard.max, PageArea::Of(*info), {colour, flash, additive});
}

void Mask::Clip(DrawContext& context) {
  const Rect bounds = context.Bounds();
  const glm::vec2 a = context.toScreen * bounds.min, b = context.toScreen * bounds.max;
  context.clip = ClipBox::Of(glm::min(a, b), glm::max(a, b)).Within(context.clip);
}

EXPORT_CLASS(Image)
EXPORT_CLASS(Mask)
EXPORT_CLASS(Sprite)
