#include "app/Options.h"

#include <charconv>
#include <filesystem>

#include "engine/Fields.h"

std::string ReadOptions(int count, char** arguments, Options& options) {
  options.pack = (std::filesystem::path(arguments[0]).parent_path() / "hearthwall.pack").string();
  const struct {
    std::string_view name;
    std::string* value;
  } TEXTS[] = {{"--pack", &options.pack},          {"--data", &options.data},   {"--script", &options.script},
               {"--shots", &options.shots},        {"--stats", &options.stats}, {"--scene", &options.scene},
               {"--updates", &options.updates},    {"--clock", &options.clock}, {"--ranking", &options.ranking},
               {"--authority", &options.authority}};
  const struct {
    std::string_view name;
    bool* value;
  } FLAGS[] = {{"--offscreen", &options.offscreen},
               {"--check", &options.check},
               {"--renew", &options.renew},
               {"--tester", &options.tester}};
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    auto flag = std::find_if(std::begin(FLAGS), std::end(FLAGS), [&](const auto& f) { return f.name == name; });
    if (flag != std::end(FLAGS)) {
      *flag->value = true;
      continue;
    }
    if (i + 1 == count) return fmt::format("{} is unknown or needs a value", name);
    std::string_view value = arguments[++i];
    auto text = std::find_if(std::begin(TEXTS), std::end(TEXTS), [&](const auto& t) { return t.name == name; });
    if (text != std::end(TEXTS)) {
      *text->value = value;
    } else if (name == "--seed") {
      auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), options.seed);
      if (error != std::errc{} || end != value.data() + value.size()) return "--seed needs a whole number";
    } else if (name == "--size") {
      std::size_t x = value.find('x');
      if (x == value.npos || !ParseInt(value.substr(0, x), options.pixels.x) ||
          !ParseInt(value.substr(x + 1), options.pixels.y) || std::min(options.pixels.x, options.pixels.y) < 64 ||
          std::max(options.pixels.x, options.pixels.y) > 8192)
        return "--size needs something like 720x1280";
    } else if (name == "--script-line") {
      if (!ParseInt(value, options.scriptLine)) return "--script-line needs a number";
    } else if (name == "--script-time") {
      if (!ParseDouble(value, options.scriptTime)) return "--script-time needs a number";
    } else {
      return fmt::format("{} is unknown", name);
    }
  }
  return options.offscreen && options.script.empty() ? "--offscreen needs a --script that plays" : "";
}
