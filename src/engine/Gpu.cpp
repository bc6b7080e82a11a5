#include "engine/Gpu.h"

#include <GLES3/gl3.h>
#include <SDL.h>

#include <glm/common.hpp>

#include "engine/Device.h"
#include "engine/Draw.h"
#include "engine/Font.h"
#include "engine/PictureMemory.h"
#include "engine/Screen.h"
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

namespace {
constexpr const char* VERTEX_SHADER = R"(#version 300 es
// A quad, of which this is one corner.
layout(location = 0) in mat4x2 corners;
layout(location = 4) in mat4x2 texels;   // in sixteenths
layout(location = 8) in mat2x4 colours;  // left and right
layout(location = 10) in vec4 look;      // page, grey, flash, edge
layout(location = 11) in vec4 clip;      // in eighths
uniform vec2 screen;
uniform float layers[62];  // in which each page of pictures lies
out highp vec2 vTexel;
out vec4 vColour;
flat out vec4 vLook;
out highp vec4 vInside;
void main() {
  vec2 at = corners[gl_VertexID];
  vTexel = texels[gl_VertexID] / 16.0;
  vLook = vec4(look.x < 62.0 ? layers[int(look.x)] : look.x, look.yzw / 255.0);
  vColour = colours[gl_VertexID == 1 || gl_VertexID == 2 ? 1 : 0] * step(0.0, vLook.x);  // its page may not be here yet
  vInside = vec4(at - clip.xy / 8.0, clip.zw / 8.0 - at);
  gl_Position = vec4(at / screen * 2.0 - 1.0, 0, 1);
}
)";

// How far a letter's edge reaches, and how soft it is, come from the distance field: sharp at every size.
constexpr const char* FRAGMENT_SHADER = R"(#version 300 es
precision mediump float;
precision mediump sampler2DArray;
in highp vec2 vTexel;
in vec4 vColour;
flat in vec4 vLook;
in highp vec4 vInside;
uniform sampler2DArray pages;
uniform sampler2D letters;
uniform float spread;  // texels on either side of a letter's edge
out vec4 result;
vec4 Look(highp vec2 texel) { return textureLod(pages, vec3(texel / vec2(1024.0, 2048.0), vLook.x), 0.0); }
void main() {
  highp vec2 right = dFdx(vTexel), up = dFdy(vTexel);  // to the next pixel
  highp float shrunk = max(max(length(right), length(up)), 0.0001);
  vec4 c = vColour;
  float flash = vLook.z;
  if (vLook.x > 254.5) {
    float distance = textureLod(letters, vTexel / 2048.0, 0.0).r, pixels = 2.0 * spread / shrunk;
    c *= clamp((distance - vLook.w) * pixels + 0.5, 0.0, 1.0);
    c *= 1.0 - flash * clamp((distance - 0.5) * pixels - 0.5, 0.0, 1.0);
    flash = 0.0;
  } else if (vLook.x > 253.5) {
    highp vec2 rim = min(vTexel - 1024.0, 2048.0 - vTexel) / max(abs(right) + abs(up), 0.0001) + 0.5;
    c *= clamp(rim.x, 0.0, 1.0) * clamp(rim.y, 0.0, 1.0);
  } else if (shrunk > 1.2) {  // texels between two pixels would be skipped
    right *= 0.25, up *= 0.25;
    c *= 0.25 * (Look(vTexel + right + up) + Look(vTexel + right - up) + Look(vTexel - right + up) +
                 Look(vTexel - right - up));
  } else {
    c *= Look(vTexel);
  }
  c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), vLook.y);
  c.rgb = mix(c.rgb, vec3(c.a), flash);
  result = c * step(0.0, min(min(vInside.x, vInside.y), min(vInside.z, vInside.w)));
}
)";

static_assert(MOST_PICTURE_PAGES == 62 && PICTURE_PAGE.x == 1024 && PICTURE_PAGE.y == 2048 && PAGE_SIZE == 2048 &&
                  PLAIN_PAGE == 254 && GLYPH_PAGE == 255,
              "the shaders say so, too");

GLuint Compile(GLenum kind, const char* source) {
  GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint compiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (!compiled) {
    char reason[1000] = "";
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    Log::Error("shader: {0}", reason);
  }
  return shader;
}

GLuint NewTexture(GLenum slot, GLenum kind) {
  GLuint texture = 0;
  glGenTextures(1, &texture);
  glActiveTexture(slot);
  glBindTexture(kind, texture);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(kind, filter, GL_LINEAR);
  for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(kind, wrap, GL_CLAMP_TO_EDGE);
  return texture;
}

void NewPictures() {
  NewTexture(GL_TEXTURE0, GL_TEXTURE_2D_ARRAY);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_RGBA8, PICTURE_PAGE.x, PICTURE_PAGE.y, PictureMemory::LAYERS);
}
void UploadPictures(int layer, int row, std::span<const std::byte> texels) {
  glActiveTexture(GL_TEXTURE0);
  const auto rows = static_cast<GLsizei>(texels.size() / (std::size_t{4} * PICTURE_PAGE.x));
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, row, layer, PICTURE_PAGE.x, rows, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                  texels.data());
}

