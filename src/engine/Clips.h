#pragma once
#include "engine/ClipFamily.h"
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/Task.h"

class PictureRenderer;

// Moves the parts of an actor. Parts are objects of certain names below its own, which otherwise nobody moves; what a
// clip says is counted from how the template draws them, so one family of clips suits many actors.
//
//   <Clips name="body" clips="creature" play="daiji"> <Sprite name="shadow" .../> <Sprite name="figure" .../> </Clips>
//
//   clips->Play("attack");
//   clips->Then("daiji", true);
//   co_await clips->End();
//
// Two clips can play at once: the one of track 1 comes on top of track 0. A clip that the family lacks is over at once.
class Clips final : public Component {
 public:
  float speed = 1;        // of all clips; 0: they stand still
  float pace = 0;         // units a second that it walks, so that its steps keep to the ground
  bool loop = true;       // whether `play` goes on for ever
  bool unscaled = false;  // also while the game stands still
  struct Drawn {          // a part without any clip
    glm::vec2 position{0, 0}, scale{1, 1};
    float rotation = 0, alpha = 1, flash = 0;
    Colour colour;
    FIELDS(position, scale, rotation, alpha, flash, colour)
  };
  std::vector<Drawn> drawn;  // by part; a copy of a moving object begins with them

 private:
  // Hundreds are moved in every frame: what that reads lies here together.
  struct Track {
    const Clip* clip = nullptr;  // nullptr: nothing plays, or there is no such clip
    float time = 0;              // in the clip
    float since = 0;             // seconds since it began
    float blend = 0;             // seconds left of the way from the pose before
    unsigned number = 0;         // of the clip, counted
    bool loop = false, isOver = true;
    bool tells = false;    // its end is still to be told
    bool isShown = false;  // since it began
  };
  struct Part {
    Object* object = nullptr;
    PictureRenderer* picture = nullptr;
    std::uint16_t moved = 0;  // the values that may differ from the drawn ones, by bits
  };
  struct Next {
    int track;
    std::string clip;
    bool loop;
    float delay;
  };
  std::array<Track, 2> _tracks;
  std::vector<Part> _parts;
  std::vector<Next> _next;
  bool _isChanged = false, _hadPictures = false;
  bool _isAlone = false;  // all lies as one clip says: from now on only what that moves has to be shown

 public:
  std::vector<std::string> sprites;  // by part, as drawn
  Named<"Clips"> clips;              // the family
  std::string skin;                  // change it with SetSkin
  std::string play;                  // begins whenever the object is shown
  FIELDS_OF(Component, clips, skin, play, loop, unscaled, speed, pace, drawn, sprites)

  // Without `blend` it begins at once, otherwise it takes a moment from the present pose. "" plays nothing.
  void Play(std::string_view clip, bool isLoop = false, bool blend = true, int track = 0);
  void Keep(std::string_view clip);  // for ever; one that does so already just goes on
  // The next one: that many seconds after the one before it began, or if 0 when that one is over.
  void Then(std::string_view clip, bool isLoop = false, float delay = 0, int track = 0);
  void Restart();        // what plays on track 0
  void Finish();         // jumps to its end
  void Stop(int track);  // at once
  void Stop();           // all: the parts lie as they are drawn

  // When what plays there now is over, replaced or stopped.
  detail::Wait End(int track = 0);
  Signal<std::string_view> ended;  // a clip that came to its end; hears its name

  std::string_view Current(int track = 0) const;  // also once it is over; "" if there is none
  bool IsLooping(int track = 0) const { return _tracks[track].loop; }
  bool Has(std::string_view clip) const { return _family && _family->Find(clip); }
  float Length(std::string_view clip) const;  // seconds at speed 1; 0 if there is none

  bool HasSkin(std::string_view name) const { return _family && _family->FindSkin(name); }
  void SetSkin(std::string_view name);  // "": the pictures of the template
  // Its own place in clips that everybody plays at another moment, 0 to 1. Chance decides for who does not care.
  void SetApart(float share) { _apart = share; }

  void OnCreated() override;
  void OnEnabled() override;
  void OnLateFrame() override;

 private:
  using Pose = std::vector<ClipPose>;  // by part
  void Begin(int track, std::string_view clip, bool isLoop, bool blend, const Track& shown);
  void Step(int track, float seconds);
  void GoOn(int track, const Track& shown);  // with what comes next, if its time has come
  std::vector<Next>::iterator FindNext(int track);
  void FindPose(const Track& track, const Pose& before, Pose& pose) const;
  void ShowPose();
  static void ShowPart(Part& part, const Drawn& drawn, const ClipPose& pose, std::uint16_t moved);  // by bits
  void ShowPictures();

  std::shared_ptr<const ClipFamily> _family;
  const ClipFamily::Skin* _skin = nullptr;
  std::array<std::string, 2> _names;  // of what plays, as it was asked for
  std::array<Pose, 2> _before;        // where the way to the present pose began
  float _apart = 0;
};
