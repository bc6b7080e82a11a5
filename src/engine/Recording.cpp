#include "engine/Recording.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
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
  std::size_t Length() {
    return _isOpen ? static_cast<std::size_t>(std::max<ogg_int64_t>(0, ov_pcm_total(&_file, -1))) : 0;
  }
  // Fills with the next samples; answers how many bytes they take, 0 at the end and where the file is damaged.
  std::size_t Next(std::span<std::int16_t> samples) {
    int part = 0;
    const auto room = static_cast<int>(std::min<std::size_t>(samples.size_bytes(), 1 << 16));
    return static_cast<std::size_t>(
        std::max(0l, ov_read(&_file, reinterpret_cast<char*>(samples.data()), room, 0, 2, 1, &part)));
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
}  // namespace

Recording::Recording(std::span<const std::byte> ogg) {
  const auto reader = std::make_shared<Reader>(ogg);
  const int channels = reader->Channels();
  _isStereo = channels == 2;
  _length = channels == 1 || channels == 2 ? reader->Length() : 0;
  if (_length == 0) return;
  const std::size_t all = _length * Sides();
  _samples.reset(new std::int16_t[all]);  // no zeros: a tune has millions
  _decoding = StepsBeside([this, reader, all] {
    const std::span<std::int16_t> left(&_samples[_ready], all - _ready);
    const std::size_t got = reader->Next(left) / sizeof(std::int16_t);
    if (got == 0) std::fill(left.begin(), left.end(), 0);  // what a damaged file lacks stays silent
    _ready += got == 0 ? left.size() : got;
    return _ready < all;
  });
}

Recording::Recording(const Recording& other, float pitch) : _isStereo(other._isStereo) {
  if (other._length < 2) return;
  const std::size_t sides = Sides();
  _length = static_cast<std::size_t>(static_cast<float>(other._length - 1) / pitch);
  _samples.reset(new std::int16_t[_length * sides]);
  for (std::size_t i = 0; i < _length; ++i) {
    const float at = static_cast<float>(i) * pitch;  // between two samples
    const auto place = std::min(static_cast<std::size_t>(at), other._length - 2);
    for (std::size_t side = 0; side < sides; ++side) {
      const std::int16_t* before = &other._samples[place * sides + side];
      _samples[i * sides + side] =
          static_cast<std::int16_t>(std::lerp(before[0], before[sides], at - static_cast<float>(place)));
    }
  }
  _ready = _length * sides;
}

const std::int16_t* Recording::From(std::size_t place, std::size_t count) const {
  const std::size_t sides = Sides(), needed = std::min(_length, place + count) * sides;
  if (_ready < needed) _decoding.Until([&] { return _ready >= needed; });
  return &_samples[place * sides];
}
