/*
 * Lists what is known of the player: values computed for the strategy, to be read only, and the
 * stored fields, of which the plain ones can be edited. The preparing calls on the user data run
 * before any value is read.
 */
#include "engine/Json.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSUserPortrait.h"

namespace Korvo {
std::vector<GmLine> PlayerPage() {
  KVDUserData& my = KVDUserData::GetInstance();
  my.InitCommonProperties();
  my.InitAllLvTimesStartPre();
  my.InitAllLvConsumePre();
  std::vector<GmLine> lines = {GmHeading("What the strategy may ask")};
  for (const auto& [name, compute] : KVOPSUserPortrait::Instance().computed)
    lines.push_back({.label = name, .value = std::to_string(compute())});

  lines.push_back(GmHeading("What is stored of him"));
  for (const std::string_view name : ProfileRecord::FieldNames()) {
    const FieldRef field = my.Field(name);
    // Lists and yes-or-no fields are shown as JSON and get no edit.
    const bool isPlain = field.type->kind != Type::List && field.type->kind != Type::Bool;
    GmLine line{.label = std::string(name), .value = isPlain ? ToText(field) : ToJson(field)};
    if (isPlain)
      line.edit = [name](const std::string& written) {
        // The field is looked up again at the time of writing. An empty result means the text was
        // refused, and the hint says so.
        const auto now = KVUtil::Amend(KVDUserData::GetInstance().Field(name), written);
        KVUIGm::Hint(now ? fmt::format("{} is {}", name, *now) : fmt::format("{} can't be \"{}\"", name, written));
        KVUIGm::Refresh();
      };
    lines.push_back(std::move(line));
  }
  return lines;
}
}  // namespace Korvo
