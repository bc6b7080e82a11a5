#include "app/Compare.h"

#include <filesystem>
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma clang diagnostic pop
#include <stb/stb_image_write.h>

namespace {
constexpr int WIDTH = 144;
constexpr int ALLOWED = 24;  // of 255, by which a channel may differ
constexpr int FEW = 3;       // pixels that may differ more

struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint8_t> rgb;
};

std::string Read(const std::string& path, Pixels& pixels) {
  int channels = 0;
  stbi_uc* read = stbi_load(path.c_str(), &pixels.width, &pixels.height, &channels, 3);
  if (!read) return fmt::format("there is no picture {}", path);
  pixels.rgb.assign(read, read + static_cast<std::size_t>(pixels.width) * pixels.height * 3);
  stbi_image_free(read);
  return {};
}

// Each pixel is the mean of those that it stands for.
Pixels Reduce(const Pixels& from) {
  Pixels to{WIDTH, from.height * WIDTH / from.width, {}};
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      const int left = x * from.width / to.width, right = (x + 1) * from.width / to.width;
      const int top = y * from.height / to.height, bottom = (y + 1) * from.height / to.height;
      std::array<int, 3> sum{};
      for (int v = top; v < bottom; ++v)
        for (int u = left; u < right; ++u)
          for (std::size_t c = 0; c < 3; ++c)
            sum[c] += from.rgb[(static_cast<std::size_t>(v) * from.width + u) * 3 + c];
      for (int s : sum) to.rgb.push_back(static_cast<std::uint8_t>(s / ((right - left) * (bottom - top))));
    }
  return to;
}
}  // namespace

std::string ComparePictures(const std::string& picture, const std::string& kept) {
  Pixels now, before;
  if (std::string problem = Read(picture, now); !problem.empty()) return problem;
  if (std::string problem = Read(kept, before); !problem.empty()) return problem;
  now = Reduce(now);
  if (now.width != before.width || now.height != before.height) return "it has another size";
  const int scale = 720 / WIDTH;
  int count = 0, left = WIDTH, right = 0, top = now.height, bottom = 0;
  for (std::size_t i = 0; i < now.rgb.size(); i += 3) {
    int most = 0;
    for (std::size_t c = i; c < i + 3; ++c) most = std::max(most, std::abs(now.rgb[c] - before.rgb[c]));
    if (most <= ALLOWED) continue;
    const int x = static_cast<int>(i / 3) % WIDTH, y = static_cast<int>(i / 3) / WIDTH;
    ++count;
    left = std::min(left, x), right = std::max(right, x + 1), top = std::min(top, y), bottom = std::max(bottom, y + 1);
  }
  if (count <= FEW) return {};
  return fmt::format("it differs from {} in {} of {} places, between {} {} and {} {} of the screen", kept, count,
                     now.rgb.size() / 3, left * scale, (now.height - bottom) * scale, right * scale,
                     (now.height - top) * scale);
}

std::string KeepPicture(const std::string& picture, const std::string& kept) {
  Pixels pixels;
  if (std::string problem = Read(picture, pixels); !problem.empty()) return problem;
  pixels = Reduce(pixels);
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(kept).parent_path(), ignored);
  stbi_write_png_compression_level = 9;
  stbi_write_force_png_filter = -1;
  return stbi_write_png(kept.c_str(), pixels.width, pixels.height, 3, pixels.rgb.data(), pixels.width * 3)
             ? ""
             : fmt::format("cannot write {}", kept);
}
