// content/sounds/*.xml -> sound/NAME
#include <fstream>

#include "pack/Synth.h"
#include "pack/XmlFile.h"

namespace {
constexpr float LOUDNESS = -20;  // decibels, the same for all: the table of sounds says how loud each is played
constexpr float QUALITY = .2f;

struct Wanted {
  std::string name, text;  // what it is made of, as written
  Synth::Recipe recipe;
};

template <class T>
void ReadFields(Packer& packer, const XmlFile& xml, pugi::xml_node node, T& record) {
  for (pugi::xml_attribute attribute : node.attributes()) {
    FieldRef field = FindField(TypeOf<T>::type, &record, attribute.name());
    if (!field.type)
      packer.Report(xml.At(attribute), fmt::format("there is no \"{}\" here", attribute.name()));
    else if (!FromText(field, attribute.value()))
      packer.Report(xml.At(attribute), fmt::format("\"{}\" does not fit", attribute.value()));
  }
}

bool ReadLayer(Packer& packer, const XmlFile& xml, pugi::xml_node node, Synth::Layer& layer) {
  std::string kind = node.name();
  if (!kind.empty()) kind[0] = static_cast<char>(std::toupper(kind[0]));
  if (!EnumFromName(kind, layer.kind)) {
    packer.Report(xml.At(node), fmt::format("nothing sounds like \"{}\"", node.name()));
    return false;
  }
  ReadFields(packer, xml, node, layer);
  const auto fits = [](float value, float least, float most) { return value >= least && value <= most; };
  bool isSound = fits(layer.seconds, .001f, 20) && fits(layer.at, 0, 20) && fits(layer.every, 0, 20) &&
                 layer.times >= 1 && layer.times <= 100 && fits(layer.width, .05f, 8) && !layer.hz.empty();
  for (float hz : layer.hz) isSound &= fits(hz, 20, 20000);
  if (!isSound) packer.Report(xml.At(node), "is out of range: 20 seconds, 100 times and 20 to 20000 hertz at most");
  return isSound;
}

// steps="0 2 4": three sounds, name0 to name2, that many half tones higher.
void ReadSound(Packer& packer, const XmlFile& xml, pugi::xml_node node, std::vector<Wanted>& all) {
  std::string name = node.attribute("name").value();
  std::vector<float> steps;
  if (name.empty()) return packer.Report(xml.At(node), "a sound needs a name");
  if (pugi::xml_attribute attribute = node.attribute("steps");
      attribute && (!FromText({&TypeOf<std::vector<float>>::type, &steps}, attribute.value()) || steps.empty()))
    return packer.Report(xml.At(attribute), "are half tones, parted by blanks");
  const auto start = static_cast<std::size_t>(node.offset_debug());
  const auto end =
      node.next_sibling() ? static_cast<std::size_t>(node.next_sibling().offset_debug()) : xml.Text().size();
  Wanted wanted{.name = name, .text = xml.Text().substr(start, end - start), .recipe = {}};
  node.remove_attribute("name");
  node.remove_attribute("steps");
  ReadFields(packer, xml, node, wanted.recipe);
  for (pugi::xml_node child : node.children())
    if (Synth::Layer layer; child.type() == pugi::node_element && ReadLayer(packer, xml, child, layer))
      wanted.recipe.layers.push_back(std::move(layer));
  if (!node.first_child()) packer.Report(xml.At(node), "nothing is heard of it");
  if (wanted.recipe.layers.empty()) return;
  if (steps.empty()) {
    all.push_back(std::move(wanted));
    return;
  }
  for (std::size_t i = 0; i < steps.size(); ++i) {
    Wanted& one = all.emplace_back(wanted);
    one.name += fmt::to_string(i);
    for (Synth::Layer& layer : one.recipe.layers)
      for (float& hz : layer.hz) hz *= std::exp2(steps[i] / 12);
  }
}
}  // namespace

void PackSounds(Packer& packer) {
  std::vector<Wanted> all;
  for (const std::string& file : packer.Files("sounds", ".xml")) {
    XmlFile xml(packer, file);
    for (pugi::xml_node node : xml.Root().children())
      if (node.type() == pugi::node_element) ReadSound(packer, xml, node, all);
  }
  for (const Wanted& wanted : all) {
    if (!packer.Define("Sound", wanted.name)) packer.Report({"sounds"}, fmt::format("{} is there twice", wanted.name));
  }
  packer.Each(all.size(), [&](std::size_t i) {
    const Wanted& wanted = all[i];
    auto ogg = packer.Remember(fmt::format("sound {} {} {}", MADE_BY, wanted.name, wanted.text), [&] {
      std::vector<Synth::Samples> sound{Synth::Render(wanted.recipe)};
      if (!wanted.recipe.loop) Synth::Trim(sound);
      Synth::Level(sound, LOUDNESS + wanted.recipe.loud, .2f);
      return std::optional(Synth::Encode(sound, QUALITY));
    });
    packer.Add({"sound/" + wanted.name, std::move(*ogg)});
  });
}

int WriteSounds(const std::string& packPath, const std::filesystem::path& folder) {
  Pack pack;
  if (std::string problem = pack.Open(packPath); !problem.empty()) {
    fmt::print(stderr, "{}\n", problem);
    return 1;
  }
  for (std::string_view kind : {"sound/", "music/"})
    for (std::string_view name : pack.Names(kind)) {
      const std::filesystem::path path = folder / (std::string(name) + ".ogg");
      std::filesystem::create_directories(path.parent_path());
      const auto bytes = pack.Find(name);
      std::ofstream(path, std::ios::binary)
          .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }
  return 0;
}
