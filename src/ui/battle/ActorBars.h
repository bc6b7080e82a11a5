#pragma once
#include "battle/core/ActorBase.h"
#include "engine/Renderer.h"

class Image;
class Text;
struct PictureInfo;

// Hangs above an actor and tells his health until that life of his ends. A bar that is not shown is free for the next.
// HUDView moves all of them in every frame. There are hundreds, so each draws its fillings itself, one over the other.
class ActorBar : public Renderer {
 public:
  enum EFilling { BEHIND, HEALTH, SHIELD };
  Picture track;
  std::vector<Picture> fillings;
  std::vector<float> shares;  // how full they are before it is shown
  float margin = 2;           // around a full one
  FIELDS_OF(Component, track, fillings, shares, margin)

  virtual void Show(const ActorBase& actor);
  void Hide() { object->SetActive(false); }
  // How the actor is, and where: `fromBoard` maps the board to what the bars hang on.
  void Follow(const Affine& fromBoard);
  float Share(EFilling filling) const { return _fillings[filling].share; }

  void OnCreated() override;
  void Draw(DrawContext& context) override;

 protected:
  virtual void UpdateHp(const ActorBase& actor) = 0;
  virtual glm::vec2 Place(const ActorBase& actor) const { return actor.HeadPos(); }
  void Fill(EFilling filling, float share) { _fillings[filling].share = std::clamp(share, 0.f, 1.f); }
  void SetPicture(EFilling filling, std::string_view name);

 private:
  Ref<const ActorBase> _actor;
  const PictureInfo* _track = nullptr;
  struct {
    const PictureInfo* picture = nullptr;
    float share = 0;
  } _fillings[3];
};

// What a hit took stays to be seen behind the filling, and drains.
class HpBarView : public ActorBar {
 public:
  void Show(const ActorBase& actor) override;

 protected:
  void UpdateHp(const ActorBase& actor) override;

 private:
  float _rest = 0;      // with what is to drain
  float _hpBuffer = 0;  // lost since the rest last caught up
  float _time = 0;      // since its last step
};

// The home's lies below it and also tells its shield.
class HpHomeBarView final : public HpBarView {
 public:
  FIELDS_OF(HpBarView, half, whole)

 protected:
  void UpdateHp(const ActorBase& actor) override;
  glm::vec2 Place(const ActorBase& actor) const override;

 private:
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
