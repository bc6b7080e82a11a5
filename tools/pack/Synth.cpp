/*
 * Turns recipes into samples, brings sounds to a wanted loudness and encodes them as Ogg Vorbis.
 * Render makes one buffer, lets a Stroke for each repetition of a layer add itself to it, then
 * lays room and filters over the sum and closes a loop. Trim and Level treat the channels of a
 * sound together, so that these keep one length and their balance, and Encode relies on that one
 * length. Loudness measures filtered copies, using the same Filter that Render applies in place.
 */
#include "pack/Synth.h"

#include <vorbis/vorbisenc.h>

#include <numbers>

#include "engine/Random.h"

namespace Synth {
namespace {
constexpr float TURN = 2 * std::numbers::pi_v<float>, RATE_F = RATE;
constexpr float SILENT = 6.9f;  // a thousandth is left after that many times the decay

std::size_t Count(float seconds) { return static_cast<std::size_t>(std::max(0.f, seconds) * RATE_F); }

float Along(const std::vector<float>& values, float share) {
  const float place = std::clamp(share, 0.f, 1.f) * static_cast<float>(values.size() - 1);
  const auto from = std::min(static_cast<std::size_t>(place), values.size() - 1),
             to = std::min(from + 1, values.size() - 1);
  return values[from] * std::pow(values[to] / values[from], place - static_cast<float>(from));
}

// A resonance: lets through what lies around a pitch.
class Band {
 public:
  // The weights are worked out anew for each sample, so the pitch may glide. The clamp keeps w
  // below half a turn, where the sine is still positive; hz must be above 0, or the sine that
  // divides is 0. The last two inputs and outputs are kept between calls, so each signal needs a
  // Band of its own.
  float Next(float in, float hz, float octaves) {
    const float w = TURN * std::min(hz, RATE_F * .45f) / RATE_F;
    const float a = std::sin(w) * std::sinh(std::numbers::ln2_v<float> / 2 * octaves * w / std::sin(w));
    const float out = (a * (in - _in2) + 2 * std::cos(w) * _out1 - (1 - a) * _out2) / (1 + a);
    _in2 = std::exchange(_in1, in);
    _out2 = std::exchange(_out1, out);
    return out;
  }

 private:
  float _in1 = 0, _in2 = 0, _out1 = 0, _out2 = 0;
};

struct Partial {
  float pitch, volume, seconds;  // shares of the layer's
};
// Wood at 440 Hz has its second partial at 2.57 * 440 = 1131 Hz, with .45 of the volume and half
// the duration.
std::span<const Partial> Partials(EKind kind) {
  static constexpr Partial WOOD[] = {{1, 1, 1}, {2.57f, .45f, .5f}, {4.95f, .25f, .28f}, {7.9f, .12f, .16f}};
  static constexpr Partial GLASS[] = {
      {1, 1, 1}, {2.32f, .5f, .7f}, {4.25f, .32f, .5f}, {6.63f, .2f, .35f}, {9.38f, .1f, .2f}};
  static constexpr Partial BELL[] = {{.5f, .25f, 1.2f},   {1, 1, 1},          {1.19f, .3f, .8f},   {2, .55f, .6f},
                                     {2.74f, .25f, .45f}, {3.01f, .22f, .4f}, {4.17f, .14f, .25f}, {5.43f, .08f, .18f}};
  static constexpr Partial TIN[] = {{1, .8f, 1},       {1.47f, .7f, .8f}, {2.09f, .8f, .7f}, {2.56f, .5f, .55f},
                                    {3.14f, .5f, .5f}, {4.07f, .4f, .4f}, {5.2f, .3f, .3f},  {6.63f, .2f, .2f}};
  switch (kind) {
    case EKind::Wood: return WOOD;
    case EKind::Glass: return GLASS;
    case EKind::Bell: return BELL;
    default: return TIN;
  }
}

// The phase is a share of one turn and must lie from 0 up to 1, as only the sine repeats by itself
// beyond that.
float Wave(EWave wave, float phase) {
  switch (wave) {
    case EWave::Sine: return std::sin(TURN * phase);
    case EWave::Triangle: return 1 - 4 * std::abs(phase - .5f);
    case EWave::Saw: return 2 * phase - 1;
    default: return phase < .5f ? 1.f : -1.f;
  }
}

// One stroke of a layer, added to what sounds already.
class Stroke {
 public:
  Stroke(std::span<float> out, const Layer& layer, float pitch, Random& chance)
      : _out(out), _layer(layer), _pitch(pitch), _chance(chance) {}

