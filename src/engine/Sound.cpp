#include "engine/Sound.h"

#include <SDL.h>
#include <vorbis/vorbisfile.h>

#include <cmath>
#include <cstring>
#include <mutex>
#include <set>

#include "engine/Log.h"
#include "engine/Pack.h"

namespace {
constexpr int GROUPS = 16, VOICES = 40;
constexpr float CLICK = .005f;                // seconds in which a voice starts or ends, or one would hear a click
constexpr float LOUDEST = .89f;               // many sounds together are turned down to this instead of being cut
constexpr float RELEASE = 4.f / Sound::RATE;  // how fast they come back

// An Ogg file in memory.
class Reader {
 public:
  explicit Reader(std::span<const std::byte> bytes) : _bytes(bytes) {
    const ov_callbacks calls{Read, Seek, nullptr, Tell};
    _isOpen = !bytes.empty() && ov_open_callbacks(this, &_file, nullptr, 0, calls) == 0;
  }
  ~Reader() {
    if (_isOpen) ov_clear(&_file);
  }
  Reader(const Reader&) = delete;

  int Channels() { return _isOpen ? ov_info(&_file, -1)->channels : 0; }
  // Fills with samples from the present place, channel after channel in turn; answers how many pairs.
  std::size_t Next(std::span<float> stereo) {
    float** channels = nullptr;
    int part = 0;
    const long count = _isOpen ? ov_read_float(&_file, &channels, static_cast<int>(stereo.size() / 2), &part) : 0;
    for (long i = 0; i < count; ++i) {
      stereo[static_cast<std::size_t>(i) * 2] = channels[0][i];
      stereo[static_cast<std::size_t>(i) * 2 + 1] = channels[Channels() > 1 ? 1 : 0][i];
    }
    return static_cast<std::size_t>(std::max(count, 0l));
  }
  void Restart() {
    if (_isOpen) ov_pcm_seek(&_file, 0);
  }

 private:
  static std::size_t Read(void* to, std::size_t size, std::size_t count, void* self) {
    Reader& r = *static_cast<Reader*>(self);
    const std::size_t wanted = std::min(size * count, r._bytes.size() - r._at);
    std::memcpy(to, r._bytes.data() + r._at, wanted);
    r._at += wanted;
    return size ? wanted / size : 0;
  }
  static int Seek(void* self, ogg_int64_t offset, int from) {
    Reader& r = *static_cast<Reader*>(self);
    const auto size = static_cast<ogg_int64_t>(r._bytes.size());
    const ogg_int64_t at = offset + (from == SEEK_SET ? 0 : from == SEEK_CUR ? static_cast<ogg_int64_t>(r._at) : size);
    if (at < 0 || at > size) return -1;
    r._at = static_cast<std::size_t>(at);
    return 0;
  }
  static long Tell(void* self) { return static_cast<long>(static_cast<Reader*>(self)->_at); }

  std::span<const std::byte> _bytes;
  std::size_t _at = 0;
  OggVorbis_File _file{};
  bool _isOpen = false;
};

using Samples = std::vector<float>;  // of one ear: effects have no sides

struct Voice {
  const SoundSource* source;
  int group;
  bool isOwn = false;  // the clip of its source, not one on top of it
  bool loop = false;
  std::shared_ptr<const Samples> samples;  // or
  std::unique_ptr<Reader> stream;
  double at = 0, step = 1;
  float volume = 1, own = 1;   // of the source, and its own
  float loud = 1, change = 0;  // comes and goes: 0 to 1, by so much a sample
  bool IsEnding() const { return change < 0; }
};

struct Mixer {
  std::mutex guard;  // the device asks from a thread of its own
  std::vector<Voice> voices;
  std::array<float, GROUPS> gains;
  float turned = 1;  // down, where it would be too loud
  bool isHeard = false;
  SDL_AudioDeviceID device = 0;
  std::map<std::string, std::shared_ptr<const Samples>, std::less<>> decoded;
  Mixer() { gains.fill(1); }
};
Mixer& All() {
  static auto& mixer = *new Mixer;
  return mixer;
}

std::shared_ptr<const Samples> Decode(std::string_view clip) {
  auto& decoded = All().decoded;
  if (auto found = decoded.find(clip); found != decoded.end()) return found->second;
  Reader reader(GamePack().Find("sound/" + std::string(clip)));
  auto samples = std::make_shared<Samples>();
  std::array<float, 4096> part;
  while (const std::size_t count = reader.Next(part))
    for (std::size_t i = 0; i < count; ++i) samples->push_back(part[i * 2]);
  return decoded.emplace(clip, std::move(samples)).first->second;
}

void End(Voice& voice, float seconds) {
  const float change = -1 / (std::max(seconds, CLICK) * Sound::RATE);
  if (!voice.IsEnding() || change < voice.change) voice.change = change;
}

// Adds a voice to what is heard. False once it is over.
bool Add(Voice& voice, std::span<float> out, float gain) {
  static std::vector<float> part;  // of a stream
  const std::size_t count = out.size() / 2;
  if (voice.stream) {
    part.assign(out.size(), 0);
    std::size_t filled = 0;
    while (filled < count) {
      std::size_t got = voice.stream->Next(std::span(part).subspan(filled * 2));
      if (got == 0) {
        if (!voice.loop) break;
        voice.stream->Restart();
        got = voice.stream->Next(std::span(part).subspan(filled * 2));
        if (got == 0) return false;  // damaged
      }
      filled += got;
    }
    if (filled == 0) return false;
  }
  for (std::size_t i = 0; i < count; ++i) {
    voice.loud = std::clamp(voice.loud + voice.change, 0.f, 1.f);
    if (voice.IsEnding() && voice.loud <= 0) return false;
    const float level = gain * voice.volume * voice.own * voice.loud;
    if (voice.stream) {
      out[i * 2] += part[i * 2] * level;
      out[i * 2 + 1] += part[i * 2 + 1] * level;
      continue;
    }
    const Samples& samples = *voice.samples;
    auto from = static_cast<std::size_t>(voice.at);
    if (from >= samples.size()) {
      if (!voice.loop || samples.empty()) return false;
      voice.at -= static_cast<double>(samples.size());
      from = static_cast<std::size_t>(voice.at);
    }
    const std::size_t next = from + 1 < samples.size() ? from + 1 : voice.loop ? 0 : from;
    const auto share = static_cast<float>(voice.at - static_cast<double>(from));
    const float value = (samples[from] + (samples[next] - samples[from]) * share) * level;
    out[i * 2] += value;
    out[i * 2 + 1] += value;
    voice.at += voice.step;
  }
  return true;
}
}  // namespace

