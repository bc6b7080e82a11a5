#pragma once
#include <span>

#include "engine/Renderer.h"

struct PictureInfo;

// Where a picture begins to be seen that is not filled to the end.
enum class EFill { Right, Left, Up, Down, Clockwise, Counterclockwise };

// The picture that a row of a table names: its field knows the folder.
template <detail::Literal Folder>
std::string FullName(const Named<"Picture", Folder>& name) {
  return name.empty() ? std::string() : std::string(Folder) + name;
}

// A picture over a rectangle. `unit` is a pixel of the interface in the space it is drawn in.
void DrawPicture(DrawContext& context, const PictureInfo& picture, const Rect& rect, float unit, const Tint& tint = {});

// Shows a picture of the atlas. One with corners keeps them when it is stretched; drawn smaller than these, it shrinks
// them evenly.
class PictureRenderer : public Renderer {
 public:
  Picture sprite;  // change it with SetSprite
  Colour colour;
  float flash = 0;  // 0 to 1, towards white
  bool additive = false;
  bool tiled = false;  // repeated instead of stretched
  EFill fillBy = EFill::Right;
  float fill = 1;
  FIELDS_OF(Component, sprite, colour, flash, additive, tiled, fillBy, fill)

  // An unknown name shows nothing.
  void SetSprite(std::string_view name);
  template <detail::Literal Folder>
  void SetSprite(const Named<"Picture", Folder>& name) {
    SetSprite(std::string_view(FullName(name)));
  }
  const PictureInfo* Info() const { return _info; }
  void OnCreated() override;

 protected:
  // The whole picture over a rectangle; `unit` is a pixel of the interface in the object's own space.
  void DrawOver(DrawContext& context, const Rect& rect, float unit);
  // A part of that rectangle with the part of the picture that lies there: for pictures with holes.
  void DrawPart(DrawContext& context, const Rect& rect, const Rect& part) {
    DrawPart(context, rect, part, {colour, flash, additive});
  }
  void DrawPart(DrawContext& context, const Rect& rect, const Rect& part, const Tint& tint);
  // The picture along a bent band, from left to right; one colour if there is none.
  struct BandPoint {
    glm::vec2 at;
    float halfWidth, alpha;
  };
  void DrawBand(DrawContext& context, std::span<const BandPoint> points);

 private:
  void DrawTiled(DrawContext& context, const Rect& rect, float unit);
  void DrawRound(DrawContext& context, const Rect& rect);
  struct Cut;  // across a band
  void DrawPiece(DrawContext& context, const Cut& from, const Cut& to);
  const PictureInfo* _info = nullptr;
};

// A picture of the interface. It fills its object's rectangle, which without a size takes the picture's.
class Image : public PictureRenderer {
 public:
  bool touch = true;  // catches fingers, so that nothing behind it feels them
  FIELDS_OF(PictureRenderer, touch)

  void SetSprite(std::string_view name, bool nativeSize = false);
  template <detail::Literal Folder>
  void SetSprite(const Named<"Picture", Folder>& name, bool nativeSize = false) {
    SetSprite(std::string_view(FullName(name)), nativeSize);
  }
  void SetNativeSize();
  void OnCreated() override;
  void Draw(DrawContext& context) override;
  bool Catches(glm::vec2 point) const override;
  float ContentSize(int axis) const override;
};

// A picture of the board, where a hundred of its pixels are one unit. It has its own size and pivot unless its object
// has a size.
class Sprite : public PictureRenderer {
 public:
  void Draw(DrawContext& context) override;
  Rect Bounds() const;  // in the object's own space
};

// Hides what lies below its object and outside its rectangle.
class Mask : public Renderer {
 public:
  void Draw(DrawContext& context) override { Clip(context); }
  void Clip(DrawContext& context) override;
};
