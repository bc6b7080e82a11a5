#pragma once
#include "config/Enums.h"
#include "engine/Fields.h"

// The records of the game's 51 tables and how to reach them:
//
//   if (const TalentCfg* row = TalentConfig::Get(id)) Apply(*row);
//   for (const TalentCfg& row : TalentConfig::GetList()) ...
//
// Every field has its place in the stored table, so the order of the members and of FIELDS never changes; a new one
// goes to the end. Records are read once at the start and never change.
template <class T, auto Key = &T::ID>
class ConfigTable;

// What a text of a record must name.
using IconName = Named<"Picture", "icon/">;
using EffectName = TemplateName;
using WindowName = Named<"Window">;
using LayoutName = Named<"Layout">;
using BuffClass = Named<"Buff">;
using SkillClass = Named<"Skill">;

// A list that is stored as one text, such as "2101|8;2102|2". Separators parts its groups, entries and the parts of an
// entry, blank for a level it lacks. Rows write it like every list: `2101:8 2102:2`, groups parted by `/`.
template <detail::Literal Separators, class T = void>
struct ListText : std::string {
  using std::string::string;
  ListText(std::string text) : std::string(std::move(text)) {}
};
template <detail::Literal Separators, class T>
struct TypeOf<ListText<Separators, T>> {
  static constexpr Type Make() {
    Type t = TypeOf<std::string>::type;
    t.separators = Separators;
    if constexpr (!std::is_void_v<T>) t.refers = detail::NameOf<T>();
    return t;
  }
  static constexpr Type type = Make();
};
