#include "engine/Sound.h"

#include <cmath>
#include <mutex>
#include <set>

#include "engine/Log.h"
#include "engine/Loudspeaker.h"
#include "engine/Pack.h"
#include "engine/Recording.h"

namespace {
constexpr int GROUPS = 16, VOICES = 40;
constexpr float CLICK = .005f;                // seconds in which a voice starts or ends, or one would hear a click
constexpr float LOUDEST = .89f;               // many sounds together are turned down to this instead of being cut
constexpr float RELEASE = 4.f / Sound::RATE;  // how fast they come back
constexpr float UNDER = .5f;                  // music under a fanfare ...
constexpr float YIELD = 5.f / Sound::RATE;    // ... which takes a tenth of a second
constexpr float SILENT = 1e-4f;

struct Voice {
  const SoundSource* source;
  int group;
  bool isOwn = false;  // the clip of its source, not one on top of it
  bool loop = false;
  bool isTune = false;
  std::shared_ptr<const Recording> clip;
  std::size_t at = 0;          // in samples of the clip
  float volume = 1, own = 1;   // of the source, and its own
  float loud = 1, change = 0;  // comes and goes: 0 to 1, by so much a sample
  float under = 1, yield = 0;  // the same for music under a fanfare, and for what is held
  bool IsEnding() const { return change < 0; }
  bool IsSteady() const { return yield == 0 && (change == 0 || (change > 0 && loud >= 1)); }
  bool IsMusic() const { return isTune && isOwn; }
  bool IsFanfare() const { return isTune && !isOwn; }
};

struct Mixer {
  std::mutex guard;  // the device asks from a thread of its own
  std::vector<Voice> voices;
  std::vector<float> both;  // what is heard the same on both sides, as most
  std::array<float, GROUPS> gains;
  std::array<bool, GROUPS> held{};
  float turned = 1;  // down, where it would be too loud
  bool isHeard = false, isPaused = false;
  bool hasDevice = false;
  // By name, then by pitch. To find each sample anew between two others would cost a late battle more than all else
  // here.
  std::map<std::string, std::map<float, std::shared_ptr<const Recording>>, std::less<>> sounds;
  // While a player builds and fights in turn, two tunes do as well.
  std::array<std::pair<std::string, std::shared_ptr<const Recording>>, 2> tunes;
  std::set<SoundSource*> waiting;  // for a clip of their own that is still on its way
  Mixer() { gains.fill(1); }
};
Mixer& All() {
  static auto& mixer = *new Mixer;
  return mixer;
}

std::shared_ptr<const Recording> FindTune(std::string_view clip, bool isKept) {
  const std::span<const std::byte> ogg = GamePack().Find("music/" + std::string(clip));
  if (ogg.empty()) return {};
  if (!isKept) return std::make_shared<const Recording>(ogg);
  auto& tunes = All().tunes;
  if (tunes[0].first != clip) std::swap(tunes[0], tunes[1]);
  if (tunes[0].first != clip) tunes[0] = {std::string(clip), std::make_shared<const Recording>(ogg)};
  return tunes[0].second;
}

std::shared_ptr<const Recording> FindSound(std::string_view clip, float pitch) {
  auto found = All().sounds.find(clip);
  if (found == All().sounds.end()) {
    const std::span<const std::byte> ogg = GamePack().Find("sound/" + std::string(clip));
    found = All().sounds.emplace(clip, std::map{std::pair{1.f, std::make_shared<const Recording>(ogg)}}).first;
  }
  auto& usual = found->second[1];
  if (!usual->IsWhole()) return usual;  // it plays already while it is decoded
  auto& wanted = found->second[pitch];
  if (!wanted) wanted = std::make_shared<const Recording>(*usual, pitch);
  return wanted;
}

void End(Voice& voice, float seconds) {
  const float change = -1 / (std::max(seconds, CLICK) * Sound::RATE);
  if (!voice.IsEnding() || change < voice.change) voice.change = change;
}

void AddPart(const Voice& voice, float level, const std::int16_t* samples, std::span<float> out, std::size_t sides) {
  const auto add = [&](auto loudAt) {
    for (std::size_t i = 0; i < out.size(); ++i) out[i] += static_cast<float>(samples[i]) * loudAt(i);
  };
  if (voice.IsSteady()) return add([loud = level * voice.loud * voice.under](std::size_t) { return loud; });
  add([&](std::size_t i) {
    const auto after = static_cast<float>(i / sides + 1);
    return level * std::clamp(voice.loud + voice.change * after, 0.f, 1.f) * (voice.under + voice.yield * after);
  });
}

// Adds a voice to what both ears hear, or to what each does. False once it is over.
bool Add(Voice& voice, std::span<float> both, std::span<float> stereo, float gain) {
  const Recording& clip = *voice.clip;
  const std::size_t sides = clip.IsStereo() ? 2 : 1;
  std::span<float> out = clip.IsStereo() ? stereo : both;
  const float level = gain * voice.volume * voice.own / 32768;
  while (!out.empty()) {
    if (voice.at >= clip.Length()) {
      if (!voice.loop || clip.Length() == 0) return false;
      voice.at = 0;
    }
    const std::size_t count = std::min(out.size() / sides, clip.Length() - voice.at);
    AddPart(voice, level, clip.From(voice.at, count), out.first(count * sides), sides);
    voice.at += count;
    voice.loud = std::clamp(voice.loud + voice.change * static_cast<float>(count), 0.f, 1.f);
    voice.under += voice.yield * static_cast<float>(count);
    if (voice.IsEnding() && voice.loud <= 0) return false;
    out = out.subspan(count * sides);
  }
  return true;
}
}  // namespace

