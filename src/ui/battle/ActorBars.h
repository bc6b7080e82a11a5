#pragma once
#include "battle/core/ActorBase.h"
#include "engine/Renderer.h"

class Image;
class Text;
struct PictureInfo;

// A track and its fillings, one over the other.
class BarPicture : public Renderer {
 public:
  enum EFilling { BEHIND, HEALTH, SHIELD };
  Picture track;
  std::vector<Picture> fillings;
  std::vector<float> shares;  // how full they are before it is shown
  float margin = 2;           // around a full one
  FIELDS_OF(Component, track, fillings, shares, margin)

  float Share(EFilling filling) const { return _fillings[filling].share; }
  void Fill(EFilling filling, float share) { _fillings[filling].share = std::clamp(share, 0.f, 1.f); }
  void SetPicture(EFilling filling, std::string_view name);
  void DrawAt(DrawContext& context, const Rect& bounds, float scale) const;

  void OnCreated() override;
  void Draw(DrawContext& context) override { DrawAt(context, context.Bounds(), 1); }

 private:
  const PictureInfo* _track = nullptr;
  struct {
    const PictureInfo* picture = nullptr;
    float share = 0;
  } _fillings[3];
};

// What a hit took stays to be seen behind the health, and drains.
class HpBarView {
 public:
  void UpdateHp(float health);  // every frame
  float Health() const { return _health; }
  float Behind() const { return _rest > _health ? _rest : 0; }

 private:
  float _health = 1;    // it appears with the first hit, which shall be seen as well
  float _rest = 1;      // with what is to drain
  float _hpBuffer = 0;  // lost since the rest last caught up
  float _time = 0;      // since its last step
};

// The bars of a crowd. There are hundreds, so they are one object, which shows the same picture above each head.
class CrowdBars final : public Renderer {
 public:
  struct Bar {
    Ref<const ActorBase> actor;
    float scale = 1;
    HpBarView health = {};
    glm::vec2 at{0, 0};
    bool isSeen = false;
  };
  Bound<BarPicture> look;
  FIELDS_OF(Component, look)

  void Add(const ActorBase& actor);
  void Clear() { _bars.clear(); }
  void Follow(const Affine& fromBoard);  // as ActorBar does
  std::span<const Bar> All() const { return _bars; }

  void Draw(DrawContext& context) override;

 private:
  std::vector<Bar> _bars;
};

// Hangs above an actor and tells his health until that life of his ends. A bar that is not shown is free for the next.
// HUDView moves all of them in every frame.
class ActorBar : public BarPicture {
 public:
  virtual void Show(const ActorBase& actor);
  void Hide() { object->SetActive(false); }
  // How the actor is, and where: `fromBoard` maps the board to what the bars hang on.
  void Follow(const Affine& fromBoard);

 protected:
  virtual void UpdateHp(const ActorBase& actor) = 0;
  virtual glm::vec2 Place(const ActorBase& actor) const { return actor.HeadPos(); }

 private:
  Ref<const ActorBase> _actor;
};

// The home's lies below it, along its wall if a board has it turned, and also tells its shield.
class HpHomeBarView final : public ActorBar {
 public:
  void Show(const ActorBase& actor) override;
  FIELDS_OF(ActorBar, half, whole)

 protected:
  void UpdateHp(const ActorBase& actor) override;
  glm::vec2 Place(const ActorBase& actor) const override;

 private:
  HpBarView _health;
  Bound<Object> half, whole;  // the stars that so much health still earns
};

// Several bars, one behind the other, and how many of them are left. When one is empty, the next lies open.
class SegmentBarView : public ActorBar {
 public:
  void Show(const ActorBase& actor) override;
  FIELDS_OF(ActorBar, textSegments)

 protected:
  void UpdateHp(const ActorBase& actor) final;
  glm::vec2 Place(const ActorBase& actor) const final;                // all of it can be seen
  virtual std::vector<float> Ends(const ActorBase& actor) const = 0;  // shares of his health, the last one is 1

 private:
  Bound<Text> textSegments;
  std::vector<float> _ends;
  int _left = -1;
};

// A boss has the more of them, the more health he has for the level the player has reached.
class BossBarView final : public SegmentBarView {
 protected:
  std::vector<float> Ends(const ActorBase& actor) const override;
};

// Who changes his shape has one for each.
class ChangeBarView final : public SegmentBarView {
 protected:
  std::vector<float> Ends(const ActorBase& actor) const override;
};

// The health of who carries a box, as a number.
class BoxBarView final : public ActorBar {
 public:
  void Show(const ActorBase& actor) override;
  FIELDS_OF(ActorBar, textHp)

 protected:
  void UpdateHp(const ActorBase& actor) override;

 private:
  Bound<Text> textHp;
  double _shownHp = -1;
};
