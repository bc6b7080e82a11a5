#include "engine/InputField.h"

#include "engine/Input.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "engine/Utf8.h"

// On the label's object, so that it is drawn over the text.
class Caret final : public Renderer {
 public:
  InputField* field = nullptr;
  void Draw(DrawContext& context) override { field->DrawCaret(context); }
};
template <>
const ClassInfo& ClassOf<Caret>();

namespace {
Ref<InputField> focused;

std::size_t Before(const std::string& text, std::size_t at) {
  while (at > 0 && (text[--at] & 0xC0) == 0x80) {
  }
  return at;
}
std::size_t After(const std::string& text, std::size_t at) {
  while (at < text.size() && (text[++at] & 0xC0) == 0x80) {
  }
  return std::min(at, text.size());
}
}  // namespace

InputField* InputField::Focused() { return focused.Get(); }

void InputField::OnCreated() {
  label->markup = false;
  Caret* caret = label->object->Get<Caret>();
  (caret ? caret : label->object->Add<Caret>())->field = this;
  Show();
}

void InputField::SetText(std::string_view value, bool notify) {
  if (text == value) return;
  text = value;
  RepairUtf8(text);
  // A handler that tidies the text leaves the player where he writes.
  _caret = Focused() == this ? std::min(_caret, text.size()) : text.size();
  while (_caret < text.size() && (text[_caret] & 0xC0) == 0x80) ++_caret;
  Show();
  if (notify) Changed();
}

void InputField::Changed() {
  const std::string now = text;  // a handler may set another one
  change({.text = now});
  changed(now);
}

void InputField::Show() {
  std::string shown = text;
  shown.insert(_caret, _composed);
  label->SetText(shown);
  if (placeholder) placeholder->SetActive(shown.empty());
}

// ---- writing
void InputField::Select() {
  if (Focused() == this) return;
  if (Focused()) Focused()->Leave();
  focused = this;
  _caret = text.size();
  _selectedAt = GameTime::Frame();
  const glm::vec2 corner = -object->pivot * object->Size();
  if (const Camera* camera = Camera::Of(*object))
    Input::StartText(
        {camera->ToScreen(object->ToWorld(corner)), camera->ToScreen(object->ToWorld(corner + object->Size()))});
  selected();
}

void InputField::Leave() {
  if (Focused() != this) return;
  focused = nullptr;
  _composed.clear();
  Show();
  Input::StopText();
  const std::string now = text;
  edit({.text = now});
  edited(now);
}

void InputField::OnFrame() {
  if (Focused() != this) return;
  for (int finger = 0; finger < Pointer::FINGERS; ++finger) {
    const Pointer::Finger& f = Pointer::Get(finger);
    Object* under = f.wentDown ? Pointer::Under(f.at) : object;
    if (!under || !under->IsBelow(object)) return Leave();
  }
}

void InputField::Type(std::string_view characters) {
  InputField* field = Focused();
  if (!field) return;
  field->_composed.clear();
  bool isChanged = false;
  int length = 0;
  for (std::string_view rest = field->text; !rest.empty(); ++length) NextCharacter(rest);
  while (!characters.empty() && Focused() == field) {
    char32_t added = NextCharacter(characters);
    if (added < ' ' || added == 0x7F || (field->limit > 0 && length >= field->limit)) continue;
    if (field->validate) added = field->validate(field->text, field->_caret, added);
    if (!added) continue;
    std::string bytes;
    AppendCharacter(bytes, added);
    field->text.insert(field->_caret, bytes);
    field->_caret += bytes.size();
    ++length;
    isChanged = true;
  }
  field->Show();
  if (isChanged) field->Changed();
}

void InputField::Compose(std::string_view characters) {
  InputField* field = Focused();
  if (!field) return;
  field->_composed = characters;
  field->Show();
}

void InputField::Press(EEditKey key) {
  InputField* field = Focused();
  if (!field || !field->_composed.empty()) return;
  std::string& text = field->text;
  std::size_t& caret = field->_caret;
  std::size_t from = caret, to = caret;
  switch (key) {
    case EEditKey::Backspace: from = Before(text, caret); break;
    case EEditKey::Delete: to = After(text, caret); break;
    case EEditKey::Left: caret = Before(text, caret); return;
    case EEditKey::Right: caret = After(text, caret); return;
    case EEditKey::Home: caret = 0; return;
    case EEditKey::End: caret = text.size(); return;
    case EEditKey::Enter: return field->Leave();
  }
  if (from == to) return;
  text.erase(from, to - from);
  caret = from;
  field->Show();
  field->Changed();
}

void InputField::DrawCaret(DrawContext& context) {
  constexpr long BLINK = 30;
  if (Focused() != this || (GameTime::Frame() - _selectedAt) / BLINK % 2) return;
  auto measure = [this](TextLayout& layout, std::string_view part) {
    layout.Set({.text = part, .style = &FindTextStyle(label->style), .size = label->fontSize, .markup = false});
    return layout.Size().x;
  };
  const std::string_view shown = label->text;
  const float whole = measure(_whole, shown), before = measure(_before, shown.substr(0, _caret + _composed.size()));
  const glm::vec2 room = context.rect.Size();
  const float scale = whole > room.x ? room.x / whole : 1, height = FindTextStyle(label->style).size * 1.1f;
  const glm::vec2 free = room - glm::vec2{whole * scale, height};
  const glm::vec2 at = context.rect.min + free * label->align + glm::vec2{before * scale - 1, 0};
  context.Box(at, at + glm::vec2{3, height}, PLAIN, {.colour = label->colour});
}

EXPORT_CLASS(Caret)
EXPORT_CLASS(InputField)
