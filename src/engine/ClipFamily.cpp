#include "engine/ClipFamily.h"

#include <map>
#include <pugixml.hpp>

#include "engine/Colour.h"
#include "engine/Fields.h"
#include "engine/Tween.h"
#include "engine/Utf8.h"

namespace {
std::map<std::string, std::shared_ptr<const ClipFamily>, std::less<>>& Families() {
  static auto& all = *new std::map<std::string, std::shared_ptr<const ClipFamily>, std::less<>>;
  return all;
}

struct Kind {
  std::string_view name;
  ClipPose::Value first;
  std::uint8_t count;
};
constexpr Kind KINDS[] = {
    {"pos", ClipPose::X, 2},      {"scale", ClipPose::ScaleX, 2}, {"squash", ClipPose::ScaleX, 2},
    {"rot", ClipPose::Turn, 1},   {"alpha", ClipPose::Alpha, 1},  {"flash", ClipPose::Flash, 1},
    {"colour", ClipPose::Red, 3},
};

std::string_view CutWord(std::string_view& text) {
  text = Trim(text);
  std::string_view word = text.substr(0, text.find_first_of(" \n\t\r"));
  text.remove_prefix(word.size());
  return word;
}

struct Key {
  float at;  // seconds
  std::array<float, 3> values;
  EEase ease;  // on the way from the key before
};
struct Track {  // one to three neighbouring values of one part
  std::uint8_t part;
  const Kind& kind;
  std::vector<Key> keys;  // the first one at 0

  void Find(float time, ClipPose& pose) const {
    std::size_t next = 1;
    while (next < keys.size() && keys[next].at < time) ++next;
    const Key &from = keys[next - 1], &to = keys[std::min(next, keys.size() - 1)];
    const float share = to.at > from.at ? Ease(to.ease, std::min(1.f, (time - from.at) / (to.at - from.at))) : 1;
    for (std::uint8_t i = 0; i < kind.count; ++i)
      pose[kind.first + i] = from.values[i] + (to.values[i] - from.values[i]) * share;
  }
};

void FindSteps(std::span<const Track> tracks, Clip& clip) {
  constexpr float TEMPO = 100, MOST = 1000;  // keys are written in hundredths of a second; what takes long is slow
  float end = 0;
  for (const Track& track : tracks) {
    end = std::max(end, track.keys.back().at);
    auto moved = std::ranges::find(clip.moved, track.part, &Clip::Moved::part);
    if (moved == clip.moved.end()) moved = clip.moved.insert(moved, {track.part, 0});
    moved->values |= static_cast<std::uint16_t>(((1 << track.kind.count) - 1) << track.kind.first);
  }
  clip.last = std::clamp(std::ceil(end * TEMPO), 1.f, MOST);
  clip.tempo = std::min(TEMPO, MOST / std::max(end, 1.f));
  const std::size_t parts = clip.moved.size(), steps = static_cast<std::size_t>(clip.last) + 2;  // and one to go to
  clip.steps.resize(steps * parts);
  for (std::size_t step = 0; step < steps; ++step)
    for (const Track& track : tracks) {
      const auto place = std::ranges::find(clip.moved, track.part, &Clip::Moved::part) - clip.moved.begin();
      track.Find(static_cast<float>(step) / clip.tempo, clip.steps[step * parts + static_cast<std::size_t>(place)]);
    }
  clip.returns = std::all_of(clip.steps.end() - static_cast<std::ptrdiff_t>(parts), clip.steps.end(),
                             [](const ClipPose& pose) { return pose == ClipPose(); });
}

class Reader {
 public:
  Reader(std::string_view xml, ClipFile& file) : _text(xml), _file(file) {}

  void Read() {
    pugi::xml_document document;
    auto result = document.load_buffer_inplace(_text.data(), _text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) {
      _file.problems.push_back({static_cast<std::size_t>(result.offset), result.description()});
      return;
    }
    pugi::xml_node root = document.document_element();
    if (std::string_view unit = root.attribute("unit").value(); !unit.empty() && !ParseFloat(unit, _unit))
      Problem(root.attribute("unit"), 0, "is no number");
    for (pugi::xml_node node : root.children("family")) ReadFamily(node);
  }

