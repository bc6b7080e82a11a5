#include "engine/Clips.h"

#include <cmath>
#include <set>

#include "engine/Fetch.h"
#include "engine/Image.h"
#include "engine/Random.h"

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
  _parts.resize(_family->parts.size());
  drawn.resize(_parts.size());
  sprites.resize(_parts.size());
  for (std::size_t i = 0; i < _parts.size(); ++i) {
    const std::string& name = _family->parts[i];
    Part& part = _parts[i];
    const Object* o = part.object = name == "self" ? object : object->FindBelow(name);
    if (!o) continue;
    part.picture = o->Get<PictureRenderer>();
    if (isCopy) {
      part.moved = (1 << ClipPose::COUNT) - 1;
      continue;
    }
    drawn[i] = {o->position, o->scale, o->rotation, o->alpha, 0, {}};
    if (!part.picture) continue;
    drawn[i].flash = part.picture->flash, drawn[i].colour = part.picture->colour;
    sprites[i] = part.picture->sprite;
  }
  for (Pose& pose : _before) pose.resize(_parts.size());
  if (!skin.empty()) SetSkin(skin);
}

void Clips::OnEnabled() {
  if (!play.empty()) Play(play, loop, false);
}

void Clips::SetSkin(std::string_view name) {
  if (!_family) return;
  _skin = _family->FindSkin(name);
  if (!_skin && !name.empty()) Log::Warn("{}: \"{}\" have no skin \"{}\"", object->Path(), clips, name);
  skin = name;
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
// `shown` is the track as it was when its pose was last shown.
void Clips::Begin(int track, std::string_view clip, bool isLoop, bool blend, const Track& shown) {
  const auto index = static_cast<std::size_t>(track);
  if (shown.isShown) {
    static Pose pose;
    FindPose(shown, _before[index], pose);
    std::swap(_before[index], pose);
  }
  Track& t = _tracks[index];
  _names[index] = clip;
  t.blend = blend ? BLEND : 0;
  t.clip = _family ? _family->Find(clip) : nullptr;
  t.loop = isLoop;
  t.isOver = !t.clip;
  t.tells = !clip.empty();
  t.isShown = false;
  t.time = t.clip && t.clip->apart && isLoop ? _apart * t.clip->length : 0;
  t.since = 0;
  ++t.number;
  _isChanged = true;
  _isAlone = false;
  static std::set<std::string, std::less<>> missed;
  if (_family && !t.clip && !clip.empty() && missed.insert(fmt::format("{} {}", clips, clip)).second)
    Log::Warn("{}: \"{}\" have no clip \"{}\"", object->Path(), clips, clip);
}

void Clips::Play(std::string_view clip, bool isLoop, bool blend, int track) {
  std::erase_if(_next, [track](const Next& next) { return next.track == track; });
  Begin(track, clip, isLoop, blend, Track(_tracks[static_cast<std::size_t>(track)]));
}
void Clips::Keep(std::string_view clip) {
  if (Current() != clip) Play(clip, true);
}
void Clips::Then(std::string_view clip, bool isLoop, float delay, int track) {
  _next.push_back({track, std::string(clip), isLoop, delay});
}
void Clips::Restart() { Play(std::string(Current()), IsLooping(), false); }
void Clips::Finish() {
  Track& track = _tracks[0];
  if (track.isOver) return;
  std::erase_if(_next, [](const Next& next) { return next.track == 0; });
  track.loop = false;
  track.time = track.clip->length;
  Step(0, 0);
  ShowPose();
}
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
  for (int track = 0; track < static_cast<int>(_tracks.size()); ++track) Step(track, seconds);
  if (_isChanged) ShowPose();
}

void Clips::Step(int index, float seconds) {
  Track& track = _tracks[static_cast<std::size_t>(index)];
  const float played = seconds * std::max(0.f, speed);
  track.since += played;
  if (track.isOver && !track.tells && track.blend <= 0 && _next.empty()) return;  // as the second one of most actors
  const Track shown = track;
  if (track.blend > 0) {
    _isChanged = true;
    track.blend = std::max(0.f, track.blend - seconds);
  }
  if (!track.isOver) {
    _isChanged |= played > 0;
    const Clip& clip = *track.clip;
    track.time += clip.stride > 0 && pace > 0 ? played * pace * clip.length / clip.stride : played;
    if (track.time >= clip.length) {
      const auto next = FindNext(index);
      track.isOver = !track.loop || (next != _next.end() && next->delay <= 0);
      track.time = track.isOver || clip.length <= 0 ? clip.length : std::fmod(track.time, clip.length);
    }
  }
  if ((track.isOver && track.tells) || !_next.empty()) GoOn(index, shown);
}

std::vector<Clips::Next>::iterator Clips::FindNext(int track) {
  return std::find_if(_next.begin(), _next.end(), [track](const Next& next) { return next.track == track; });
}

