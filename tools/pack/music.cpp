// content/music/NAME.abc -> music/NAME. A piece starts again where its last bar ends, with what still rings by then
// laid over its beginning; one with the line "N:once" ends.
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

#include "pack/Packer.h"
#include "pack/Synth.h"

namespace {
constexpr const char* INSTRUMENTS = "/usr/share/sounds/sf2/TimGM6mb.sf2";
constexpr float LOUDNESS = -18, QUALITY = .15f;

// Takes the words by value because posix_spawnp wants writable strings, and raw points into them
// until the program has started. True only if the program was found, ended by itself and returned
// 0.
bool Run(std::vector<std::string> words) {
  std::vector<char*> raw;
  for (std::string& word : words) raw.push_back(word.data());
  raw.push_back(nullptr);
  posix_spawn_file_actions_t quiet;
  posix_spawn_file_actions_init(&quiet);
  for (int stream : {1, 2}) posix_spawn_file_actions_addopen(&quiet, stream, "/dev/null", 1 /* to write */, 0);
  pid_t child = 0;
  int status = 1;
  const bool isStarted = posix_spawnp(&child, raw[0], &quiet, nullptr, raw.data(), environ) == 0;
  posix_spawn_file_actions_destroy(&quiet);
  return isStarted && waitpid(child, &status, 0) == child && status == 0;
}

// Seconds of all bars of the first voice; 0 if the score does not say how fast it is.
float Length(std::string_view score) {
  float beats = 0, unit = 0, bars = 0, tempo = 0;
  // Counts the lines with V:, whatever they name, so bars are counted only between the first and
  // the second of them. Each | counts as one bar there; a score must not write a bar line with
  // two.
  int voice = 0;
  for (std::size_t from = 0; from < score.size();) {
    const std::size_t to = std::min(score.find('\n', from), score.size());
    const std::string line(score.substr(from, to - from));
    from = to + 1;
    float part = 0, whole = 0;
    if (line.starts_with("M:"))
      std::sscanf(line.c_str(), "M:%f/%f", &beats, &unit);
    else if (std::sscanf(line.c_str(), "Q:%f/%f=%f", &part, &whole, &tempo) == 3)
      tempo *= part / whole;  // whole notes a minute
    else if (line.starts_with("V:"))
      ++voice;
    else if (voice == 1 && !line.starts_with('%'))
      bars += static_cast<float>(std::count(line.begin(), line.end(), '|'));
  }
  // Eight bars with M:4/4 and Q:1/4=100: the tempo became 100 * 1/4 = 25 whole notes a minute, the
  // bars hold 8 * 4 / 4 = 8 of them, and 8 / 25 * 60 gives 19.2 seconds.
  return unit > 0 && tempo > 0 ? bars * beats / unit / tempo * 60 : 0;
}

// 16 bits, two channels: what the synthesizer writes.
std::vector<Synth::Samples> ReadWave(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string bytes(std::istreambuf_iterator<char>(file), {});
  std::vector<Synth::Samples> channels(2);
  // The samples begin 8 bytes on, behind the name of the chunk and its length. Without such a
  // chunk the channels stay empty, which Play takes as a failure.
  const std::size_t start = bytes.find("data");
  for (std::size_t at = start == bytes.npos ? bytes.size() : start + 8; at + 4 <= bytes.size(); at += 4)
    for (std::size_t c = 0; c < 2; ++c) {
      std::int16_t value = 0;
      std::memcpy(&value, bytes.data() + at + c * 2, 2);
      channels[c].push_back(static_cast<float>(value) / 32768);
    }
  return channels;
}

// Deletes the folder with all it holds, whether the programs succeed or not, so it must be one
// that nothing else uses.
std::optional<Packer::Bytes> Play(const std::string& score, const std::filesystem::path& folder) {
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "score.abc") << score;
  const std::string notes = folder / "score.mid", wave = folder / "score.wav";
  std::vector<Synth::Samples> channels;
  if (Run({"abc2midi", folder / "score.abc", "-o", notes}) &&
      Run({"fluidsynth", "-ni", "-q", "-g", "0.5", "-r", fmt::to_string(Synth::RATE), "-F", wave, INSTRUMENTS, notes}))
    channels = ReadWave(wave);
  std::filesystem::remove_all(folder);
  if (channels.empty() || channels[0].empty()) return {};
  if (score.find("\nN:once") == score.npos) {
    const auto length = static_cast<std::size_t>(Length(score) * Synth::RATE);
    for (Synth::Samples& channel : channels) {
      // If the bars last 10 seconds and the sound 12, the last 2 seconds are added to the first 2.
      // A tail longer than the piece is laid over it once, and the rest is dropped.
      for (std::size_t i = length; i < channel.size() && i - length < length; ++i) channel[i - length] += channel[i];
      channel.resize(length);
    }
  } else {
    Synth::Trim(channels);
  }
  // Comes after the overlay, which changes how loud the beginning is.
  Synth::Level(channels, LOUDNESS, 3);
  return Synth::Encode(channels, QUALITY);
}
}  // namespace

void PackMusic(Packer& packer) {
  const std::vector<std::string> files = packer.Files("music", ".abc");
  packer.Each(files.size(), [&](std::size_t i) {
    const std::string name = std::filesystem::path(files[i]).stem().string(), score = packer.Read(files[i]);
    // Comes before anything is played: a name that is taken already would lead to the same folder
    // and the same entry in the pack.
    if (!packer.Define("Sound", name)) return packer.Report({files[i]}, "a sound is called so as well");
    if (Length(score) <= 0)
      return packer.Report({files[i]}, "needs its measure (M:4/4), its speed (Q:1/4=100), and bars below V:1");
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("hearthwall_{}_{}", getpid(), name);
    // The whole score is part of the key, so any change to it has the piece played anew.
    auto ogg = packer.Remember(fmt::format("music {} {}", MADE_BY, score), [&] { return Play(score, folder); });
    if (!ogg) return packer.Report({files[i]}, "cannot be played; tools/setup installs what that takes");
    packer.Add({"music/" + name, std::move(*ogg)});
  });
}
