// Motion as pictures, for who makes clips and effects: each row shows one of them at nine moments, from the left.
//   build/release/motion FOLDER              all clips of the template Motion, and all effects
//   build/release/motion FOLDER eff_blast    only these templates
#include <SDL_filesystem.h>

#include <filesystem>
#include <glm/common.hpp>
#include <set>

#include "engine/Clips.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"
#include "engine/Pack.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "start/classes.h"

namespace {
constexpr int MOMENTS = 9, ROWS = 15;
constexpr float CELL = 72, ROW = 84, UNIT = 80;  // screen units; on a phone a unit of the board is about as large

struct Row {
  std::string label, thing;  // the template, or a child of Motion
  std::string clip;          // "" for what begins by itself
  float seconds, scale;
};

Object* Make(const Row& row, Object* parent) {
  if (row.clip.empty()) return Instantiate(row.thing, parent);
  Object* all = Instantiate("Motion", parent);
  Object* one = all->Find(row.thing);
  one->SetParent(parent);
  one->position = {0, 0};
  all->Destroy();
  Clips* clips = one->GetBelow<Clips>();
  clips->Play(row.clip, false, false);
  return one;
}

int Fail(std::string_view text) {
  fmt::print(stderr, "{}\n", text);
  return 1;
}

// An empty meadow as large as the screen.
Object* MakeGround() {
  Engine::Clear();
  Object* root = Scene::Make("Sheet");
  root->Add(*FindClass("Canvas"));
  Scene::Make("Camera", root)->Add<Camera>()->halfHeight = 0;
  return root;
}

std::string DrawSheet(Gpu& gpu, std::span<const Row> rows, const std::string& path) {
  Object* root = MakeGround();
  Image* ground = Scene::Make("ground", root)->Add<Image>();
  ground->SetSprite("common/white");
  ParseColour("grass.1", ground->colour);
  ground->object->size = Screen::Size();
  ground->object->sorting = 0, ground->object->order = -1000;

  float longest = 0;
  for (const Row& row : rows) longest = std::max(longest, row.seconds);
  const int frames = static_cast<int>(longest * 60) + 2;
  for (int frame = 0; frame <= frames; ++frame) {
    for (std::size_t r = 0; r < rows.size(); ++r)
      for (int m = 0; m < MOMENTS; ++m) {
        const float age = rows[r].seconds * static_cast<float>(m) / (MOMENTS - 1);
        if (frames - static_cast<int>(age * 60 + .5f) != frame) continue;
        Object* cell = Scene::Make("cell", root);
        cell->position = {(static_cast<float>(m) + 1.5f) * CELL - 360,
                          Screen::Size().y / 2 - (static_cast<float>(r) + .5f) * ROW};
        cell->size = {CELL, ROW};
        cell->Add<Mask>();
        cell = Scene::Make("place", cell);
        cell->scale = glm::vec2{UNIT, UNIT} * rows[r].scale;
        Make(rows[r], cell);
      }
    Engine::Frame();
  }
  for (std::size_t r = 0; r < rows.size(); ++r) {
    Text* text = Scene::Make("label", root)->Add<Text>();
    text->object->size = {CELL, CELL};
    text->object->position = {CELL / 2 - 358, Screen::Size().y / 2 - (static_cast<float>(r) + .5f) * ROW};
    text->fontSize = 12;
    text->SetText(fmt::format("{}\n{:.2f} s", rows[r].label, rows[r].seconds));
  }
  Engine::Frame();
  return gpu.SavePicture(Engine::BuildDrawList(), path);
}

// How long anything of an effect moves, and the scale at which all of it can be seen.
Row MeasureEffect(const std::string& name) {
  constexpr float LONGEST = 2.5f, SMALL = .9f;
  Object* effect = Instantiate(name, MakeGround());
  std::vector<Particles*> particles;
  std::vector<Clips*> clips;
  effect->CollectBelow(particles);
  effect->CollectBelow(clips);
  float seconds = 0;
  for (const Particles* p : particles)
    seconds = std::max(seconds, p->rate > 0 && p->seconds <= 0 ? LONGEST : p->delay + p->seconds + p->life.y);
  for (const Clips* c : clips) seconds = std::max(seconds, c->Length(c->play));

  std::vector<float> reach;  // of each quad from the middle
  for (int frame = 0; frame < static_cast<int>(seconds * 60); ++frame) {
    Engine::Frame();
    for (const Quad& quad : Engine::BuildDrawList().Quads())
      for (const glm::vec2 corner : quad.at) {
        const glm::vec2 away = glm::abs(corner - Screen::Size() * .5f);
        reach.push_back(std::max(away.x, away.y));
      }
  }
  // What flies farthest may leave the cell.
  const auto far = reach.begin() + static_cast<std::ptrdiff_t>(static_cast<float>(reach.size()) * SMALL);
  if (far != reach.end()) std::nth_element(reach.begin(), far, reach.end());
  const float scale = far == reach.end() ? 1 : std::min(1.f, CELL / 2 / UNIT / std::max(*far, .01f));
  return {fmt::format("{}\n{:.3g} %", name, scale * 100), name, "", std::min(seconds, 3.f), scale};
}
}  // namespace

int main(int count, char** arguments) {
  if (count < 2) return Fail("motion FOLDER [TEMPLATE...]");
  char* folder = SDL_GetBasePath();
  if (std::string problem = GamePack().Open(std::string(folder) + "hearthwall.pack"); !problem.empty())
    return Fail(problem);
  SDL_free(folder);
  RegisterGameClasses();
  Engine::LoadContent();
  Particles::crowd = 1'000'000;

  std::vector<std::string> wanted(arguments + 2, arguments + count);
  std::vector<Row> rows;
  if (wanted.empty()) {
    Object* all = Instantiate("Motion");
    std::set<const Clip*> seen;  // families share some
    for (const Object* actor : all->Children())
      if (const Clips* clips = actor->GetBelow<Clips>())
        for (const auto& clip : FindClips(clips->clips)->clips)
          if (seen.insert(clip.get()).second)
            rows.push_back({fmt::format("{}\n{}", clips->clips.c_str(), clip->name), actor->Name(), clip->name,
                            clip->length, .75f});
    for (std::string_view entry : GamePack().Names("template/eff_")) wanted.emplace_back(entry.substr(9));
  }
  for (const std::string& name : wanted) {
    if (!HasTemplate(name)) return Fail(fmt::format("there is no template {}", name));
    rows.push_back(MeasureEffect(name));
  }

  Gpu gpu;
  if (std::string problem = gpu.Open({.title = "", .pixels = {1440, 2560}, .offscreen = true}); !problem.empty())
    return Fail(problem);
  std::filesystem::create_directories(arguments[1]);
  for (std::size_t from = 0; from < rows.size(); from += ROWS) {
    const std::size_t size = std::min<std::size_t>(ROWS, rows.size() - from);
    const std::string path = fmt::format("{}/motion_{:02}.png", arguments[1], from / ROWS + 1);
    if (std::string problem = DrawSheet(gpu, std::span(rows).subspan(from, size), path); !problem.empty())
      return Fail(problem);
  }
  return 0;
}
