#include "engine/Clips.h"

#include <cmath>
#include <set>

#include "engine/Fetch.h"
#include "engine/Image.h"
#include "engine/Random.h"
#include "engine/Tween.h"

namespace {
constexpr float BLEND = .1f;  // seconds from one pose to the next

std::uint16_t Bits(const ClipPose& pose) {
  std::uint16_t bits = 0;
  for (int i = 0; i < ClipPose::COUNT; ++i)
    if (pose[i] != ClipPose()[i]) bits |= static_cast<std::uint16_t>(1 << i);
  return bits;
}
std::uint8_t Channel(std::uint8_t drawn, float share) {
  return static_cast<std::uint8_t>(std::clamp(drawn * share, 0.f, 255.f) + .5f);
}
}  // namespace

void Clips::OnCreated() {
  _family = FindClips(clips);
  if (!_family) {
    if (!clips.empty()) Log::Warn("{}: there are no clips \"{}\"", object->Path(), clips);
    return;
  }
  _apart = Random::Looks().Float(0, 1);
  const bool isCopy = drawn.size() == _family->parts.size();
  drawn.resize(_family->parts.size());
  for (std::size_t i = 0; i < drawn.size(); ++i) {
    const std::string& name = _family->parts[i];
    Part& part = _parts.emplace_back();
    part.object = name == "self" ? object : object->FindBelow(name);
    if (!part.object) continue;
    part.picture = part.object->Get<PictureRenderer>();
    Drawn& d = drawn[i];
    if (isCopy) {
      part.moved = (1 << ClipPose::COUNT) - 1;
      continue;
    }
    d = {part.object->position, part.object->scale, part.object->rotation, part.object->alpha, 0, {}, {}};
    if (part.picture) d.flash = part.picture->flash, d.colour = part.picture->colour, d.sprite = part.picture->sprite;
  }
  for (Track& track : _tracks) {
    track.pose.resize(_parts.size());
    track.before.resize(_parts.size());
  }
  if (!skin.empty()) SetSkin(skin);
}

void Clips::OnEnabled() {
  if (!play.empty()) Play(play, loop, false);
}

void Clips::SetSkin(std::string_view name) {
  if (!_family) return;
  const ClipFamily::Skin* found = _family->FindSkin(name);
  if (!found && !name.empty()) Log::Warn("{}: \"{}\" have no skin \"{}\"", object->Path(), clips, name);
  skin = name;
  for (Part& part : _parts) part.sprite = {};
  if (found)
    for (const Clip::Picture& picture : found->pictures) _parts[picture.part].sprite = picture.sprite;
  ShowPictures();
}

float Clips::Length(std::string_view clip) const {
  const Clip* found = _family ? _family->Find(clip) : nullptr;
  return found ? found->length : 0;
}
std::string_view Clips::Current(int track) const {
  const Clip* clip = _tracks[track].clip;
  return clip ? std::string_view(clip->name) : std::string_view{};
}

// ---- playing
void Clips::Begin(Track& track, std::string_view clip, bool isLoop, bool blend) {
  track.before = track.pose;
  track.blend = blend ? BLEND : 0;
  track.name = clip;
  track.clip = _family ? _family->Find(clip) : nullptr;
  track.loop = isLoop;
  track.isOver = !track.clip;
  track.tells = !clip.empty();
  track.time = track.clip && track.clip->apart && isLoop ? _apart * track.clip->length : 0;
  track.since = 0;
  ++track.number;
  _isChanged = true;
  static std::set<std::string, std::less<>> missed;
  if (_family && !track.clip && !clip.empty() && missed.insert(fmt::format("{} {}", clips, clip)).second)
    Log::Warn("{}: \"{}\" have no clip \"{}\"", object->Path(), clips, clip);
}

void Clips::Play(std::string_view clip, bool isLoop, bool blend, int track) {
  _tracks[track].next.clear();
  Begin(_tracks[track], clip, isLoop, blend);
}
void Clips::Keep(std::string_view clip) {
  if (Current() != clip) Play(clip, true);
}
void Clips::Then(std::string_view clip, bool isLoop, float delay, int track) {
  _tracks[track].next.push_back({std::string(clip), isLoop, delay});
}
void Clips::Restart() { Play(std::string(Current()), IsLooping(), false); }
void Clips::Stop(int track) { Play("", false, false, track); }
void Clips::Stop() {
  Stop(0), Stop(1);
  ShowPose();
}

detail::Wait Clips::End(int track) {
  return Until([self = Ref<Clips>(this), track, number = _tracks[track].number] {
    const Clips* clips = self.Get();
    return !clips || clips->_tracks[track].isOver || clips->_tracks[track].number != number;
  });
}

void Clips::OnLateFrame() {
  Fetch(drawn.data(), drawn.size() * sizeof(Drawn));
  const float seconds = unscaled ? GameTime::UnscaledDelta() : GameTime::Delta();
  for (Track& track : _tracks) Step(track, seconds);
  if (_isChanged) ShowPose();
}