void Clips::GoOn(int index, const Track& shown) {
  Track& track = _tracks[static_cast<std::size_t>(index)];
  const bool isOver = track.isOver && track.tells;
  const std::string over = isOver ? _names[static_cast<std::size_t>(index)] : std::string();
  if (isOver) track.tells = false;
  const auto next = FindNext(index);
  if (next != _next.end() && (next->delay > 0 ? track.since >= next->delay : track.isOver)) {
    const Next begins = std::move(*next);
    _next.erase(next);
    Begin(index, begins.clip, begins.loop, true, shown);
  }
  if (isOver) ended(over);
}

// ---- poses
void Clips::FindPose(const Track& track, const Pose& before, Pose& pose) const {
  pose.assign(_parts.size(), ClipPose());
  if (track.clip)
    track.clip->ForParts(track.time, [&](Clip::Moved moved, const ClipPose& at) { pose[moved.part] = at; });
  if (track.blend <= 0) return;
  const float left = track.blend / BLEND;
  for (std::size_t i = 0; i < pose.size(); ++i)
    for (int k = 0; k < ClipPose::COUNT; ++k) pose[i][k] += (before[i][k] - pose[i][k]) * left;
}

void Clips::ShowPose() {
  _isChanged = false;
  const Track& first = _tracks[0];
  if (_isAlone)
    return first.clip->ForParts(first.time, [this](Clip::Moved moved, const ClipPose& pose) {
      ShowPart(_parts[moved.part], drawn[moved.part], pose, moved.values);
    });
  static std::array<Pose, 2> poses;
  const Track& second = _tracks[1];
  const bool hasSecond = (second.clip && !(second.isOver && second.clip->returns)) || second.blend > 0;
  for (std::size_t i = 0; i < _tracks.size(); ++i) {
    if (i == 0 || hasSecond) FindPose(_tracks[i], _before[i], poses[i]);
    _tracks[i].isShown = true;
  }
  for (std::size_t i = 0; i < _parts.size(); ++i) {
    ClipPose pose = poses[0][i];
    if (hasSecond) {
      const ClipPose& over = poses[1][i];
      for (int k = 0; k < ClipPose::COUNT; ++k) pose[k] = ClipPose::IsAdded(k) ? pose[k] + over[k] : pose[k] * over[k];
    }
    ShowPart(_parts[i], drawn[i], pose, Bits(pose));
  }
  const bool hasPictures = std::any_of(_tracks.begin(), _tracks.end(),
                                       [](const Track& track) { return track.clip && !track.clip->pictures.empty(); });
  if (hasPictures || _hadPictures) ShowPictures();
  _hadPictures = hasPictures;
  _isAlone = first.clip && first.blend <= 0 && !hasSecond && !hasPictures;
}

void Clips::ShowPart(Part& part, const Drawn& d, const ClipPose& pose, std::uint16_t moved) {
  if (!part.object) return;
  const std::uint16_t written = moved | part.moved;
  part.moved = moved;
  if (!written) return;
  const auto has = [written](int value) { return (written >> value & 1) != 0; };
  Object& o = *part.object;
  if (has(ClipPose::X) || has(ClipPose::Y)) o.position = d.position + glm::vec2(pose[ClipPose::X], pose[ClipPose::Y]);
  if (has(ClipPose::ScaleX) || has(ClipPose::ScaleY))
    o.scale = d.scale * glm::vec2(pose[ClipPose::ScaleX], pose[ClipPose::ScaleY]);
  if (has(ClipPose::Turn)) o.rotation = d.rotation + pose[ClipPose::Turn];
  if (has(ClipPose::Alpha)) o.alpha = d.alpha * pose[ClipPose::Alpha];
  if (!part.picture) return;
  if (has(ClipPose::Flash)) part.picture->flash = d.flash + pose[ClipPose::Flash];
  if (has(ClipPose::Red) || has(ClipPose::Green) || has(ClipPose::Blue))
    part.picture->colour = {Channel(d.colour.r, pose[ClipPose::Red]), Channel(d.colour.g, pose[ClipPose::Green]),
                            Channel(d.colour.b, pose[ClipPose::Blue]), d.colour.a};
}

// A clip's picture before that of the skin, and that before the template's.
void Clips::ShowPictures() {
  for (std::size_t i = 0; i < _parts.size(); ++i) {
    if (!_parts[i].picture) continue;
    std::string_view sprite = sprites[i];
    if (_skin)
      for (const Clip::Picture& picture : _skin->pictures)
        if (picture.part == i) sprite = picture.sprite;
    for (const Track& track : _tracks)
      if (track.clip)
        for (const Clip::Picture& picture : track.clip->pictures)
          if (picture.part == i && picture.from <= track.time) sprite = picture.sprite;
    _parts[i].picture->SetSprite(sprite);
  }
}

EXPORT_CLASS(Clips)
