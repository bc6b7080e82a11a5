// content/templates/**/NAME.xml -> template/NAME. The game's own loader checks what they say: the first line begins
// with a comment that names the file, and line breaks stay where they were, so that its messages are exact.
#include <pugixml.hpp>

#include "pack/Packer.h"

namespace {
// Without comments and indentation.
std::string Minify(std::string_view text) {
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i).starts_with("<!--")) {
      std::size_t end = text.find("-->", i) + 3;
      for (; i < end; ++i)
        if (text[i] == '\n') out += '\n';
      --i;
      continue;
    }
    out += text[i];
    std::size_t next = text[i] == '\n' ? text.find_first_not_of(" \t\r", i + 1) : text.npos;
    if (next != text.npos && text[next] == '<') i = next - 1;
  }
  return out;
}
}  // namespace

void PackTemplates(Packer& packer) {
  std::map<std::string, std::string> files;
  for (const std::string& file : packer.Files("templates", ".xml")) {
    std::string text = packer.Read(file);
    pugi::xml_document document;
    if (auto result = document.load_string(text.c_str()); !result) {
      packer.Report(PlaceIn(file, text, static_cast<std::size_t>(result.offset)), result.description());
      continue;
    }
    std::string name = std::filesystem::path(file).stem().string();
    auto [other, first] = files.emplace(name, file);
    if (!first) packer.Report({file}, fmt::format("{} has the same name", other->second));
    packer.Define("Template", name);
    packer.Add({"template/" + name, BytesOf(fmt::format("<!--{}-->{}", file, Minify(text)))});
  }
}
