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
  Named<"Clips"> clips;   // the family
  std::string skin;       // change it with SetSkin
  std::string play;       // begins whenever the object is shown
  bool loop = true;       // whether that one goes on for ever
  bool unscaled = false;  // also while the game stands still
  float speed = 1;        // of all clips; 0: they stand still
  float pace = 0;         // units a second that it walks, so that its steps keep to the ground

  struct Drawn {  // a part without any clip
    glm::vec2 position{0, 0}, scale{1, 1};
    float rotation = 0, alpha = 1, flash = 0;
    Colour colour;
    std::string sprite;
    FIELDS(position, scale, rotation, alpha, flash, colour, sprite)
  };
  std::vector<Drawn> drawn;  // by part; a copy of a moving object begins with it
  FIELDS_OF(Component, clips, skin, play, loop, unscaled, speed, pace, drawn)

  // Without `blend` it begins at once, otherwise it takes a moment from the present pose. "" plays nothing.
  void Play(std::string_view clip, bool isLoop = false, bool blend = true, int track = 0);
  void Keep(std::string_view clip);  // for ever; one that does so already just goes on
  // The next one: that many seconds after the one before it began, or if 0 when that one is over.
  void Then(std::string_view clip, bool isLoop = false, float delay = 0, int track = 0);
  void Restart();        // what plays on track 0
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

  void OnCreated() override;
  void OnEnabled() override;
  void OnLateFrame() override;

 private:
  struct Part {
    Object* object = nullptr;
    PictureRenderer* picture = nullptr;
    std::uint16_t moved = 0;    // the values that differ from the drawn ones, by bits
    std::string_view sprite{};  // of its skin
  };
  struct Next {
    std::string clip;
    bool loop;
    float delay;
  };
  struct Track {
    std::string name;            // as it was asked for
    const Clip* clip = nullptr;  // nullptr: nothing plays, or there is no such clip
    bool loop = false, isOver = true;
    bool tells = false;   // its end is still to be told
    float time = 0;       // in the clip
    float since = 0;      // seconds since it began
    float blend = 0;      // seconds left of the way from the pose before
    unsigned number = 0;  // of the clip, counted
    std::vector<Next> next;
    std::vector<ClipPose> pose, before;  // by part
    bool isPosed = false;                // some part may differ from how it is drawn
  };
  void Begin(Track& track, std::string_view clip, bool isLoop, bool blend);
  void Step(Track& track, float seconds);
  void FindPose(Track& track);
  void ShowPose();
  void ShowPictures();

  std::shared_ptr<const ClipFamily> _family;
  std::vector<Part> _parts;
  std::array<Track, 2> _tracks;
  float _apart = 0;  // its own place in clips that everybody plays at another moment, 0 to 1
  bool _isChanged = false, _hadPictures = false;
};
