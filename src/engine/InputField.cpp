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

bool IsInside(std::string_view text, std::size_t at) { return at < text.size() && (text[at] & 0xC0) == 0x80; }
std::size_t Before(const std::string& text, std::size_t at) {
  while (at > 0 && IsInside(text, --at)) {
  }
  return at;
}
std::size_t After(const std::string& text, std::size_t at) {
  while (at < text.size() && IsInside(text, ++at)) {
  }
  return at;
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
  const std::string before = std::exchange(text, value);
  RepairUtf8(text);
  // A handler that tidies the text leaves the player where he writes, after as many characters.
  const std::size_t end = std::exchange(_caret, 0);
  for (std::size_t at = 0; at < end; at = After(before, at)) _caret = After(text, _caret);
  if (Focused() != this) _caret = text.size();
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
  if (Focused() == this) Input::ShowText(text, _caret);
  if (placeholder) placeholder->SetActive(shown.empty());
}

// ---- writing
void InputField::Select() {
  if (Focused() == this) return;
  if (Focused()) Focused()->Leave();
  focused = this;
  _caret = text.size();
  _selectedAt = GameTime::Frame();
  OpenKeyboard();
  selected();
}

void InputField::OpenKeyboard() const {
  const Camera* camera = Camera::Of(*object);
  if (!camera) return;
  const glm::vec2 corner = -object->pivot * object->Size();
  Input::StartText(
      {camera->ToScreen(object->ToWorld(corner)), camera->ToScreen(object->ToWorld(corner + object->Size()))});
  Input::ShowText(text, _caret);
}

void InputField::OnPointerClick(const PointerEvent& event) {
  if (Focused() != this) return Select();
  const float at = label->object->ToLocal(event.world).x + label->object->pivot.x * label->object->Size().x;
  const auto distance = [&](std::size_t byte) { return std::abs(PlaceOf(byte, label->object->Size().x) - at); };
  _caret = 0;
  for (std::size_t next = 0; next < text.size();)
    if (next = After(text, next); distance(next) < distance(_caret)) _caret = next;
  _selectedAt = GameTime::Frame();
  OpenKeyboard();  // he may have put it away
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

bool InputField::Insert(std::string_view characters) {
  const std::size_t before = text.size();
  int length = 0;
  for (std::string_view rest = text; !rest.empty(); ++length) NextCharacter(rest);
  while (!characters.empty() && Focused() == this) {
    char32_t added = NextCharacter(characters);
    if (added < ' ' || added == 0x7F || (limit > 0 && length >= limit)) continue;
    if (validate) added = validate(text, _caret, added);
    if (!added) continue;
    std::string bytes;
    AppendCharacter(bytes, added);
    text.insert(_caret, bytes);
    _caret += bytes.size();
    ++length;
  }
  return text.size() > before;
}

void InputField::Type(std::string_view characters) {
  InputField* field = Focused();
  if (!field) return;
  field->_composed.clear();
  const bool isChanged = field->Insert(characters);
  field->Show();
  if (isChanged) field->Changed();
}

// Only what differs is written anew, so that the field's rules hold for it and for nothing else.
void InputField::Rewrite(std::string_view line, std::size_t caret) {
  InputField* field = Focused();
  if (!field) return;
  const std::string before = field->text;
  const std::size_t shorter = std::min(before.size(), line.size());
  std::size_t from = 0, same = 0;  // until here and from there on they are alike
  while (from < shorter && before[from] == line[from]) ++from;
  while (from > 0 && (IsInside(before, from) || IsInside(line, from))) --from;
  while (same < shorter - from && before[before.size() - same - 1] == line[line.size() - same - 1]) ++same;
  while (IsInside(before, before.size() - same)) --same;
  field->text.erase(from, before.size() - same - from);
  field->_caret = from;
  field->Insert(line.substr(from, line.size() - same - from));
  if (field->text == line) field->_caret = std::min(caret, line.size());
  field->Show();
  if (field->text != before) field->Changed();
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

float InputField::PlaceOf(std::size_t byte, float room) {
  const auto measure = [this](TextLayout& layout, std::string_view part) {
    layout.Set({.text = part, .style = &FindTextStyle(label->style), .size = label->fontSize, .markup = false});
    return layout.Size().x;
  };
  const std::string_view shown = label->text;
  const float whole = measure(_whole, shown), before = measure(_before, shown.substr(0, byte));
  const float scale = whole > room ? room / whole : 1;
  return (room - whole * scale) * label->align.x + before * scale;
}

void InputField::DrawCaret(DrawContext& context) {
  constexpr long BLINK = 30;
  if (Focused() != this || (GameTime::Frame() - _selectedAt) / BLINK % 2) return;
  const glm::vec2 room = context.Bounds().Size();
  const float height = FindTextStyle(label->style).size * 1.1f;
  const glm::vec2 at = context.Bounds().min +
                       glm::vec2{PlaceOf(_caret + _composed.size(), room.x) - 1, (room.y - height) * label->align.y};
  context.Box(at, at + glm::vec2{3, height}, PLAIN, {.colour = label->colour});
}

EXPORT_CLASS(Caret)
EXPORT_CLASS(InputField)
