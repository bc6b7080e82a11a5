#include "app/Script.h"
#include "player/SettingModule.h"

// What only this game knows: its words for scripts grow with it.

namespace {
Task<> Language(Script& script) {
  const std::string name = script.Take();
  ELanguageType language = ELanguageType::None;
  if (!EnumFromName(name, language) || language == ELanguageType::None)
    throw Script::Failure(fmt::format("there is no language '{}'", name));
  SettingModule::Instance().SetLanguage(language);
  co_await NextFrame();
}

constexpr ScriptCommand COMMANDS[] = {
    {"language", "language German", Language},
};

constexpr ScriptValue VALUES[] = {
    {"language", [] { return std::string(EnumName(SettingModule::Instance().Language())); }},
};
}  // namespace

ScriptTopic GameTopic() { return {.commands = COMMANDS, .values = VALUES, .places = {}}; }
