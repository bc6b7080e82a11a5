#pragma once
#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "engine/BesideFrame.h"
#include "engine/Pictures.h"

// Phones have no room for all pages of pictures at once. The graphics' memory has a few layers, and each holds a page:
// those that are seen, and those that were seen last. What a frame shows is there in any case, but if it has to be
// fetched first the player sees that frame late. So whoever knows what comes says so with ExpectPictures, and it is
// unpacked beside the game and handed over in slices. Of a page that nobody expected a frame waits only for the rows
// that it shows.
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

  // Before each frame, with what it shows. How much of each page that is it asks only if some are not whole.
  void Show(PageSet seen, const std::function<PageRows()>& rows = {});
  // In which layer each page lies, as the shader reads it; -1 if it has never been there.
  const std::array<float, MOST_PICTURE_PAGES>& Layers() const { return _layers; }
  int Late() const { return _late; }  // pages so far for which a frame had to wait, those of the first one left out

 private:
  struct Coming {
    std::unique_ptr<std::byte[]> texels;
    std::atomic<int> unpacked = 0;  // rows of them
    StepsBeside unpacking;          // the last member: it uses the others
  };
  struct Layer {
    int page = -1;
    long seen = 0;                   // in which frame
    int rows = 0;                    // that are here
    std::unique_ptr<Coming> coming;  // the others
  };
  Layer* Find(int page);
  Layer* FreeLayer();  // nullptr: all are seen right now
  void Begin(int page, Layer& layer);
  void HandOver(Layer& layer, int end);  // all rows up to there
  void Load(int page, int rows);         // now
  void Prepare();                        // a slice of what is expected

  Upload _upload;
  std::array<Layer, LAYERS> _held;
  std::array<float, MOST_PICTURE_PAGES> _layers;
  PageSet _gaps = 0;  // seen before their part of the pack had come; now they may take the time that they need
  long _frame = 0;
  int _late = 0;
  bool _isFull = false;
};
