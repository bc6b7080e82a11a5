/*
 * Runs a panel that plays vibration presets and lets the user build patterns with sliders. A
 * pattern travels as text: ReadPattern turns it into steps, ShowRows spreads them over slider
 * rows, and BuildPatternText reads the rows back into text to play or keep. While the editor is
 * open, the sliders alone hold the unsaved numbers. What is kept goes into _own, and _editing says
 * which entry a save replaces, so it is set before the editor is shown.
 */
#include "engine/Button.h"
#include "engine/ProgressBar.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "services/base/KVUtil.h"
#include "services/device/Device.h"
#include "services/panel/KVHinit.h"

namespace Korvo {
namespace {
struct VibrationPreset {
  std::string label, value;
};
// Steps of a pause, a strength and a length, such as 0-120-80;90-200-120.
using Step = std::array<int, 3>;
// Both are in the order pause, strength, length: NEW is the step a fresh row starts with, MOST the
// upper bound of each number.
constexpr Step NEW = {100, 125, 0}, MOST = {500, 255, 500};

// Parts that are no three numbers go; each number is brought into its bounds.
std::vector<Step> ReadPattern(const std::string& pattern) {
  std::vector<Step> steps;
  // A text of n characters holds at most n separators, so n + 1 is room for all its parts.
  for (const std::string& part : KVUtil::GetStringBySplit(pattern, ';', pattern.size() + 1)) {
    const auto numbers = KVUtil::GetStringBySplit(part, '-', part.size() + 1);
    // "5-6" is dropped here, while of "1-2-3-4" the first three numbers are used.
    if (numbers.size() < NEW.size()) continue;
    // The step starts as NEW, so a number that ParseInt leaves unwritten keeps the default of its
    // place.
    Step& step = steps.emplace_back(NEW);
    for (std::size_t i = 0; i < step.size(); ++i) {
      ParseInt(numbers[i], step[i]);
      // "900-300-80" becomes 500-255-80.
      step[i] = std::clamp(step[i], 0, MOST[i]);
    }
  }
  // The result has at least one step, so the editor has a row to show even if no part could be
  // used.
  if (steps.empty()) steps.push_back(NEW);
  return steps;
}

void PlayPattern(const std::string& pattern) {
  DeviceQueries::UTVibratePattern(pattern);
  KVHinit::ShowUI("plays " + pattern);
}
void Copy(const std::string& pattern) {
  DeviceQueries::UTCopyToClip(pattern);
  KVHinit::ShowUI("in the clipboard: " + pattern);
}
}  // namespace

// A step of a pattern, with a slider for each number.
class KVUISegment final : public Component {
 public:
  void Show(const Step& step) {
    // There must be at least three sliders, one for each number in the order of Step; Get relies
    // on the same.
    for (std::size_t i = 0; i < step.size(); ++i) sliders[i]->SetValue(static_cast<float>(step[i]));
    ShowValues();
  }
  Step Get() const {
    Step step{};
    // The cast cuts off fractions: a slider at 120.9 counts as 120.
    for (std::size_t i = 0; i < step.size(); ++i) step[i] = static_cast<int>(sliders[i]->value);
    return step;
  }
  void ShowValues() {
    // Each text shows the number at its own index, so there may be no more than three texts.
    for (std::size_t i = 0; i < values.size(); ++i) values[i]->SetText(std::to_string(Get()[i]));
  }
  std::vector<Bound<Slider>> sliders;
  std::vector<Bound<Text>> values;
  FIELDS_OF(Component, sliders, values)
  ACTIONS(&KVUISegment::ShowValues)
};

// How the phone vibrates: presets, and patterns of one's own, which last as long as the panel.
class KVUIVibratorSV final : public Component {
 public:
  void OnCreated() override {
    // Makes a tap action out of a device call that takes a number: "Middling" calls it with 2 and
    // then shows "Middling, 2". The preset's value must therefore be a plain number here, not a
    // pattern.
    const auto vibrate = [](void (*with)(int)) {
      return [with](const VibrationPreset& preset) {
        with(KVUtil::ParseInt(preset.value));
        KVHinit::ShowUI(preset.label + ", " + preset.value);
      };
    };
    const auto play = [](const VibrationPreset& preset) { PlayPattern(preset.value); };
    // The deed is copied into the row's action, because the clicks come long after this method has
    // returned.
    const auto fill = [this](const auto& deed) {
      return [this, deed](Object& row, const VibrationPreset& preset) { ShowPreset(row, preset, deed); };
    };
    ShowRows(strengthTemp, std::vector<VibrationPreset>{{"Soft", "1"}, {"Middling", "2"}, {"Strong", "3"}},
             fill(vibrate(DeviceQueries::UTVibrator)));
    // The numbers are the same as in the strength rows, but these go through UTVibrate and those
    // through UTVibrator.
    ShowRows(tapTemp, std::vector<VibrationPreset>{{"A tap", "1"}, {"A merge", "2"}, {"A boss falls", "3"}},
             fill(vibrate(DeviceQueries::UTVibrate)));
    ShowRows(patternTemp,
             std::vector<VibrationPreset>{{"A heart", "0-120-80;90-200-120"},
                                          {"Hurray", "0-80-40;60-120-40;60-180-40;60-255-200"},
                                          {"A knock", "0-255-30;200-255-30"},
                                          {"Far thunder", "0-60-300;0-120-200;0-40-400"},
                                          {"A purr", "0-40-60;20-40-60;20-40-60;20-40-60"},
                                          {"An alarm", "0-255-250;150-255-250"}},
             fill(play));
    RebuildCustomList();
  }
  void OnEnabled() override {
    const auto say = [](Text& text, const char* what, bool isSo) {
      text.SetText(fmt::format("{}: {}", what, isSo ? "<color=#9BE564>yes</color>" : "<color=#FF9C90>no</color>"));
    };
    // Asked anew each time the panel is enabled, so the two lines follow what the device says now.
    say(*vibrator, "It can vibrate", DeviceQueries::UTHasVibrator());
    say(*amplitude, "Softly as well as strongly", DeviceQueries::UTIsAmplitudeControl());
  }

