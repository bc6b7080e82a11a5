#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What a clip can change about a part, counted from how the part is drawn: places, turns and flashes are added, the
// others multiplied.
struct ClipPose {
  enum Value : std::uint8_t { X, Y, ScaleX, ScaleY, Turn, Alpha, Flash, Red, Green, Blue, COUNT };
  std::array<float, COUNT> values{0, 0, 1, 1, 0, 1, 0, 1, 1, 1};

  static ClipPose Between(const ClipPose& from, const ClipPose& to, float share) {
    ClipPose pose;
    for (int i = 0; i < COUNT; ++i) pose[i] = from[i] + (to[i] - from[i]) * share;
    return pose;
  }
  static constexpr bool IsAdded(int value) { return value <= Y || value == Turn || value == Flash; }
  float& operator[](int value) { return values[static_cast<std::size_t>(value)]; }
  float operator[](int value) const { return values[static_cast<std::size_t>(value)]; }
  bool operator==(const ClipPose&) const = default;
};

struct Clip {
  struct Picture {
    std::uint8_t part;
    float from;  // seconds
    std::string sprite;
  };
  std::string name;
  float length = 0;
  float stride = 0;               // the way of one pass, for what walks
  bool apart = false;             // everybody is at another place in it
  std::vector<Picture> pictures;  // by time
  // All curves are followed when the clip is first played: hundreds of actors only go from one of these steps to the
  // next.
  struct Moved {
    std::uint8_t part;
    std::uint16_t values;  // of it, by bits
  };
  std::vector<Moved> moved;
  std::vector<ClipPose> steps;  // for each step those of the moved parts
  float tempo = 0, last = 0;    // steps a second; the number of the one after which nothing moves
  bool returns = true;          // all lies as it is drawn in the end
  std::function<void(Clip&)> follow;

  // Calls `show` with each part that it moves, and its pose at that time.
  template <class F>
  void ForParts(float time, F show) const {
    if (moved.empty()) return;
    const float at = std::min(time * tempo, last);
    const int step = static_cast<int>(at);
    const float share = at - static_cast<float>(step);
    const ClipPose* from = &steps[static_cast<std::size_t>(step) * moved.size()];
    const ClipPose* to = from + moved.size();
    for (const Moved part : moved) show(part, ClipPose::Between(*from++, *to++, share));
  }
};

struct ClipFamily {
  struct Skin {
    std::string name;
    std::vector<Clip::Picture> pictures;
  };
  std::string name;
  std::vector<std::string> parts;            // names of objects, "self" for the one that holds the clips
  std::vector<std::shared_ptr<Clip>> clips;  // families that build on each other share them
  std::vector<Skin> skins;

  const Clip* Find(std::string_view clip) const;  // to play it
  const Skin* FindSkin(std::string_view skin) const;
};

// The families of a file of content/clips/, see docs/motion.md. One of a known name replaces it for everything that is
// made afterwards.
struct ClipFile {
  struct Note {
    std::size_t offset;  // in the text
    std::string text;
  };
  std::vector<Note> families, pictures, problems;
};
ClipFile ReadClips(std::string_view xml);

bool HasClips(std::string_view family);
std::shared_ptr<const ClipFamily> FindClips(std::string_view family);  // nullptr if there is none
