#include "services/base/KVUText.h"

#include "engine/TextLayout.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"

namespace Korvo {
namespace {
// Lines of the levels 1 to 4 are told apart by colour.
constexpr const char* COLOURS[] = {"#8FD3FF", "#9BE564", "#FFC81F", "#FF9C90"};

template <class Lines>
std::vector<std::string> ToPages(const Lines& lines) {
  std::vector<std::string> pages;
  std::size_t count = 0;
  for (const std::string* line : lines) {
    if (count++ % KVUText::PAGE == 0) pages.emplace_back();
    pages.back() += *line + '\n';
  }
  return pages;
}
}  // namespace

void KVUText::Init() {
  KVUCallback::Instance().AddListener(CODE_NATIVE_LOG,
                                      [this](const std::string& payload) { OnNativeLogLine(payload); });
}

void KVUText::SetText(std::string_view tag, std::string_view text, int level, std::string_view node) {
  Add({std::string(text), {std::string(node), "", std::string(tag)}}, level);
}

// "tag|text"
void KVUText::OnNativeLogLine(const std::string& payload) {
  const std::size_t end = payload.find('|');
  if (end != payload.npos) Add({payload.substr(end + 1), {"", payload.substr(0, end), ""}}, 0);
}

void KVUText::Add(Line line, int level) {
  line.number = ++_lineNumber;
  line.time = clock ? clock() : 0;
  line.text = fmt::format("{} {}", line.number, WithoutMarkup(line.text));
  if (level >= 1 && level <= 4) line.text = fmt::format("<color={}>{}</color>", COLOURS[level - 1], line.text);
  if (_capture) _capture->text += line.text + '\n';
  _lines.push_back(std::move(line));
  if (_lines.size() > MOST) _lines.pop_front();
}

// Names of several kinds may be the same: the first kind that has lines counts.
KVUText::Kind KVUText::KindOf(std::string_view name, std::initializer_list<Kind> order) const {
  for (const Kind kind : order)
    for (const Line& line : _lines)
      if (!name.empty() && line.names[kind] == name) return kind;
  return NONE;
}

std::vector<std::string> KVUText::GetText(std::span<const std::string> names) const {
  std::vector<std::pair<Kind, std::string_view>> wanted;
  for (const std::string& name : names) wanted.emplace_back(KindOf(name, {Node, Native, Tag}), name);
  std::vector<const std::string*> found;
  for (const Line& line : _lines)
    if (std::any_of(wanted.begin(), wanted.end(),
                    [&](const auto& want) { return want.first != NONE && line.names[want.first] == want.second; }))
      found.push_back(&line.text);
  return ToPages(found);
}

std::string KVUText::GetText(std::string_view tag) const {
  std::string text;
  for (const Line& line : _lines)
    if (line.names[Tag] == tag) text += line.text + '\n';
  return text;
}

std::vector<std::string> KVUText::GetAllText() const {
  std::vector<const std::string*> all;
  for (const Line& line : _lines) all.push_back(&line.text);
  return ToPages(all);
}

std::vector<std::string> KVUText::GetNodeNames() const {
  std::vector<std::string> names;
  for (const Line& line : _lines)
    if (const std::string& node = line.names[Node];
        !node.empty() && std::find(names.begin(), names.end(), node) == names.end())
      names.push_back(node);
  return names;
}

void KVUText::RemoveText(std::span<const std::string> names) {
  for (const std::string& name : names) {
    if (name == ALL) return _lines.clear();
    const Kind kind = KindOf(name, {Native, Node, Tag});
    if (kind == NONE) continue;
    for (Line& line : _lines)
      if (line.names[kind] == name) line.names[kind].clear();
  }
}

std::int64_t KVUText::TimeOf(int lineNumber) const {
  const auto line = std::lower_bound(_lines.begin(), _lines.end(), lineNumber,
                                     [](const Line& line, int number) { return line.number < number; });
  return line != _lines.end() && line->number == lineNumber ? line->time : 0;
}

KVUText::Capture::Capture() { Instance()._capture = this; }
KVUText::Capture::~Capture() { Instance()._capture = nullptr; }
}  // namespace Korvo