void Clips::Step(Track& track, float seconds) {
  const float played = seconds * std::max(0.f, speed);
  _isChanged |= track.blend > 0 || (!track.isOver && played > 0);
  track.blend = std::max(0.f, track.blend - seconds);
  track.since += played;
  if (!track.isOver) {
    const Clip& clip = *track.clip;
    track.time += clip.stride > 0 && pace > 0 ? played * pace * clip.length / clip.stride : played;
    if (track.time >= clip.length) {
      const bool makesRoom = !track.next.empty() && track.next.front().delay <= 0;
      track.isOver = !track.loop || makesRoom;
      track.time = track.isOver || clip.length <= 0 ? clip.length : std::fmod(track.time, clip.length);
    }
  }
  const std::string over = track.isOver && track.tells ? track.name : std::string();
  if (!over.empty()) track.tells = false;
  if (!track.next.empty()) {
    const float delay = track.next.front().delay;
    if (delay > 0 ? track.since >= delay : track.isOver) {
      const Next next = std::move(track.next.front());
      track.next.erase(track.next.begin());
      Begin(track, next.clip, next.loop, true);
    }
  }
  if (!over.empty()) ended(over);
}

// ---- poses
void Clips::FindPose(Track& track) {
  const bool isPosed = track.clip || track.blend > 0;
  if (!std::exchange(track.isPosed, isPosed) && !isPosed) return;
  std::fill(track.pose.begin(), track.pose.end(), ClipPose());
  if (track.clip)
    for (const Clip::Track& moved : track.clip->tracks) {
      std::size_t next = 1;
      while (next < moved.keys.size() && moved.keys[next].at < track.time) ++next;
      ClipPose& pose = track.pose[moved.part];
      const Clip::Key& from = moved.keys[next - 1];
      const Clip::Key& to = moved.keys[std::min(next, moved.keys.size() - 1)];
      const float share =
          to.at > from.at ? Ease(to.ease, std::min(1.f, (track.time - from.at) / (to.at - from.at))) : 1;
      for (std::uint8_t i = 0; i < moved.count; ++i)
        pose[moved.first + i] = from.values[i] + (to.values[i] - from.values[i]) * share;
    }
  if (track.blend <= 0) return;
  const float left = track.blend / BLEND;
  for (std::size_t i = 0; i < track.pose.size(); ++i)
    for (int k = 0; k < ClipPose::COUNT; ++k) track.pose[i][k] += (track.before[i][k] - track.pose[i][k]) * left;
}

void Clips::ShowPose() {
  _isChanged = false;
  for (Track& track : _tracks) FindPose(track);
  for (std::size_t i = 0; i < _parts.size(); ++i) {
    Part& part = _parts[i];
    if (!part.object) continue;
    ClipPose pose = _tracks[0].pose[i];
    if (_tracks[1].clip || _tracks[1].blend > 0) {
      const ClipPose& over = _tracks[1].pose[i];
      for (int k = 0; k < ClipPose::COUNT; ++k) pose[k] = ClipPose::IsAdded(k) ? pose[k] + over[k] : pose[k] * over[k];
    }
    const std::uint16_t moved = Bits(pose), written = moved | part.moved;
    part.moved = moved;
    if (!written) continue;
    const auto has = [written](int value) { return (written >> value & 1) != 0; };
    const Drawn& d = drawn[i];
    Object& o = *part.object;
    if (has(ClipPose::X) || has(ClipPose::Y)) o.position = d.position + glm::vec2(pose[ClipPose::X], pose[ClipPose::Y]);
    if (has(ClipPose::ScaleX) || has(ClipPose::ScaleY))
      o.scale = d.scale * glm::vec2(pose[ClipPose::ScaleX], pose[ClipPose::ScaleY]);
    if (has(ClipPose::Turn)) o.rotation = d.rotation + pose[ClipPose::Turn];
    if (has(ClipPose::Alpha)) o.alpha = d.alpha * pose[ClipPose::Alpha];
    if (!part.picture) continue;
    if (has(ClipPose::Flash)) part.picture->flash = d.flash + pose[ClipPose::Flash];
    if (has(ClipPose::Red) || has(ClipPose::Green) || has(ClipPose::Blue))
      part.picture->colour = {Channel(d.colour.r, pose[ClipPose::Red]), Channel(d.colour.g, pose[ClipPose::Green]),
                              Channel(d.colour.b, pose[ClipPose::Blue]), d.colour.a};
  }
  const bool hasPictures = std::any_of(_tracks.begin(), _tracks.end(),
                                       [](const Track& track) { return track.clip && !track.clip->pictures.empty(); });
  if (hasPictures || _hadPictures) ShowPictures();
  _hadPictures = hasPictures;
}

// A clip's picture before that of the skin, and that before the template's.
void Clips::ShowPictures() {
  for (std::size_t i = 0; i < _parts.size(); ++i) {
    if (!_parts[i].picture) continue;
    std::string_view sprite = _parts[i].sprite.empty() ? drawn[i].sprite : _parts[i].sprite;
    for (const Track& track : _tracks)
      if (track.clip)
        for (const Clip::Picture& picture : track.clip->pictures)
          if (picture.part == i && picture.from <= track.time) sprite = picture.sprite;
    _parts[i].picture->SetSprite(sprite);
  }
}

EXPORT_CLASS(Clips)