void Sound::Mix(std::span<float> stereo) {
  Mixer& mixer = All();
  std::scoped_lock lock(mixer.guard);
  std::fill(stereo.begin(), stereo.end(), 0.f);
  mixer.both.assign(stereo.size() / 2, 0);
  const bool hasFanfare = std::any_of(mixer.voices.begin(), mixer.voices.end(),
                                      [](const Voice& voice) { return voice.IsFanfare() && !voice.IsEnding(); });
  const float count = static_cast<float>(stereo.size()) / 2;
  std::erase_if(mixer.voices, [&](Voice& voice) {
    const auto group = static_cast<std::size_t>(voice.group);
    if (mixer.held[group] && voice.under < SILENT) return voice.IsEnding();
    const float wanted = mixer.held[group] ? 0 : voice.IsMusic() && hasFanfare ? UNDER : 1;
    voice.yield = std::clamp((wanted - voice.under) / count, -YIELD, YIELD);
    return !Add(voice, mixer.both, stereo, mixer.gains[group]);
  });
  for (std::size_t i = 0; i < stereo.size(); ++i) stereo[i] += mixer.both[i / 2];
  if (mixer.turned == 1 && std::all_of(stereo.begin(), stereo.end(), [](float v) { return std::abs(v) <= LOUDEST; }))
    return;
  for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
    const float peak = std::max(std::abs(stereo[i]), std::abs(stereo[i + 1])) * mixer.turned;
    mixer.turned = peak > LOUDEST ? mixer.turned * LOUDEST / peak : std::min(1.f, mixer.turned + RELEASE);
    stereo[i] *= mixer.turned;
    stereo[i + 1] *= mixer.turned;
  }
}

std::string Sound::Open() {
  Mixer& mixer = All();
  if (mixer.hasDevice) return {};
  const std::string problem = Loudspeaker::Open(RATE, Mix);
  mixer.isHeard = mixer.hasDevice = problem.empty();
  return problem.empty() ? "" : fmt::format("the game is silent: {}", problem);
}
void Sound::ListenOnly() { All().isHeard = true; }

static void CloseDevice() {
  if (std::exchange(All().hasDevice, false)) Loudspeaker::Close();
}
void Sound::Close() {
  CloseDevice();
  All().isHeard = All().isPaused = false;
  All().voices.clear();
  All().held = {};
  // What is still being decoded reads from the pack, in place of which somebody may open another.
  All().tunes = {};
  All().sounds.clear();
}

// One that is only paused goes on asking for silence, twenty times a second.
void Sound::SetPaused(bool paused) {
  Mixer& mixer = All();
  if (paused == mixer.isPaused || (paused && !mixer.hasDevice)) return;
  mixer.isPaused = paused;
  if (paused) {
    CloseDevice();
    for (Voice& voice : mixer.voices) voice.under = 0;  // it comes back softly
    mixer.tunes[1] = {};                                // up to 18 MB: phones end first what takes most of their memory
  } else if (std::string problem = Open(); !problem.empty()) {
    Log::Info("{0}", problem);
  }
}