  void Add() {
    switch (_layer.kind) {
      case EKind::Tone: return AddTone();
      case EKind::Noise: return AddNoise();
      case EKind::Drum: return AddDrum();
      case EKind::String: return AddString();
      default: return AddBody();
    }
  }

 private:
  static float Time(std::size_t i) { return static_cast<float>(i) / RATE_F; }
  // The vibrato swings in half tones, so a depth of 12 reaches an octave up and down. The result
  // is in hertz at sample i of this stroke, with the glide spread over the layer's seconds.
  float Hz(std::size_t i) const {
    const float bend = _layer.vibrato.y * std::sin(TURN * _layer.vibrato.x * Time(i));
    return _pitch * Along(_layer.hz, Time(i) / _layer.seconds) * std::exp2(bend / 12);
  }
  // The lower bound keeps an attack of 0 from dividing by 0.
  float Rise(std::size_t i) const { return std::min(1.f, Time(i) / std::max(_layer.attack, 1e-4f)); }
  float Fade(std::size_t i, float seconds) const { return Rise(i) * std::exp(-SILENT * Time(i) / seconds); }
  // Swells and ends on a curve instead of dying away at once.
  float Swell(std::size_t i) const {
    // Squared below: halfway through, a quarter of the volume is left.
    const float rest = _layer.steady ? 1 : 1 - Time(i) / _layer.seconds;
    return _layer.volume * Rise(i) * rest * rest;
  }
  float Noise() { return _chance.Float(-1, 1); }

  void AddTone() {
    float phase = 0;
    for (std::size_t i = 0; i < _out.size(); ++i) {
      // Adds up small steps instead of multiplying pitch by time, so that the wave has no jumps
      // while the pitch glides. The wrap keeps the phase where Wave needs it.
      phase += Hz(i) / RATE_F;
      phase -= std::floor(phase);
      _out[i] += Wave(_layer.wave, phase) * Swell(i);
    }
  }

  void AddNoise() {
    Band first, second;
    for (std::size_t i = 0; i < _out.size(); ++i)
      _out[i] += 2.5f * second.Next(first.Next(Noise(), Hz(i), _layer.width), Hz(i), _layer.width) * Swell(i);
  }

  void AddDrum() {
    float phase = 0;
    Band skin;
    for (std::size_t i = 0; i < _out.size(); ++i) {
      // The pitch starts at 2.2 times its value and falls at once: after 1/45 of a second it is 1
      // + 1.2 * .37 = 1.44 times.
      phase += Hz(i) * (1 + 1.2f * std::exp(-Time(i) * 45)) / RATE_F;
      // The knock of the stick is noise around six times the pitch. It is gone long before the
      // skin is, and a soft of 1 silences it.
      const float stick = skin.Next(Noise(), Hz(i) * 6, 2) * std::exp(-Time(i) * 90) * (1 - _layer.soft) * 2;
      _out[i] += _layer.volume * (std::sin(TURN * phase) + stick) * Fade(i, _layer.seconds);
    }
  }

  // A pluck that runs up and down a line and loses its edges.
  void AddString() {
    // One round of the line is one period: 440 Hz gives 44100 / 440 = 100 samples. The length is
    // fixed at the start, so glide and vibrato do not move a string.
    std::vector<float> line(std::max<std::size_t>(2, static_cast<std::size_t>(RATE_F / Hz(0))));
    for (float& value : line) value = Noise();
    for (int pass = 0; pass < 4; ++pass) {  // round and round, so that the line has no joint
      float last = line.back();
      for (float& value : line) value = last += (value - last) * (1 - .9f * _layer.soft);
    }
    // The string makes seconds * Hz(0) rounds, and the losses of all of them multiply to a
    // thousandth.
    const float kept = std::exp(-SILENT / (_layer.seconds * Hz(0)));
    for (std::size_t i = 0; i < _out.size(); ++i) {
      float& value = line[i % line.size()];
      _out[i] += 1.6f * _layer.volume * value * Rise(i);
      // Each sample is averaged with its neighbour after it was heard, which wears down the high
      // partials faster than the low ones.
      value = kept * .5f * (value + line[(i + 1) % line.size()]);
    }
  }

