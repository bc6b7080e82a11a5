#include "ui/parts/AttrItem.h"

#include "config/Skills.h"
#include "framework/Util.h"

void AttrItem::Show(const AttributeCfg& row, float now, float next) {
  const auto write = [&row](float value) {
    return Util::ToStringDecimal(std::abs(value), row.IsPercent, 1, row.IsInt);
  };
  Show(row, Util::GetLocalize(AttrExt::Name(row, now)), write(now), next == now ? "" : write(next - now));
}

void AttrItem::Show(const AttributeCfg& row, std::string_view name, std::string_view value, std::string_view more) {
  icon->SetSprite(row.Icon);
  textName->SetText(name);
  textValue->SetText(more.empty() ? std::string(value) : fmt::format("{} <color=gain>+{}</color>", value, more));
}
EXPORT_CLASS(AttrItem)