static bool IsComing(std::string_view clip) {
  return GamePack().IsComing("sound/" + std::string(clip)) || GamePack().IsComing("music/" + std::string(clip));
}
bool Sound::Has(std::string_view clip) {
  return GamePack().Contains("sound/" + std::string(clip)) || GamePack().Contains("music/" + std::string(clip)) ||
         IsComing(clip);
}
void Sound::PlayWhatCame() {
  constexpr float FADE = 1;
  for (SoundSource* source : std::exchange(All().waiting, {}))
    source->Play(std::string(source->_clip), source->_loop, FADE);
}
void Sound::SetGain(int group, float decibels) {
  std::scoped_lock lock(All().guard);
  All().gains[static_cast<std::size_t>(group)] = std::pow(10.f, decibels / 20);
}
void Sound::SetHeld(int group, bool held) {
  bool& isHeld = All().held[static_cast<std::size_t>(group)];
  if (held == isHeld) return;  // as in most frames: they need not wait for the device
  std::scoped_lock lock(All().guard);
  isHeld = held;
}

// ---- sources
namespace {
// Nothing without such a clip; says so once.
bool Load(std::string_view clip, Voice& voice, float pitch = 1) {
  if (IsComing(clip)) return false;
  voice.clip = FindTune(clip, voice.isOwn);
  voice.isTune = voice.clip != nullptr;
  if (!voice.clip) voice.clip = FindSound(clip, pitch);
  if (voice.clip->Length() > 0) return true;
  static std::set<std::string, std::less<>> missed;
  if (missed.emplace(clip).second) Log::Warn("there is no sound \"{0}\"", clip);
  return false;
}

void Begin(Voice voice) {
  Mixer& mixer = All();
  std::scoped_lock lock(mixer.guard);
  if (mixer.voices.size() >= VOICES) {  // the oldest that nobody holds gives way
    auto oldest = std::find_if(mixer.voices.begin(), mixer.voices.end(),
                               [](const Voice& v) { return !v.isOwn && !v.IsEnding(); });
    if (oldest != mixer.voices.end()) End(*oldest, CLICK);
  }
  if (mixer.held[static_cast<std::size_t>(voice.group)]) voice.under = 0;
  mixer.voices.push_back(std::move(voice));
}

template <class F>
void ForVoices(const SoundSource* source, F work) {
  Mixer& mixer = All();
  std::scoped_lock lock(mixer.guard);
  for (Voice& voice : mixer.voices)
    if (voice.source == source) work(voice);
}
}  // namespace

SoundSource::SoundSource(int group) : _group(group) {}
SoundSource::~SoundSource() { Stop(); }

void SoundSource::Play(std::string_view clip, bool loop, float fade, long from) {
  ForVoices(this, [fade](Voice& voice) {
    if (voice.isOwn) End(voice, fade);
  });
  _clip = clip;
  _loop = loop;
  All().waiting.erase(this);
  if (!_isEnabled || !All().isHeard || clip.empty()) return;
  if (IsComing(clip)) return void(All().waiting.insert(this));
  Voice voice{.source = this, .group = _group, .isOwn = true, .loop = loop, .volume = _volume};
  if (fade > 0) voice.loud = 0, voice.change = 1 / (fade * Sound::RATE);
  if (!Load(clip, voice)) return;
  voice.at = static_cast<std::size_t>(std::max(0l, from));
  Begin(std::move(voice));
}

void SoundSource::Stop(float fade) {
  ForVoices(this, [fade](Voice& voice) { End(voice, fade); });
  All().waiting.erase(this);
  _clip.clear();
}

bool SoundSource::IsPlaying() const {
  if (!All().isHeard) return _loop && _isEnabled && !_clip.empty();
  bool isPlaying = false;
  ForVoices(this, [&](const Voice& voice) { isPlaying |= voice.isOwn && !voice.IsEnding(); });
  return isPlaying;
}

long SoundSource::Place() const {
  long place = 0;
  ForVoices(this, [&](const Voice& voice) {
    if (voice.IsMusic() && !voice.IsEnding()) place = static_cast<long>(voice.at);
  });
  return place;
}

void SoundSource::PlayOnce(std::string_view clip, float volume, float pitch) {
  if (!_isEnabled || !All().isHeard) return;
  Voice voice{.source = this, .group = _group, .volume = _volume, .own = volume};
  if (Load(clip, voice, pitch)) Begin(std::move(voice));
}

void SoundSource::SetVolume(float volume) {
  _volume = volume;
  ForVoices(this, [volume](Voice& voice) {
    if (!voice.IsEnding()) voice.volume = volume;
  });
}

void SoundSource::SetEnabled(bool on) {
  if (on == _isEnabled) return;
  _isEnabled = on;
  if (on)
    Play(std::string(_clip), _loop);
  else
    ForVoices(this, [](Voice& voice) { End(voice, CLICK); });
}
