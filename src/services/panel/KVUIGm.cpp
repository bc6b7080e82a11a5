#include "services/panel/KVUIGm.h"

#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/InputField.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "services/base/KVLog.h"

namespace Korvo {
namespace {
Ref<KVUIGm> panel;
}

// One line of the list.
class GmRow final : public Component {
 public:
  void Show(const GmLine& line) {
    object->SetName(line.label);  // by which a play script finds it
    label->SetText(line.label);
    constexpr float BESIDE_VALUE = 424, WHOLE = 640;
    const bool hasValue = !line.value.empty() || line.edit != nullptr;
    label->object->size.x = hasValue ? BESIDE_VALUE : WHOLE;
    value->object->SetActive(hasValue);
    value->SetText(line.value, false);
    mark->SetActive(line.isOn);
    pen->SetActive(line.edit != nullptr);
    value->SetEnabled(line.edit != nullptr);
    _line = line;
  }
  void OnClick() {
    if (const auto tap = _line.tap) tap();
  }
  void OnEdited() {
    if (const auto edit = _line.edit; edit && value->text != _line.value) edit(value->text);
  }
  Bound<Text> label;
  Bound<InputField> value;
  Bound<Object> mark, pen;
  FIELDS_OF(Component, label, value, mark, pen)
  ACTIONS(&GmRow::OnClick, &GmRow::OnEdited)

 private:
  GmLine _line;
};

GmLine GmHeading(std::string_view text) { return {.label = fmt::format("<color=#FFC81F>{}</color>", text)}; }

void KVUIGm::ShowUI() {
  if (!KVLog::IsDebug() || !host) return;
  if (panel) {
    panel->object->SetActive(true);
    return Refresh();
  }
  Object* made = Instantiate("KVUIGm", host());
  panel = made ? made->Get<KVUIGm>() : nullptr;
  Show(PlayerPage);
}

void KVUIGm::OnClickClose() {
  if (_texts.empty()) return object->SetActive(false);
  _texts.clear();
  Fill(0);
}
void KVUIGm::OnClickPlayer() { Show(PlayerPage); }
void KVUIGm::OnClickLog() { Show(LogPage); }
void KVUIGm::OnClickStatus() { Show(StatusPage); }
void KVUIGm::OnClickStrategy() { Show(StrategyPage); }
void KVUIGm::OnClickPush() { Show(PushPage); }
void KVUIGm::OnClickVibrator() { Show(VibratorPage); }

void KVUIGm::Show(GmPage page) {
  if (!panel) return;
  panel->_page = page;
  panel->_texts.clear();
  panel->Fill(0);
}
void KVUIGm::Refresh() {
  if (panel) panel->Fill(RecycleList::STAY);
}
void KVUIGm::ShowLines(std::vector<std::string> lines) {
  if (!panel) return;
  std::erase(lines, "");
  panel->_texts = std::move(lines);
  if (panel->_texts.empty()) panel->_texts.emplace_back("nothing was said");
  panel->Fill(0);
}

void KVUIGm::Fill(int first) {
  _lines = _texts.empty() && _page ? _page() : std::vector<GmLine>();
  const std::size_t count = _texts.empty() ? _lines.size() : _texts.size();
  list->Show(
      count,
      [this](GmRow& row, int i) {
        const auto line = static_cast<std::size_t>(i);
        row.Show(_texts.empty() ? _lines[line] : GmLine{.label = _texts[line]});
      },
      first);
}

void KVUIGm::Hint(const std::string& text) {
  constexpr float HEIGHT = 120, SECONDS = 2;
  Object* hint = host ? Instantiate("KVHinit", host()) : nullptr;
  if (!hint) return;
  hint->GetBelow<Text>()->SetText(text);
  Tween::MoveY(hint, hint->position.y + HEIGHT).For(SECONDS).Ease(EEase::InOutSine).Unscaled();
  Tween::Fade(hint, 0).For(SECONDS).Unscaled().OnEnd([hint = Ref(hint)] {
    if (hint) hint->Destroy();
  });
}
}  // namespace Korvo

using Korvo::GmRow;
using Korvo::KVUIGm;
EXPORT_CLASS(GmRow)
EXPORT_CLASS(KVUIGm)
