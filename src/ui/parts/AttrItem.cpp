#include "ui/parts/AttrItem.h"

#include "config/Skills.h"
#include "framework/Util.h"

void AttrItem::Show(const AttributeCfg& row, float now, float next) {
  const auto write = [&row](float value, int decimals = 1) {
    return Util::ToStringDecimal(std::abs(value), row.IsPercent, decimals, row.IsInt);
  };
  std::string more = next == now ? "" : write(next - now);
  if (more == write(0)) more = write(next - now, 2);  // a few hundredths are all that some levels add
  Show(row, Util::GetLocalize(AttrExt::Name(row, now)), write(now), more);
}

void AttrItem::Show(const AttributeCfg& row, std::string_view name, std::string_view value, std::string_view more) {
  icon->SetSprite(row.Icon);
  textName->SetText(name);
  textValue->SetText(more.empty() ? std::string(value) : fmt::format("{} <color=gain>+{}</color>", value, more));
}
EXPORT_CLASS(AttrItem)
