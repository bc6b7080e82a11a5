/*
 * Builds the page that shows, copies and clears the log, narrowed to the tags the user has marked.
 * The marks are kept in the Chosen singleton, so they outlast each rebuilding of the page, and the
 * actions look them up when tapped. No marks means the whole log.
 */
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/panel/KVUIGm.h"
#include "services/strategy/KVOAutoCheckout.h"

namespace Korvo {
namespace {
struct Chosen final : Singleton<Chosen> {
  std::vector<std::string> tags;
};

std::vector<std::string> ToLines(const std::vector<std::string>& pages) {
  std::vector<std::string> lines;
  for (const std::string& page : pages)
    for (std::string& line : KVUtil::GetStringBySplit(page, '\n', page.size() + 1)) lines.push_back(std::move(line));
  return lines;
}
std::vector<std::string> Read() {
  const auto& tags = Chosen::Instance().tags;
  return ToLines(tags.empty() ? KVUText::Instance().GetAllText() : KVUText::Instance().GetText(tags));
}
}  // namespace

std::vector<GmLine> LogPage() {
  std::vector<GmLine> lines = {
      {.label = "Read", .value = "", .tap = [] { KVUIGm::ShowLines(Read()); }},
      {.label = "Copy",
       .tap =
           [] {
             DeviceQueries::UTCopyToClip(fmt::to_string(fmt::join(Read(), "\n")));
             KVUIGm::Hint("copied");
           }},
      {.label = "Forget",
       .tap =
           [] {
             const auto& tags = Chosen::Instance().tags;
             // Removal goes by name, so with nothing marked the name ALL is passed instead of an
             // empty list.
             KVUText::Instance().RemoveText(tags.empty() ? std::vector<std::string>{KVUText::ALL} : tags);
             KVUIGm::Refresh();
           }},
      {.label = "Look for faults of the strategy",
       .tap =
           [] {
             const std::vector<std::string> own = {"AutoCheckout"};
             // The old lines go first, so that what is shown afterwards comes from this run. They
             // are read as soon as StartCheckout returns.
             KVUText::Instance().RemoveText(own);
             KVOAutoCheckout::StartCheckout();
             KVUIGm::ShowLines(ToLines(KVUText::Instance().GetText(own)));
           }},
      GmHeading("Only these; all if none is marked")};
  const auto add = [&](const std::string& tag) {
    auto& tags = Chosen::Instance().tags;
    // The tap acts on the mark as it was when the line was built. The Refresh after it is needed:
    // without new lines, a second tap would add the tag again instead of taking it away.
    const bool isOn = std::find(tags.begin(), tags.end(), tag) != tags.end();
    lines.push_back({.label = tag,
                     .tap =
                         [tag, isOn] {
                           auto& tags = Chosen::Instance().tags;
                           isOn ? void(std::erase(tags, tag)) : tags.push_back(tag);
                           KVUIGm::Refresh();
                         },
                     .isOn = isOn});
  };
  // A node named like one of the categories below gets two lines that share one mark.
  for (const std::string& node : KVUText::Instance().GetNodeNames()) add(node);
  for (const char* category : {"Strategy", "AutoEvent", "ABTest", "DynamicLevel", "Event", "DeepLink", "Ads", "Push",
                               "Adjust", "Firebase", "CloudStorage", "PGS", "Time", "Game"})
    add(category);
  return lines;
}
}  // namespace Korvo
