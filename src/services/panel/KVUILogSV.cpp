/*
 * Splits texts into lines and shows them in pages, with time and colour, narrowed by a search.
 * ShowUI fills _lines, OnSearch gathers the matches in _found, GoTo picks a page and RefreshPage
 * hands that part to the list. _found points into _lines, so whatever changes _lines must run
 * OnSearch again before anything is shown. Sharing takes the matches of all pages, not just the
 * one in view.
 */
#include "services/panel/KVUILogSV.h"

#include "engine/Image.h"
#include "services/base/KVUText.h"
#include "services/base/KVUtil.h"
#include "services/device/Device.h"
#include "services/panel/KVHinit.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
// A line as KVUText keeps it: "<color=#8FD3FF>100012 Strategy: ...</color>". What others wrote is never markup.
struct Line {
  // Number and text are views into the string given, which must outlive the Line. From the line
  // above, number becomes "100012" and text "Strategy: ...".
  explicit Line(std::string_view whole) : text(whole) {
    constexpr std::string_view BEGIN = "<color=", END = "</color>";
    if (const std::size_t end = text.find('>'); text.starts_with(BEGIN) && end != text.npos && text.ends_with(END)) {
      ParseColour(text.substr(BEGIN.size(), end - BEGIN.size()), colour);
      text = text.substr(end + 1, text.size() - END.size() - end - 1);
    }
    // A shorter number belongs to the text: "42 coins" stays whole. A line of nothing but digits
    // also stays whole, and the test of the size comes before text[digits] is read.
    constexpr std::size_t LEAST = 6;
    const std::size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
    if (digits < LEAST || digits == text.size() || text[digits] != ' ') return;
    number = text.substr(0, digits);
    text.remove_prefix(digits + 1);
  }
  Colour colour;
  std::string_view number, text;
};

// Lists without blanks may end a line at their commas.
std::string Airy(std::string_view text) {
  std::string airy;
  for (std::size_t i = 0; i < text.size(); ++i) {
    airy += text[i];
    // "a","b" gets a blank after its comma, while 1,2 stays as it is.
    if (text[i] == ',' && i + 1 < text.size() && text[i + 1] == '"') airy += ' ';
  }
  return airy;
}

// "Fri 20:15"
std::string TimeOf(const Line& line) {
  constexpr const char* DAYS[] = {"", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
  const std::int64_t time = KVUText::Instance().TimeOf(KVUtil::ParseInt(line.number));
  // A time of 0 means that none is known and gives an empty text. The first entry of DAYS is blank
  // so that Monday can be 1. ToText must give at least 11 characters, or substr throws.
  return time ? fmt::format("{} {}", DAYS[KVUNetworkTime::GetWeek(time)], KVUTime::ToText(time).substr(11, 5)) : "";
}

// Ignores case. An empty part is found in any text that isn't empty, which is how OnSearch("")
// lists all lines.
bool Has(std::string_view text, std::string_view part) {
  const auto isSame = [](char a, char b) {
    return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
  };
  return std::search(text.begin(), text.end(), part.begin(), part.end(), isSame) != text.end();
}
}  // namespace

class KVUILogLine final : public Component {
 public:
  void Show(const std::string& whole, int place) {
    const Line line(whole);
    time->SetText(TimeOf(line));
    text->SetText(Airy(line.text));
    text->colour = line.colour;
    ground->object->alpha = place % 2 ? .35f : .8f;
  }
  // How high it is with that text.
  float HeightOf(const std::string& whole) const {
    constexpr float MARGIN = 14;
    static TextLayout layout;
    // Measures the same text that Show puts into the row, added blanks included; otherwise the
    // height would not fit what is drawn.
    const std::string shown = Airy(Line(whole).text);
    layout.Set({.text = shown,
                .style = &FindTextStyle(text->style),
                .size = text->fontSize,
                .room = {text->object->Size().x, 0},
                .markup = false});
    return layout.Size().y + MARGIN;
  }
  Bound<Text> time, text;
  Bound<Image> ground;
  FIELDS_OF(Component, time, text, ground)
};

void KVUILogSV::ShowUI(std::vector<std::string> texts, std::vector<std::string> tagList) {
  _lines.clear();
  // A text of n characters has at most n + 1 pieces, so this limit cuts nothing off: "a\nb" may
  // have 4 and has 2.
  for (const std::string& text : texts)
    for (std::string& line : KVUtil::GetStringBySplit(text, '\n', text.size() + 1))
      if (!line.empty()) _lines.push_back(std::move(line));
  _tags = std::move(tagList);
  object->SetActive(true);
  search->SetText("", false);
  // Builds _found anew, since its pointers went stale when _lines was cleared.
  OnSearch("");
}
void KVUILogSV::Close() {
  object->SetActive(false);
  // Comes after the object is off, because KVUIGm listens and asks whether it is active to choose
  // the title.
  closed();
}

std::string KVUILogSV::Title() const {
  if (_tags.empty()) return "What was said";
  // Three lines of Push and Ads read "3 lines of Push, Ads"; with ALL it is just "3 lines".
  const bool isAll = _tags.front() == KVUText::ALL;
  const std::string of = isAll ? std::string() : fmt::to_string(fmt::join(_tags, ", "));
  return fmt::format("{} line{}{}{}", _lines.size(), _lines.size() == 1 ? "" : "s", of.empty() ? "" : " of ", of);
}

void KVUILogSV::OnSearch(const std::string& text) {
  _found.clear();
  for (const std::string& line : _lines)
    if (Has(line, text)) _found.push_back(&line);
  GoTo(0);
}

void KVUILogSV::GoTo(int wanted) {
  // Going beyond either end stays on the last page there. With 500 lines Last() is 0, with 501 it
  // is 1.
  _page = std::clamp(wanted, 0, Last());
  RefreshPage();
}
void KVUILogSV::RefreshPage() {
  // Relies on the clamp in GoTo: a page beyond the end would make _found.size() - first wrap
  // around.
  const std::size_t first = static_cast<std::size_t>(_page * PAGE);
  const auto lineOf = [this, first](int i) -> const std::string& {
    return *_found[first + static_cast<std::size_t>(i)];
  };
  const KVUILogLine* sample = list->object->GetBelow<KVUILogLine>();
  // Heights are measured on the sample for each line, as long lines wrap and rows differ.
  list->length = [=](int i) { return sample->HeightOf(lineOf(i)); };
  list->Show(std::min<std::size_t>(PAGE, _found.size() - first),
             [=](KVUILogLine& row, int i) { row.Show(lineOf(i), i); });
  nothing->SetActive(_found.empty());
  pages->SetActive(Last() > 0);
  page->SetText(fmt::format("{} of {}", _page + 1, Last() + 1));
}

void KVUILogSV::OnClickUp() { list->SetNormalized({0, 1}); }
void KVUILogSV::OnClickDown() { list->SetNormalized({0, 0}); }

void KVUILogSV::OnClickShare() {
  std::string all;
  for (const std::string* line : _found) {
    const Line parts(*line);
    all += fmt::format("{} {} {}\n", parts.number, TimeOf(parts), parts.text);
  }
  DeviceQueries::UTCopyToClip(all);
  KVHinit::ShowUI(fmt::format("{} lines are in the clipboard", _found.size()));
}

void KVUILogSV::OnClickClear() {
  if (!_tags.empty()) KVUText::Instance().RemoveText(_tags);
  Close();
}
}  // namespace Korvo

using Korvo::KVUILogLine;
using Korvo::KVUILogSV;
EXPORT_CLASS(KVUILogLine)
EXPORT_CLASS(KVUILogSV)
