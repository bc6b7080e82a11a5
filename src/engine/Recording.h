#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>
#include <thread>
#include <vector>

// An Ogg file as it is heard, decoded once. Bit by bit while it plays, music would cost more than the quiet frames of a
// menu do.
class Recording {
 public:
  // Short ones are ready at once. A tune takes a tenth of a second: a thread of its own decodes it while it plays
  // already, and ends.
  enum class EKind { Short, Tune };
  Recording(std::span<const std::byte> ogg, EKind kind);
  ~Recording();
  Recording(const Recording&) = delete;

  bool IsStereo() const { return _isStereo; }
  std::size_t Length() const { return _length; }  // in samples of one ear; 0 if there is nothing to hear
  // From there to the end, left and right in turn if it is stereo; the first `count` are decoded, even if that means to
  // wait for them.
  const std::int16_t* From(std::size_t place, std::size_t count) const;

 private:
  void Decode();

  std::span<const std::byte> _ogg;
  std::size_t _length = 0;
  bool _isStereo = false;
  std::vector<std::int16_t> _samples;
  std::atomic<std::size_t> _ready = 0;
  std::atomic<bool> _isUnwanted = false;
  std::thread _decoder;
};
