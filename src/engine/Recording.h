#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "engine/BesideFrame.h"

// An Ogg file as it is heard, decoded once, beside the frame and while it plays already. Bit by bit for as long as it
// plays, music would cost more than the quiet frames of a menu do.
class Recording {
 public:
  explicit Recording(std::span<const std::byte> ogg);
  // The same as one that is whole, so many times as fast.
  Recording(const Recording& other, float pitch);
  Recording(const Recording&) = delete;

  bool IsStereo() const { return _isStereo; }
  std::size_t Length() const { return _length; }  // in samples of one ear; 0 if there is nothing to hear
  bool IsWhole() const { return _ready == _length * Sides(); }
  // From there to the end, left and right in turn if it is stereo; the first `count` are decoded, even if that means to
  // wait for them.
  const std::int16_t* From(std::size_t place, std::size_t count) const;

 private:
  std::size_t Sides() const { return _isStereo ? 2 : 1; }
  std::size_t _length = 0;
  bool _isStereo = false;
  std::unique_ptr<std::int16_t[]> _samples;
  std::atomic<std::size_t> _ready = 0;
  StepsBeside _decoding;  // the last member: it uses all others
};
