#include "tests/support/Unreadable.h"

#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "framework/UIManager.h"

namespace {
// What a player cannot read of a text, or nothing.
std::string FindCut(const Text& text) {
  const TextLayout& lines = text.Shown();
  const glm::vec2 room = text.object->Size(), size = lines.Size();
  const float line = size.y / static_cast<float>(lines.Lines()), gap = line * .3f;  // above and below its letters
  if (line < 1.2f * 15.9f) return "has become too small";
  if (room.x > 0 && size.x > room.x + 1) return "is wider than its place";
  if (room.y > 0 && size.y - gap > room.y) return "is higher than its place";
  if (text.object->GetAbove<ScrollView>()) return {};
  const glm::vec2 from = (text.align - text.object->pivot) * room - text.align * size;
  for (glm::vec2 corner : {from, from + size}) {
    const glm::vec2 at = UIManager::UICamera().ToScreen(text.object->ToWorld(corner)), screen = Screen::Size();
    if (at.x < 0 || at.y < -gap || at.x > screen.x || at.y > screen.y + gap) return "leaves the screen";
  }
  return {};
}

// Where its letters are, in the window's world.
Rect LettersOf(const Text& text) {
  const TextLayout& lines = text.Shown();
  const glm::vec2 room = text.object->Size(), size = lines.Size();
  const float gap = size.y / static_cast<float>(lines.Lines()) * .2f;
  const glm::vec2 from = (text.align - text.object->pivot) * room - text.align * size;
  Rect place;
  for (glm::vec2 corner : {from + glm::vec2{0, gap}, from + size - glm::vec2{0, gap}}) {
    const glm::vec2 at = text.object->ToWorld(corner);
    place.Add({at, at});
  }
  return place;
}
// Lists are cut off at their edges, so what lies beyond those does not count.
std::string FindOverlap(const std::vector<Text*>& texts) {
  for (std::size_t i = 0; i < texts.size(); ++i)
    for (std::size_t k = i + 1; k < texts.size(); ++k) {
      const Text &a = *texts[i], &b = *texts[k];
      if (a.object->GetAbove<ScrollView>() != b.object->GetAbove<ScrollView>()) continue;
      const Rect one = LettersOf(a), other = LettersOf(b);
      const glm::vec2 common = glm::min(one.max, other.max) - glm::max(one.min, other.min);
      if (common.x > 2 && common.y > 2)
        return fmt::format("{} \"{}\" lies on {} \"{}\"", a.object->Path(), a.text, b.object->Path(), b.text);
    }
  return {};
}
}  // namespace

std::vector<std::string> FindUnreadable(const Object& window) {
  std::vector<Text*> texts;
  window.CollectBelow(texts);
  std::erase_if(texts, [](const Text* text) { return !text->IsRunning() || text->text.empty(); });
  std::vector<std::string> faults;
  for (const Text* text : texts)
    if (const std::string cut = FindCut(*text); !cut.empty())
      faults.push_back(fmt::format("{} \"{}\" {}", text->object->Path(), text->text, cut));
  if (const std::string overlap = FindOverlap(texts); !overlap.empty()) faults.push_back(overlap);
  return faults;
}
