#pragma once
#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "engine/BesideFrame.h"
#include "engine/Pictures.h"

// Phones have no room for all pages of pictures at once. The graphics' memory has a few layers, and each holds a page:
// those that are seen, and those that were seen last. What a frame shows is there in any case, but if it has to be
// fetched first the player sees that frame late. So whoever knows what comes says so with ExpectPictures, and it is
// unpacked beside the game and handed over in slices.
//
// Knows no OpenGL. With nobody to hand texels to it only keeps count, for measures off-screen.
class PictureMemory {
 public:
  static constexpr int LAYERS = 9;                                                            // 72 MB
  static constexpr int SLICE = 256;                                                           // rows in a frame: 1 MB
  using Upload = std::function<void(int layer, int row, std::span<const std::byte> texels)>;  // whole rows

  explicit PictureMemory(Upload upload = {}) : _upload(std::move(upload)) { _layers.fill(-1); }
  PictureMemory(const PictureMemory&) = delete;
  PictureMemory& operator=(const PictureMemory&) = delete;

  void Show(PageSet seen);  // before each frame, with the pages it shows
  // In which layer each page lies, as the shader reads it; -1 if it has never been there.
  const std::array<float, MOST_PICTURE_PAGES>& Layers() const { return _layers; }
  int Late() const { return _late; }  // pages so far for which a frame had to wait, those of the first one left out

 private:
  struct Layer {
    int page = -1;
    long seen = 0;  // in which frame
  };
  Layer* Find(int page);
  Layer* FreeLayer();  // nullptr: all are seen right now
  void Begin(int page, Layer& layer);
  void HandOver(int rows);
  void Load(int page);  // all of it, now
  void Prepare();       // a slice of what is expected

  Upload _upload;
  std::array<Layer, LAYERS> _held;
  std::array<float, MOST_PICTURE_PAGES> _layers;
  // What is on its way. Its layer shows nothing until all of it has come.
  int _coming = -1, _row = 0;
  Layer* _target = nullptr;
  std::vector<std::byte> _texels;
  std::atomic<int> _unpacked = 0;  // rows of them
  long _frame = 0;
  PageSet _seen = 0;  // in this frame
  int _late = 0;
  bool _isFull = false;
  StepsBeside _unpacking;  // the last member: it uses others
};
