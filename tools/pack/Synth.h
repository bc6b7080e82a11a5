#pragma once
#include "engine/Fields.h"

// Sounds made of layers, as content/sounds/ describes them; docs/sound.md explains each.
namespace Synth {
constexpr int RATE = 44100;
using Samples = std::vector<float>;

// What is struck or rubbed. The first ones ring on their own, each with the overtones of its material.
enum class EKind { Wood, Glass, Bell, Tin, Drum, String, Tone, Noise };
enum class EWave { Sine, Triangle, Saw, Pulse };

struct Layer {
  EKind kind = EKind::Tone;
  float at = 0;  // seconds after the start
  float volume = 1;
  float seconds = .3f;         // until it is hardly heard
  std::vector<float> hz{440};  // the pitch, gliding through these; of noise the middle of its band
  float attack = .002f;        // seconds
  float soft = .5f;            // 0 a hard stick, 1 felt
  EWave wave = EWave::Sine;    // of a tone
  bool steady = false;         // a tone or noise that stays as loud until its end
  float width = 1;             // of noise: octaves
  glm::vec2 vibrato{0, 0};     // times a second, and by how many half tones
  int times = 1;               // how often it sounds,
  float every = .1f;           // with so many seconds between
  float step = 0;              // and each so many half tones higher
  FIELDS(kind, at, volume, seconds, hz, attack, soft, wave, steady, width, vibrato, times, every, step)
};

struct Recipe {
  std::vector<Layer> layers;
  float room = .12f;  // how much comes back from the walls
  float loud = 0;     // decibels above or below all others
  bool loop = false;  // its end leads into its start
  float cut = 12000;  // nothing above that many hertz
  FIELDS(layers, room, loud, loop, cut)
};

Samples Render(const Recipe& recipe);

// As the ear hears it: the loudest part of that many seconds, in decibels.
float Loudness(const std::vector<Samples>& channels, float seconds);
// Brings that to a value, without letting anything touch the limit.
void Level(std::vector<Samples>& channels, float loudness, float seconds);
// Cuts off what is hardly heard any more.
void Trim(std::vector<Samples>& channels);
// An Ogg file; `quality` from 0 to 1.
std::vector<std::byte> Encode(const std::vector<Samples>& channels, float quality);
}  // namespace Synth