  // Something that is struck and rings with all its partials.
  void AddBody() {
    // A soft stick weakens the higher partials most: at soft 1, wood's 2.57 keeps exp(-1.6 * 1.57)
    // = .08 of its volume, while those at or below the pitch keep all.
    for (const Partial& partial : Partials(_layer.kind)) {
      const float volume =
          _layer.volume * partial.volume * std::exp(-_layer.soft * 1.6f * std::max(0.f, partial.pitch - 1));
      float phase = 0;
      for (std::size_t i = 0; i < _out.size(); ++i) {
        phase += Hz(i) * partial.pitch / RATE_F;
        // Above half the sample rate a partial would fold back as a false lower tone, so it is
        // silent near there. Its phase runs on and it can return smoothly.
        if (Hz(i) * partial.pitch < RATE_F * .45f)
          _out[i] += volume * std::sin(TURN * phase) * Fade(i, _layer.seconds * partial.seconds);
      }
    }
  }

  std::span<float> _out;
  const Layer& _layer;
  float _pitch;
  Random& _chance;
};

// A small wooden room: echoes that come back duller each time.
void AddRoom(Samples& sound, float share) {
  if (share <= 0) return;
  // All four delay lines are fed from this copy, so that none echoes what another has already
  // added.
  const Samples dry = sound;
  for (int delay : {1117, 1381, 1621, 1871}) {
    Samples line(static_cast<std::size_t>(delay));
    float dull = 0;
    for (std::size_t i = 0; i < dry.size(); ++i) {
      // Holds what was put in one line length ago; it must be heard before it is overwritten. Only
      // .72 of it goes round again, so the echoes die out.
      float& back = line[i % line.size()];
      dull += (back - dull) * .45f;
      sound[i] += back * share * .5f;
      back = dry[i] + dull * .72f;
    }
  }
}

// Two poles above which less and less passes, or below which if `high`.
void Filter(Samples& sound, float hz, bool high) {
  const float w = TURN * hz / RATE_F, a = std::sin(w) / 1.4142f, c = std::cos(w);
  const float b1 = high ? -(1 + c) : 1 - c, b0 = std::abs(b1) / 2;
  float in1 = 0, in2 = 0, out1 = 0, out2 = 0;
  for (float& value : sound) {
    const float out = (b0 * value + b1 * in1 + b0 * in2 + 2 * c * out1 - (1 - a) * out2) / (1 + a);
    in2 = std::exchange(in1, value);
    out2 = std::exchange(out1, out);
    value = out;
  }
}
}  // namespace

Samples Render(const Recipe& recipe) {
  constexpr float TAIL = .35f, JOINT = .25f;  // seconds: of the room, and of a loop's end that lies over its start
  float length = 0;
  for (const Layer& l : recipe.layers)
    length = std::max(length, l.at + l.every * static_cast<float>(l.times - 1) + l.seconds);
  Samples sound(Count(length + (recipe.room > 0 ? TAIL : 0)) + 1);
  // Shared by all strokes, so that repeated ones do not get the same noise.
  Random chance(7);
  for (const Layer& layer : recipe.layers)
    for (int i = 0; i < layer.times; ++i) {
      const std::span<float> rest = std::span(sound).subspan(Count(layer.at + layer.every * static_cast<float>(i)));
      // A step of 2 raises the third stroke by 4 half tones, to 1.26 times the pitch.
      const float pitch = std::exp2(layer.step * static_cast<float>(i) / 12);
      Stroke(rest.first(std::min(Count(layer.seconds), rest.size())), layer, pitch, chance).Add();
    }
  AddRoom(sound, recipe.room);
  Filter(sound, recipe.cut, false);
  Filter(sound, 60, true);  // what no phone can play only takes away from the rest
  if (recipe.loop) {
    sound.resize(Count(length));
    // A second of sound has a joint of 11025 samples and comes out .75 seconds long. As the joint
    // is at most half, the end is read before anything could overwrite it.
    const std::size_t joint = std::min(Count(JOINT), sound.size() / 2), rest = sound.size() - joint;
    for (std::size_t i = 0; i < joint; ++i) {
      // The first sample becomes the one that followed the last one kept, so the loop runs on
      // without a click. The roots keep the summed power even.
      const float share = static_cast<float>(i) / static_cast<float>(joint);
      sound[i] = sound[i] * std::sqrt(share) + sound[rest + i] * std::sqrt(1 - share);
    }
    sound.resize(rest);
  }
  return sound;
}

void Trim(std::vector<Samples>& channels) {
  constexpr float FADE = .1f;  // seconds
  float most = 0;
  for (const Samples& channel : channels)
    for (float value : channel) most = std::max(most, std::abs(value));
  // One end for all channels, set by the last sample of any of them above 1/250 of the peak.
  // Silence leaves them empty.
  std::size_t end = 0;
  for (const Samples& channel : channels)
    for (std::size_t i = end; i < channel.size(); ++i)
      if (std::abs(channel[i]) > most * 4e-3f) end = i + 1;
  for (Samples& channel : channels) {
    channel.resize(end);
    for (std::size_t i = 0, n = std::min(Count(FADE), end); i < n; ++i)
      channel[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(n);
  }
}

float Loudness(const std::vector<Samples>& channels, float seconds) {
  // Must be at least one sample, as the sum is divided by it. A sound shorter than the window
  // counts as if followed by silence.
  const std::size_t window = Count(seconds);
  std::vector<double> energy;
  for (Samples heard : channels) {
    Filter(heard, 120, true);  // the ear hardly hears the depths, and likes what lies above 2000
    Samples bright = heard;
    Filter(bright, 2000, true);
    energy.resize(heard.size());
    for (std::size_t i = 0; i < heard.size(); ++i) energy[i] += std::pow(heard[i] + .5 * bright[i], 2);
  }
  double sum = 0, most = 0;
  for (std::size_t i = 0; i < energy.size(); ++i) {
    sum += energy[i] - (i >= window ? energy[i - window] : 0);
    most = std::max(most, sum);
  }
  // The small addend turns silence into -120 decibels instead of minus infinity.
  return static_cast<float>(10 * std::log10(most / static_cast<double>(window) + 1e-12));
}

void Level(std::vector<Samples>& channels, float loudness, float seconds) {
  constexpr float LIMIT = .89f;
  float gain = std::pow(10.f, (loudness - Loudness(channels, seconds)) / 20);
  for (Samples& channel : channels)
    for (float& value : channel) {  // above half the limit it bends, and never goes over
      // The curve leaves the bend with slope 1, so there is no kink: a size of .89 becomes .445 +
      // .445 * tanh(1) = .78.
      const float size = std::abs(value * gain), half = LIMIT / 2;
      value = std::copysign(size <= half ? size : half + half * std::tanh((size - half) / half), value);
    }
}

// Needs at least one channel, and all as long as the first.
std::vector<std::byte> Encode(const std::vector<Samples>& channels, float quality) {
  std::vector<std::byte> out;
  vorbis_info info;
  vorbis_info_init(&info);
  vorbis_encode_init_vbr(&info, static_cast<long>(channels.size()), RATE, quality);
  vorbis_comment comment;
  vorbis_comment_init(&comment);
  vorbis_dsp_state state;
  vorbis_analysis_init(&state, &info);
  vorbis_block block;
  vorbis_block_init(&state, &block);
  ogg_stream_state stream;
  ogg_stream_init(&stream, 1);

  ogg_page page;
  const auto write = [&](auto next) {
    // A page points into memory of the stream that the next call may reuse, so it is copied at
    // once.
    while (next(&stream, &page)) {
      const auto* header = reinterpret_cast<const std::byte*>(page.header);
      const auto* body = reinterpret_cast<const std::byte*>(page.body);
      out.insert(out.end(), header, header + page.header_len);
      out.insert(out.end(), body, body + page.body_len);
    }
  };
  ogg_packet packets[3];
  vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
  for (ogg_packet& packet : packets) ogg_stream_packetin(&stream, &packet);
  // Flushed so that the sound starts on a new page, as Ogg Vorbis demands.
  write(ogg_stream_flush);

  constexpr std::size_t PART = 4096;
  // 10000 samples go in as 4096, 4096, 1808 and 0; the pass with 0 has to run, since it makes the
  // encoder give out its rest.
  for (std::size_t from = 0, size = 1; size > 0; from += size) {
    size = std::min(PART, channels[0].size() - from);
    float** to = vorbis_analysis_buffer(&state, PART);
    for (std::size_t c = 0; c < channels.size(); ++c) std::copy_n(channels[c].data() + from, size, to[c]);
    vorbis_analysis_wrote(&state, static_cast<int>(size));  // 0 is the end
    while (vorbis_analysis_blockout(&state, &block) == 1) {
      vorbis_analysis(&block, nullptr);
      vorbis_bitrate_addblock(&block);
      ogg_packet packet;
      while (vorbis_bitrate_flushpacket(&state, &packet)) ogg_stream_packetin(&stream, &packet);
    }
    // Gives out only pages that are ready; the flush after the loop gets what remains.
    write(ogg_stream_pageout);
  }
  write(ogg_stream_flush);

  ogg_stream_clear(&stream);
  vorbis_block_clear(&block);
  vorbis_dsp_clear(&state);
  vorbis_comment_clear(&comment);
  vorbis_info_clear(&info);
  return out;
}
}  // namespace Synth
