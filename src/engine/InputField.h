#pragma once
#include "engine/Event.h"
#include "engine/Text.h"

enum class EEditKey { Backspace, Delete, Left, Right, Home, End, Enter };

// One line that a player writes:
//
//   <InputField bind="nameInput" size="400 60" change="OnNameChanged" edit="OnNameDone">
//     <Text bind="label" anchor="fill" style="fact"/> <Text bind="placeholder" anchor="fill" style="note" .../>
//
// A touch begins the writing, the next ones move the caret; Enter or a touch elsewhere ends it.
class InputField final : public Component {
 public:
  std::string text;  // change it with SetText
  int limit = 0;     // characters; 0: any number
  Bound<Text> label;
  Maybe<Object> placeholder;  // seen while nothing is written
  ActionLink change, edit;    // after every change; when the writing ends
  Signal<std::string_view> changed, edited;
  Signal<> selected;
  FIELDS_OF(Component, text, limit, label, placeholder, change, edit)

  // Asked for each character that is typed or pasted, with the text so far and where in it the character goes, in
  // bytes. Answers what to take instead, or 0 to refuse it.
  std::function<char32_t(std::string_view text, std::size_t at, char32_t added)> validate;

  void SetText(std::string_view value, bool notify = true);  // notifies only of a real change
  void Select();
  static InputField* Focused();

  // ---- the keyboard; goes to the field that is written in
  static void Type(std::string_view characters);
  static void Compose(std::string_view characters);  // not yet decided, as in Chinese and Japanese
  static void Press(EEditKey key);
  // The whole line, as a phone's keyboard left it: it corrects words while he writes. The caret counts in bytes.
  static void Rewrite(std::string_view line, std::size_t caret);

  void OnCreated() override;
  void OnDisabled() override { Leave(); }
  void OnFrame() override;
  void OnPointerClick(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 private:
  friend class Caret;
  void OpenKeyboard() const;
  void Leave();
  bool Insert(std::string_view characters);  // whether any was taken
  void Changed();
  void Show();
  float PlaceOf(std::size_t byte, float room);  // of what is shown, from the left of the label's room
  void DrawCaret(DrawContext& context);         // in the label's place

  std::string _composed;
  std::size_t _caret = 0;  // in bytes
  long _selectedAt = 0;    // frame; the caret blinks from there
  TextLayout _whole, _before;
};