void NewQuads() {
  GLuint quads = 0, place = 0;
  glGenBuffers(1, &quads);
  glBindBuffer(GL_ARRAY_BUFFER, quads);
  auto part = [&](int count, GLenum type, bool normalised, std::size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, normalised, sizeof(Quad), reinterpret_cast<void*>(offset));
    glVertexAttribDivisor(place++, 1);
  };
  for (std::size_t i = 0; i < 4; ++i) part(2, GL_FLOAT, false, offsetof(Quad, at) + i * sizeof(glm::vec2));
  for (std::size_t i = 0; i < 4; ++i)
    part(2, GL_UNSIGNED_SHORT, false, offsetof(Quad, texels) + i * sizeof(Quad::Texel));
  for (std::size_t i = 0; i < 2; ++i) part(4, GL_UNSIGNED_BYTE, true, offsetof(Quad, colours) + i * sizeof(Colour));
  part(4, GL_UNSIGNED_BYTE, false, offsetof(Quad, page));
  part(4, GL_SHORT, false, offsetof(Quad, clip));
}
}  // namespace

struct Gpu::Impl {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  GLint screenPlace = 0, layersPlace = 0;
  bool hasLetters = false;
  int drawCalls = 0;
  std::optional<PictureMemory> pictures;

  ~Impl() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
  }

  bool MakeContext() {
    context = SDL_GL_CreateContext(window);
    if (!context) return false;
    SDL_GL_SetSwapInterval(1);
    GLuint program = glCreateProgram();
    glAttachShader(program, Compile(GL_VERTEX_SHADER, VERTEX_SHADER));
    glAttachShader(program, Compile(GL_FRAGMENT_SHADER, FRAGMENT_SHADER));
    glLinkProgram(program);
    glUseProgram(program);
    glUniform1i(glGetUniformLocation(program, "letters"), 1);
    glUniform1f(glGetUniformLocation(program, "spread"), Fonts::SPREAD);
    screenPlace = glGetUniformLocation(program, "screen");
    layersPlace = glGetUniformLocation(program, "layers");
    NewQuads();
    known = {};
    glClearColor(.17f, .16f, .42f, 1);  // an evening sky, beside the picture of wide screens
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    NewPictures();
    pictures.emplace(UploadPictures);
    NewTexture(GL_TEXTURE1, GL_TEXTURE_2D);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, PAGE_SIZE, PAGE_SIZE);
    hasLetters = false;
    return true;
  }

  void UploadLetters(int most) {
    int first = 0, count = 0;
    std::span<const std::uint8_t> page = Fonts::Page(first, count, most);
    if (!hasLetters) first = 0, count = static_cast<int>(page.size()) / PAGE_SIZE;
    hasLetters = true;
    if (count <= 0) return;
    shown = {};
    glActiveTexture(GL_TEXTURE1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, PAGE_SIZE, count, GL_RED, GL_UNSIGNED_BYTE,
                    &page[static_cast<std::size_t>(first) * PAGE_SIZE]);
  }

  // The part of the window that is drawn on, in pixels. Screen counts in points, of which a sharp display has several
  // pixels.
  struct View {
    int left = 0, bottom = 0, width = 0, height = 0;
    bool operator==(const View&) const = default;
  };
  View FindView() const {
    int points = 0, pixels = 0;
    SDL_GetWindowSize(window, &points, nullptr);
    SDL_GL_GetDrawableSize(window, &pixels, nullptr);
    float sharpness = points > 0 ? static_cast<float>(pixels) / static_cast<float>(points) : 1;
    glm::vec2 corner = Screen::ToWindow({0, Screen::Size().y}) * sharpness;
    glm::vec2 size = Screen::Size() * Screen::PixelsPerUnit() * sharpness;
    auto whole = [](float value) { return static_cast<int>(std::lround(value)); };
    return {whole(corner.x), whole(corner.y), whole(size.x), whole(size.y)};
  }

  struct Shown {  // in the window
    int version = -1;
    View view;
    bool operator==(const Shown&) const = default;
  } shown;
  int stayed = 0;
  bool isDrawn = false;  // and not yet seen

  // What the graphics have been told. They hear of changes only: in a browser each call costs a good deal.
  struct Known {
    View view;
    glm::vec2 screen{0, 0};
    std::array<float, MOST_PICTURE_PAGES> layers{};
  } known;
  template <class Value>
  static bool Learn(Value& known, const Value& now) {
    if (known == now) return false;
    known = now;
    return true;
  }

  void DrawQuads(std::size_t count) {
    glDrawArraysInstanced(GL_TRIANGLE_FAN, 0, 4, static_cast<GLsizei>(count));
    ++drawCalls;
  }

  void Render(const DrawList& list, const View& view) {
    glClear(GL_COLOR_BUFFER_BIT);
    if (Learn(known.view, view)) glViewport(view.left, view.bottom, view.width, view.height);
    if (Learn(known.screen, list.Screen())) glUniform2f(screenPlace, known.screen.x, known.screen.y);
    if (Learn(known.layers, pictures->Layers())) glUniform1fv(layersPlace, MOST_PICTURE_PAGES, known.layers.data());
    // In memory of its own each time: nobody waits for graphics that still read the last one.
    const std::span<const Quad> quads = list.Room();
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(quads.size_bytes()), quads.data(), GL_STREAM_DRAW);
    drawCalls = 0;
    DrawQuads(list.Quads().size());
  }
};