 private:
  void Problem(pugi::xml_node node, std::string text) {
    _file.problems.push_back({static_cast<std::size_t>(node.offset_debug()), std::move(text)});
  }
  std::size_t Offset(pugi::xml_attribute attribute, std::size_t inside) const {
    const char* value = *attribute.value() ? attribute.value() + inside : attribute.name();
    return static_cast<std::size_t>(value - _text.data());
  }
  void Problem(pugi::xml_attribute attribute, std::size_t inside, std::string text) {
    _file.problems.push_back({Offset(attribute, inside), std::move(text)});
  }

  void ReadFamily(pugi::xml_node node) {
    auto family = std::make_shared<ClipFamily>();
    std::string name = node.attribute("name").value();
    if (name.empty()) return Problem(node, "a family needs a name");
    if (pugi::xml_attribute like = node.attribute("like")) {
      auto other = _read.find(like.value());
      if (other == _read.end()) return Problem(like, 0, "names no family that stands above");
      *family = *other->second;
    }
    family->name = name;
    for (pugi::xml_node child : node.children()) {
      std::string_view element = child.name();
      if (element == "clip")
        ReadClip(*family, child);
      else if (element == "skin")
        ReadSkin(*family, child);
      else if (child.type() == pugi::node_element)
        Problem(child, "a family holds clips and skins");
    }
    if (!_read.emplace(name, family).second) return Problem(node, "there are two families of this name");
    _file.families.push_back({static_cast<std::size_t>(node.offset_debug()), name});
    Families()[name] = std::move(family);
  }

  std::uint8_t PartOf(ClipFamily& family, pugi::xml_node node) {
    auto found = std::find(family.parts.begin(), family.parts.end(), node.name());
    if (found != family.parts.end()) return static_cast<std::uint8_t>(found - family.parts.begin());
    if (family.parts.size() == 32) {
      Problem(node, "a family moves at most 32 parts");
      return 0;
    }
    family.parts.emplace_back(node.name());
    return static_cast<std::uint8_t>(family.parts.size() - 1);
  }

  void ReadSkin(ClipFamily& family, pugi::xml_node node) {
    ClipFamily::Skin skin{.name = node.attribute("name").value()};
    if (skin.name.empty()) Problem(node, "a skin needs a name");
    for (pugi::xml_node part : node.children()) {
      pugi::xml_attribute sprite = part.attribute("sprite");
      if (!sprite) {
        Problem(part, "a skin gives its parts a sprite");
        continue;
      }
      _file.pictures.push_back({Offset(sprite, 0), sprite.value()});
      skin.pictures.push_back({PartOf(family, part), 0, sprite.value()});
    }
    // In place of the one that came with another family.
    std::erase_if(family.skins, [&](const auto& other) { return other.name == skin.name; });
    family.skins.push_back(std::move(skin));
  }

  void ReadClip(ClipFamily& family, pugi::xml_node node) {
    Clip clip{.name = node.attribute("name").value()};
    if (clip.name.empty()) Problem(node, "a clip needs a name");
    _ease = EEase::OutQuad;
    for (pugi::xml_attribute attribute : node.attributes()) {
      std::string_view name = attribute.name(), value = attribute.value();
      bool fits = true;
      if (name == "seconds")
        fits = ParseFloat(value, clip.length) && clip.length >= 0 && clip.length <= LONGEST;
      else if (name == "stride")
        fits = ParseFloat(value, clip.stride) && clip.stride >= 0, clip.stride *= _unit;
      else if (name == "ease")
        fits = EnumFromName(value, _ease);
      else if (name == "apart")
        fits = FromText({&TypeOf<bool>::type, &clip.apart}, value);
      else if (name != "name")
        Problem(attribute, 0, fmt::format("a clip has no \"{}\"", name));
      if (!fits) Problem(attribute, 0, fmt::format("\"{}\" does not fit", value));
      if (!fits && name == "seconds") clip.length = 0;
    }
    std::vector<Track> tracks;
    bool isOpen = !node.attribute("seconds");
    for (pugi::xml_node part : node.children())
      for (pugi::xml_attribute attribute : part.attributes())
        if (float end = ReadTrack(clip, tracks, PartOf(family, part), attribute); isOpen)
          clip.length = std::max(clip.length, end);
    clip.follow = [tracks = std::move(tracks)](Clip& self) { FindSteps(tracks, self); };
    std::stable_sort(clip.pictures.begin(), clip.pictures.end(),
                     [](const auto& a, const auto& b) { return a.from < b.from; });
    std::erase_if(family.clips, [&](const auto& other) { return other->name == clip.name; });
    family.clips.push_back(std::make_shared<Clip>(std::move(clip)));
  }