  // ---- the editor
  void OnClickNew() { OpenPatternEditor(-1); }
  // Plays the sliders as they stand; nothing is kept by it.
  void OnClickPlay() { PlayPattern(BuildPatternText()); }
  void OnClickAdd() {
    // The sliders are read before the rows are filled again, otherwise the numbers not yet saved
    // would be lost.
    std::vector<Step> steps = Steps();
    steps.push_back(NEW);
    ShowRows(segmentTemp, steps);
  }
  void SavePattern() {
    const std::string pattern = BuildPatternText();
    // An index replaces the value and leaves the label; otherwise an entry is added, and with two
    // kept already it is called "Number 3".
    if (_editing >= 0)
      _own[static_cast<std::size_t>(_editing)].value = pattern;
    else
      _own.push_back({fmt::format("Number {}", _own.size() + 1), pattern});
    KVHinit::ShowUI((_editing >= 0 ? "changed: " : "kept: ") + pattern);
    // The rows hold copies of the presets, so without this the play and copy buttons would still
    // use the old pattern.
    RebuildCustomList();
    ClosePatternEditor();
  }
  void ClosePatternEditor() { ShowEditor(false); }

  Bound<ScrollView> scroll;
  Bound<Object> mainPanel, editorPanel, strengthTemp, tapTemp, patternTemp, ownTemp;
  Bound<Text> vibrator, amplitude;
  Bound<KVUISegment> segmentTemp;
  FIELDS_OF(Component, scroll, mainPanel, editorPanel, strengthTemp, tapTemp, patternTemp, ownTemp, vibrator, amplitude,
            segmentTemp)
  ACTIONS(&KVUIVibratorSV::OnClickNew, &KVUIVibratorSV::OnClickPlay, &KVUIVibratorSV::OnClickAdd,
          &KVUIVibratorSV::SavePattern, &KVUIVibratorSV::ClosePatternEditor)

 private:
  // The object needs children "label" and "value" with a Text each, and a Button of its own. The
  // click keeps a copy of the preset, so later changes to the list don't reach it.
  template <class F>
  void ShowPreset(Object& row, const VibrationPreset& preset, F deed) {
    row.Find("label")->Get<Text>()->SetText(preset.label);
    row.Find("value")->Get<Text>()->SetText(preset.value);
    SetClick(row, [preset, deed] { deed(preset); });
  }
  void SetClick(Object& object, std::function<void()> deed) {
    object.Get<Button>()->clicked.Set(life, std::move(deed));
  }

  void RebuildCustomList() {
    ShowRows(ownTemp, _own, [this](Object& row, const VibrationPreset& preset, int i) {
      ShowPreset(*row.Find("btn_play"), preset, [](const VibrationPreset& own) { PlayPattern(own.value); });
      // Edit keeps the index, not the text, and so opens whatever the entry holds by then. The
      // index stays right because entries are added at the end and none is removed.
      SetClick(*row.Find("btn_edit"), [this, i] { OpenPatternEditor(i); });
      SetClick(*row.Find("btn_copy"), [pattern = preset.value] { Copy(pattern); });
    });
  }
  // A negative index opens a new pattern, which SavePattern then appends.
  void OpenPatternEditor(int own) {
    _editing = own;
    ShowRows(segmentTemp, ReadPattern(own < 0 ? "" : _own[static_cast<std::size_t>(own)].value));
    ShowEditor(true);
  }
  // One of the two panels is on while the other is off, and the shared scroll view is put back to
  // the same position at each change.
  void ShowEditor(bool isOn) {
    editorPanel->SetActive(isOn);
    mainPanel->SetActive(!isOn);
    scroll->SetNormalized({0, 1});
  }

  std::vector<Step> Steps() const {
    std::vector<Step> steps;
    // The rows are siblings of the template. Those switched off are skipped, and each that is on
    // must carry a KVUISegment.
    for (const Object* row : segmentTemp->object->Parent()->Children())
      if (row->IsActiveSelf()) steps.push_back(row->Get<KVUISegment>()->Get());
    return steps;
  }
  // Reverses ReadPattern: steps {0, 120, 80} and {90, 200, 120} give "0-120-80;90-200-120". The
  // separator goes before each step but the first.
  std::string BuildPatternText() const {
    std::string pattern;
    for (const Step& step : Steps())
      pattern += fmt::format("{}{}-{}-{}", pattern.empty() ? "" : ";", step[0], step[1], step[2]);
    return pattern;
  }

  std::vector<VibrationPreset> _own;
  int _editing = -1;  // of them; a new one if it is none
};
}  // namespace Korvo

using Korvo::KVUISegment;
using Korvo::KVUIVibratorSV;
EXPORT_CLASS(KVUISegment)
EXPORT_CLASS(KVUIVibratorSV)