void Sound::Mix(std::span<float> stereo) {
  Mixer& mixer = All();
  std::scoped_lock lock(mixer.guard);
  std::fill(stereo.begin(), stereo.end(), 0.f);
  std::erase_if(mixer.voices,
                [&](Voice& voice) { return !Add(voice, stereo, mixer.gains[static_cast<std::size_t>(voice.group)]); });
  for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
    const float peak = std::max(std::abs(stereo[i]), std::abs(stereo[i + 1])) * mixer.turned;
    mixer.turned = peak > LOUDEST ? mixer.turned * LOUDEST / peak : std::min(1.f, mixer.turned + RELEASE);
    stereo[i] *= mixer.turned;
    stereo[i + 1] *= mixer.turned;
  }
}

std::string Sound::Open() {
  Mixer& mixer = All();
  if (mixer.device) return {};
  const auto ask = [](void*, Uint8* bytes, int size) {
    Mix({reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
  };
  const SDL_AudioSpec wanted{.freq = RATE, .format = AUDIO_F32SYS, .channels = 2, .samples = 1024, .callback = ask};
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) mixer.device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!mixer.device) return fmt::format("the game is silent: {}", SDL_GetError());
  mixer.isHeard = true;
  SetPaused(false);
  return {};
}
void Sound::ListenOnly() { All().isHeard = true; }
void Sound::Close() {
  Mixer& mixer = All();
  if (mixer.device) SDL_CloseAudioDevice(mixer.device);
  mixer.device = 0;
  mixer.isHeard = false;
  mixer.voices.clear();
}
void Sound::SetPaused(bool paused) {
  if (All().device) SDL_PauseAudioDevice(All().device, paused);
}

bool Sound::Has(std::string_view clip) {
  return GamePack().Contains("sound/" + std::string(clip)) || GamePack().Contains("music/" + std::string(clip));
}
void Sound::SetGain(int group, float decibels) {
  std::scoped_lock lock(All().guard);
  All().gains[static_cast<std::size_t>(group)] = std::pow(10.f, decibels / 20);
}

// ---- sources
namespace {
// Nothing without such a clip; says so once.
bool Load(std::string_view clip, Voice& voice) {
  const std::span<const std::byte> music = GamePack().Find("music/" + std::string(clip));
  if (!music.empty())
    voice.stream = std::make_unique<Reader>(music);
  else
    voice.samples = Decode(clip);
  if (voice.stream || !voice.samples->empty()) return true;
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

void SoundSource::Play(std::string_view clip, bool loop, float fade) {
  ForVoices(this, [fade](Voice& voice) {
    if (voice.isOwn) End(voice, fade);
  });
  _clip = clip;
  _loop = loop;
  if (!_isEnabled || !All().isHeard || clip.empty()) return;
  Voice voice{.source = this, .group = _group, .isOwn = true, .loop = loop, .volume = _volume};
  if (fade > 0) voice.loud = 0, voice.change = 1 / (fade * Sound::RATE);
  if (Load(clip, voice)) Begin(std::move(voice));
}

void SoundSource::Stop(float fade) {
  ForVoices(this, [fade](Voice& voice) { End(voice, fade); });
  _clip.clear();
}

bool SoundSource::IsPlaying() const {
  if (!All().isHeard) return _loop && _isEnabled && !_clip.empty();
  bool isPlaying = false;
  ForVoices(this, [&](const Voice& voice) { isPlaying |= voice.isOwn && !voice.IsEnding(); });
  return isPlaying;
}

void SoundSource::PlayOnce(std::string_view clip, float volume, float pitch) {
  if (!_isEnabled || !All().isHeard) return;
  Voice voice{.source = this, .group = _group, .step = pitch, .volume = _volume, .own = volume};
  if (Load(clip, voice)) Begin(std::move(voice));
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