  // "0: 0 0 | .2: 0 8 OutQuad": at that second these values, reached on that curve. Answers the last second.
  float ReadTrack(Clip& clip, std::vector<Track>& tracks, std::uint8_t part, pugi::xml_attribute attribute) {
    const std::string_view name = attribute.name(), all = attribute.value();
    const auto* kind = std::find_if(std::begin(KINDS), std::end(KINDS), [&](const Kind& k) { return k.name == name; });
    if (kind == std::end(KINDS) && name != "sprite") {
      Problem(attribute, 0, fmt::format("nothing of a part is called \"{}\"", name));
      return 0;
    }
    std::vector<Key> keys;
    float end = -1;
    for (std::size_t from = 0; from <= all.size();) {
      std::size_t to = std::min(all.find('|', from), all.size()), colon = all.find(':', from);
      std::string_view key = all.substr(from, to - from);
      float at = 0;
      if (colon >= to || !ParseFloat(Trim(all.substr(from, colon - from)), at) || at < 0 || at > LONGEST || at <= end) {
        Problem(attribute, from, fmt::format("\"{}\" needs a later second and a colon in front", Trim(key)));
        return 0;
      }
      end = at;
      std::string_view value = all.substr(colon + 1, to - colon - 1);
      if (name == "sprite") {
        clip.pictures.push_back({part, at, std::string(Trim(value))});
        _file.pictures.push_back({Offset(attribute, colon + 1), clip.pictures.back().sprite});
      } else if (!ReadKey(*kind, value, keys.emplace_back(Key{at, {}, _ease}))) {
        Problem(attribute, colon + 1, fmt::format("\"{}\" does not fit", Trim(value)));
        return 0;
      }
      from = to + 1;
    }
    if (name == "sprite") return end;
    if (keys.front().at > 0) {  // it begins as it is drawn
      Key start{0, {}, EEase::Linear};
      for (int i = 0; i < kind->count; ++i) start.values[static_cast<std::size_t>(i)] = ClipPose()[kind->first + i];
      keys.insert(keys.begin(), start);
    }
    tracks.push_back({part, *kind, std::move(keys)});
    return end;
  }

  bool ReadKey(const Kind& kind, std::string_view text, Key& key) {
    if (kind.name == "colour") {
      Colour colour;
      if (!ParseColour(CutWord(text), colour)) return false;
      key.values = {colour.r / 255.f, colour.g / 255.f, colour.b / 255.f};
    } else {
      const int numbers = kind.name == "squash" ? 1 : kind.count;
      for (int i = 0; i < numbers; ++i)
        if (float& value = key.values[static_cast<std::size_t>(i)];
            !ParseFloat(CutWord(text), value) || !(std::abs(value) < 1e5f))
          return false;
      if (kind.name == "pos") key.values[0] *= _unit, key.values[1] *= _unit;
      // What gets flatter gets wider by as much.
      if (kind.name == "squash") key.values = {2 - key.values[0], key.values[0], 0};
    }
    std::string_view ease = CutWord(text);
    return (ease.empty() || EnumFromName(ease, key.ease)) && Trim(text).empty();
  }

  static constexpr float LONGEST = 600;
  std::string _text;  // parsed in place, so that everything keeps its offset
  ClipFile& _file;
  float _unit = 1;
  EEase _ease = EEase::OutQuad;
  std::map<std::string, std::shared_ptr<const ClipFamily>, std::less<>> _read;
};
}  // namespace

const Clip* ClipFamily::Find(std::string_view name) const {
  for (const auto& clip : clips)
    if (clip->name == name) {
      if (const auto follow = std::exchange(clip->follow, {})) follow(*clip);
      return clip.get();
    }
  return nullptr;
}
const ClipFamily::Skin* ClipFamily::FindSkin(std::string_view name) const {
  for (const Skin& skin : skins)
    if (skin.name == name) return &skin;
  return nullptr;
}

ClipFile ReadClips(std::string_view xml) {
  ClipFile file;
  Reader(xml, file).Read();
  return file;
}

bool HasClips(std::string_view family) { return Families().contains(family); }
std::shared_ptr<const ClipFamily> FindClips(std::string_view family) {
  auto found = Families().find(family);
  return found == Families().end() ? nullptr : found->second;
}
