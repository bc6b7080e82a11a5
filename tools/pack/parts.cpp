// content/parts.txt -> parts, and a pack cut into them: PACK -> FOLDER/1.pack, 2.pack and so on.
#include <sstream>

#include "config/ConfigLoader.h"
#include "config/Texts.h"
#include "engine/Font.h"
#include "engine/Utf8.h"
#include "pack/Packer.h"

// "font/cjk" of a pack with nothing but these letters.
Packer::Bytes CutLetters(const Pack& pack, const std::set<char32_t>& letters);

namespace {
constexpr int BEST = 19;  // how hard pages are compressed: phones fetch them often, and it takes seconds once

// What each line names.
std::vector<std::vector<std::string>> ReadOrder(const std::string& text) {
  std::vector<std::vector<std::string>> parts;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::vector<std::string> names;
    // A comment gives an empty list instead of none, as an empty line does, so that PackParts can
    // count lines by counting lists. SplitPack skips the empty ones.
    if (!line.starts_with('#')) names.assign(std::istream_iterator<std::string>(words), {});
    parts.push_back(std::move(names));
  }
  return parts;
}

// All letters of the game's own texts, and of nobody's name.
std::set<char32_t> LettersOfTexts(const Pack& pack) {
  // Must come first, as GetList below reads what this instance holds.
  LanguageConfig::Instance().Read(pack.Find("table/" + LanguageConfig::Instance().Asset()));
  std::set<char32_t> letters;
  // NextCharacter takes the letter off the front of rest, which ends the inner loop.
  for (const LanguageCfg& row : LanguageConfig::GetList())
    for (const std::string* text : {&row.zh, &row.tc, &row.ja, &row.ko, &row.en, &row.de, &row.fr, &row.es, &row.pt})
      for (std::string_view rest = *text; !rest.empty();) letters.insert(NextCharacter(rest));
  return letters;
}
}  // namespace

void PackParts(Packer& packer) {
  const std::string file = "parts.txt", text = packer.Read(file);
  constexpr std::pair<std::string_view, std::string_view> KINDS[] = {
      {"page/", "Place"}, {"music/", "Sound"}, {"font/", "Typeface"}};
  int number = 0;
  for (const auto& names : ReadOrder(text)) {
    ++number;
    for (const std::string& name : names) {
      // The prefix decides what the rest of the name must be: "music/theme" needs a Sound called
      // theme.
      const auto* kind = std::ranges::find_if(KINDS, [&](const auto& k) { return name.starts_with(k.first); });
      if (kind == std::end(KINDS))
        packer.Report({file, number, 1}, fmt::format("\"{}\" is neither page/ nor music/ nor font/", name));
      else if (!packer.Define("Part", name))
        packer.Report({file, number, 1}, name + " stands here twice");
      else
        packer.Refer(kind->second, std::string_view(name).substr(kind->first.size()), {file, number, 1});
    }
  }
  // Added as written, comments and all, since SplitPack reads it with ReadOrder again.
  packer.Add({"parts", BytesOf(text)});
}

std::vector<std::vector<std::string>> SplitPack(const Pack& pack) {
  std::map<std::string, std::size_t, std::less<>> listed;
  std::vector<std::vector<std::string>> parts;
  for (const auto& names : ReadOrder(std::string(pack.FindText("parts")))) {
    if (names.empty()) continue;
    // Parts are numbered by the lines that name something: with a comment above, the second such
    // line still gets index 1.
    for (const std::string& name : names) listed[name] = parts.size();
    parts.emplace_back();
  }
  // One more part than there are lines, for pages and music that none of them names.
  parts.emplace_back();
  std::vector<std::string> places;
  std::istringstream words{std::string(pack.FindText("picture/places"))};
  places.assign(std::istream_iterator<std::string>(words), {});
  for (std::string_view name : pack.Names("")) {
    std::string known(name);
    const bool isPage = name.starts_with("page/");
    // The pack numbers its pages, while parts.txt names them by place. If the word at index 3 of
    // picture/places is "town", page/3 is looked up as page/town; the part still gets the name
    // page/3, under which the pack finds it.
    if (const std::size_t page = isPage ? std::stoul(known.substr(5)) : 0; isPage && page < places.size())
      known = "page/" + places[page];
    const auto found = listed.find(known);
    // Unlisted pages and music can wait for the last part; all else that is unlisted, such as
    // tables, goes into the first.
    const std::size_t last = isPage || name.starts_with("music/") ? parts.size() - 1 : 0;
    parts[found == listed.end() ? last : found->second].emplace_back(name);
  }
  // Moves the later parts up, so that the files are numbered without gaps.
  std::erase_if(parts, [](const auto& names) { return names.empty(); });
  return parts;
}

int WriteParts(Packer& packer, const std::string& from, const std::filesystem::path& folder) {
  Pack pack;
  std::string problem = pack.Open(from);
  const auto parts = SplitPack(pack);
  std::string later;
  // One line for each pack after the first, such as "2.pack page/3 music/theme". It travels in the
  // first pack, under Pack::LATER.
  for (std::size_t i = 1; i < parts.size(); ++i) later += fmt::format("{}.pack {}\n", i + 1, fmt::join(parts[i], " "));
  std::filesystem::create_directories(folder);
  // Stops at the first problem, and does not begin if the pack could not be opened.
  for (std::size_t i = 0; i < parts.size() && problem.empty(); ++i) {
    // Sized beforehand so that each call fills its own place, and the order stays that of parts[i]
    // whichever call ends first.
    std::vector<PackEntry> entries(parts[i].size());
    packer.Each(entries.size(), [&](std::size_t at) {
      const std::string& name = parts[i][at];
      const std::span<const std::byte> bytes = pack.Find(name);
      // Whatever else can be compressed is so on its way, and lies in memory as it is.
      if (name.starts_with("page/")) {
        const std::string_view all(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        const auto key = fmt::format("{} {}", BEST, std::hash<std::string_view>()(all));
        entries[at] = {name, *packer.Remember(key, [&] { return std::optional(Compress(bytes, BEST)); }), true};
      } else {
        entries[at] = {name, {bytes.begin(), bytes.end()}};
      }
    });
    if (i == 0) {
      entries.push_back({std::string(Pack::LATER), BytesOf(later)});
      // If the full typeface comes in a later pack, the first brings one with just the letters of
      // the game's texts, so that these can be shown until then.
      if (pack.Contains("font/cjk") && std::ranges::find(parts[0], "font/cjk") == parts[0].end())
        entries.push_back({"font/cjk_first", CutLetters(pack, LettersOfTexts(pack))});
    }
    problem = WritePack((folder / fmt::format("{}.pack", i + 1)).string(), std::move(entries));
  }
  fmt::print(stderr, "{}{}", problem, problem.empty() ? "" : "\n");
  return problem.empty() ? 0 : 1;
}
