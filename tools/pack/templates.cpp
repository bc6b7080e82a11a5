// content/templates/**/NAME.xml -> template/NAME. The game's own loader checks what they say: the first line begins
// with a comment that names the file, and line breaks stay where they were, so that its messages are exact.
#include "config/Config.h"
#include "engine/Template.h"
#include "pack/XmlFile.h"
#include "start/classes.h"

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

// The layers that objects are on, and those that colliders listen to: a misspelt one would never hear anything.
void NoteLayers(Packer& packer, const XmlFile& xml, pugi::xml_node node) {
  for (const pugi::xml_attribute attribute : node.attributes()) {
    const std::string_view name = attribute.name();
    if (name == "layer") packer.Define("Layer", attribute.value());
    if (name == "watches" || name.ends_with(".watches"))
      for (const std::string& layer : SplitText(attribute.value(), '|'))
        packer.Refer("Layer", layer, xml.At(attribute));
  }
  for (const pugi::xml_node child : node.children()) NoteLayers(packer, xml, child);
}
}  // namespace

void PackTemplates(Packer& packer) {
  RegisterGameClasses();
  std::map<std::string, std::string> files;
  for (const std::string& file : packer.Files("templates", ".xml")) {
    XmlFile xml(packer, file);
    if (!xml.Root()) continue;
    std::string name = std::filesystem::path(file).stem().string();
    auto [other, first] = files.emplace(name, file);
    if (!first) {
      packer.Report({file}, fmt::format("{} has the same name", other->second));
      continue;
    }
    packer.Define("Template", name);
    NoteLayers(packer, xml, xml.Root());
    AddTemplate(name, xml.Text(), file);  // later steps look into them
    packer.Add({"template/" + name, BytesOf(fmt::format("<!--{}-->{}", file, Minify(xml.Text())))});
  }
}