Gpu::Gpu() = default;
Gpu::~Gpu() = default;
bool Gpu::IsOpen() const { return _impl != nullptr; }
int Gpu::DrawCalls() const { return _impl ? _impl->drawCalls : 0; }

std::string Gpu::Open(const Options& options) {
  _impl.reset();
  if (!Device::HasThreads())
    return "The game cannot be shown, since the system starts no more threads. Close other programs and try again.";
  if (options.offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen,emscripten");  // a page has no other
  const bool isFirst = !SDL_WasInit(SDL_INIT_VIDEO);
  if (isFirst && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    return fmt::format("The game cannot be shown, since there is no display: {}.", SDL_GetError());
  auto impl = std::make_unique<Impl>();
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  if (isFirst) SDL_GL_LoadLibrary(nullptr);  // drivers do not like to be unloaded: this one stays to the end
  impl->window =
      SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.pixels.x,
                       options.pixels.y, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!impl->window || !impl->MakeContext())
    return fmt::format("The game cannot be shown, since there is no OpenGL ES 3: {}.", SDL_GetError());
  glm::ivec2 size = options.pixels;
  if (!options.offscreen) SDL_GetWindowSize(impl->window, &size.x, &size.y);  // a page has but one, of its own size
  Screen::SetWindow(size);
  _impl = std::move(impl);
  return {};
}

void Gpu::Draw(const DrawList& list) {
  if (!_impl) return;
  constexpr int STALE = 60;  // then it is drawn all the same, whatever became of the window
  const int late = _impl->pictures->Late();
  _impl->pictures->Show(list.Pictures(), [&] { return list.Rows(); });
  if (_impl->pictures->Late() > late) ShowAnew();  // it may have been missing in the same picture before
  _impl->UploadLetters(Fonts::A_FRAME);
  const Impl::Shown now{list.Version(), _impl->FindView()};
  _impl->stayed = now == _impl->shown ? _impl->stayed + 1 : 0;
  if (_impl->stayed % STALE != 0) return;
  _impl->shown = now;
  _impl->Render(list, now.view);
  _impl->isDrawn = true;
}
void Gpu::Show() {
  if (_impl && std::exchange(_impl->isDrawn, false)) SDL_GL_SwapWindow(_impl->window);
}
void Gpu::ShowAnew() {
  if (_impl) _impl->shown = {};
}

std::string Gpu::SavePicture(const DrawList& list, const std::string& path) {
  if (!_impl) return "there is no window to take a picture of";
  const glm::ivec2 size = glm::round(Screen::Size() * Screen::PixelsPerUnit());
  GLuint target = 0, colours = 0;
  glGenFramebuffers(1, &target);
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glGenRenderbuffers(1, &colours);
  glBindRenderbuffer(GL_RENDERBUFFER, colours);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, size.x, size.y);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colours);
  _impl->pictures->Show(list.Pictures(), [&] { return list.Rows(); });
  _impl->UploadLetters(INT_MAX);
  _impl->Render(list, {0, 0, size.x, size.y});
  const std::size_t count = static_cast<std::size_t>(size.x) * size.y;
  std::vector<std::uint8_t> pixels(count * 4);
  glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  glDeleteFramebuffers(1, &target);  // the window is drawn on again
  glDeleteRenderbuffers(1, &colours);
  for (std::size_t i = 0; i < count; ++i) std::copy_n(&pixels[i * 4], 3, &pixels[i * 3]);
  stbi_write_png_compression_level = 5;  // three times as fast as usual, and for flat colours no larger
  stbi_write_force_png_filter = 0;
  const int row = size.x * 3;  // OpenGL gives the lowest first
  const bool written = stbi_write_png(path.c_str(), size.x, size.y, 3, &pixels[count * 3 - row], -row);
  return written ? "" : fmt::format("cannot write {}", path);
}

void Gpu::Restore() {
  if (!_impl) return;
  SDL_GL_DeleteContext(_impl->context);
  ShowAnew();
  if (!_impl->MakeContext()) Log::Error("the graphics did not come back: {0}", SDL_GetError());
}
