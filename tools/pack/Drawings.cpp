#include "pack/Drawings.h"

#include <set>

#include "engine/Colour.h"
#include "pack/Expression.h"
#include "pack/Letters.h"
#include "pack/XmlFile.h"

namespace {
using Scope = std::map<std::string, Value, std::less<>>;

const std::set<std::string_view> PLAIN_SVG{
    "g",       "path",         "rect",     "circle",         "ellipse",
    "line",    "polygon",      "polyline", "linearGradient", "radialGradient",
    "stop",    "clipPath",     "filter",   "feGaussianBlur", "feOffset",
    "feFlood", "feComposite",  "feMerge",  "feMergeNode",    "feComponentTransfer",
    "feFuncA", "feColorMatrix"};
// What every recipe understands beside its own values.
const std::set<std::string_view> PLACING{"x", "y", "rot", "scale", "opacity"};
const std::map<std::string_view, ETurn> TURNS{{"first", ETurn::First}, {"next", ETurn::Next}, {"board", ETurn::Board}};
constexpr int DEEPEST = 20;  // recipes within recipes

std::string Escape(std::string_view text) {
  std::string safe;
  for (char c : text) {
    if (c == '&')
      safe += "&amp;";
    else if (c == '<')
      safe += "&lt;";
    else if (c == '"')
      safe += "&quot;";
    else
      safe += c;
  }
  return safe;
}

std::vector<std::string> Words(std::string_view text) {
  std::vector<std::string> words;
  for (std::size_t at = 0; (at = text.find_first_not_of(" \n\t\r", at)) != text.npos;) {
    std::size_t end = std::min(text.find_first_of(" \n\t\r", at), text.size());
    words.emplace_back(text.substr(at, end - at));
    at = end;
  }
  return words;
}

class Reader {
 public:
  explicit Reader(Packer& packer)
      : _packer(packer), _letters(packer.packages / "@fontsource/fredoka/files/fredoka-latin-700-normal.woff") {
    for (const std::string& name : packer.Files("pictures", ".xml")) {
      _files.push_back(std::make_unique<XmlFile>(packer, name));
      for (pugi::xml_node node : _files.back()->Root()) {
        Known known{_files.back().get(), node};
        if (node.name() == std::string_view("recipe")) Keep(_recipes, node.attribute("name"), known);
        if (node.name() == std::string_view("defs"))
          for (pugi::xml_node part : node) Keep(_defs, part.attribute("id"), {known.file, part});
      }
    }
  }

  std::vector<Drawing> All() {
    for (const auto& file : _files) {
      _file = file.get();
      ReadList(file->Root(), {});
    }
    for (const Alias& alias : _aliases) {
      bool found = false;
      for (Drawing& d : _drawings) {
        if (auto name = OtherName(d.name, alias)) {
          d.also.push_back(*name);
          found = true;
        }
      }
      if (!found) Report(alias.place, fmt::format("there is no picture \"{}\"", alias.of));
    }
    for (const auto& [name, turn, place] : _early) {
      const auto drawing = std::ranges::find(_drawings, name, &Drawing::name);
      if (drawing == _drawings.end())
        Report(place, fmt::format("there is no picture \"{}\"", name));
      else
        drawing->turn = turn;
    }
    return std::move(_drawings);
  }

 private:
  struct Known {
    const XmlFile* file = nullptr;
    pugi::xml_node node;
  };
  using AllKnown = std::map<std::string, Known, std::less<>>;
  struct Alias {
    std::string of, name;
    Place place;
  };

  void Keep(AllKnown& all, pugi::xml_attribute name, const Known& known) {
    if (!all.emplace(name.value(), known).second)
      Report(known.file->At(known.node), fmt::format("there are two \"{}\"", name.value()));
  }

  // A star at the end of both names stands for the rest of the name.
  static std::optional<std::string> OtherName(std::string_view name, const Alias& alias) {
    if (!alias.of.ends_with('*')) return name == alias.of ? std::optional(alias.name) : std::nullopt;
    std::string_view start = std::string_view(alias.of).substr(0, alias.of.size() - 1);
    if (!name.starts_with(start)) return {};
    return alias.name.substr(0, alias.name.size() - 1) + std::string(name.substr(start.size()));
  }

  void Report(const Place& place, std::string reason) {
    ++_mistakes;
    _packer.Report(place, std::move(reason));
  }
  void Report(pugi::xml_node node, std::string reason) { Report(_file->At(node), std::move(reason)); }

  std::string Filled(pugi::xml_attribute attribute, const Scope& scope) {
    Mistake mistake;
    std::string text = Fill(
        attribute.value(), [&](std::string_view name) { return Find(name, scope); }, mistake);
    if (!mistake.reason.empty()) Report(_file->At(attribute, mistake.offset), mistake.reason);
    return text;
  }
  // A value of the scope or a colour. With a tone in the value "tone", tone.1 is its second colour.
  static std::optional<Value> Find(std::string_view name, const Scope& scope) {
    if (auto found = scope.find(name); found != scope.end()) return found->second;
    std::size_t dot = std::min(name.find('.'), name.size());
    auto tone = scope.find(name.substr(0, dot));
    std::string colourName(name);
    if (tone != scope.end()) colourName = tone->second.Text() + std::string(name.substr(dot));
    Colour colour;
    if (!ParseColour(colourName, colour)) return {};
    return Value(fmt::format("#{:02X}{:02X}{:02X}", colour.r, colour.g, colour.b));
  }
  double Number(pugi::xml_attribute attribute, const Scope& scope, double otherwise) {
    if (!attribute) return otherwise;
    Value value = Value::Of(Filled(attribute, scope));
    if (!value.IsNumber()) Report(_file->At(attribute), fmt::format("\"{}\" is no number", value.Text()));
    return value.Number();
  }
  std::vector<double> Numbers(pugi::xml_attribute attribute, const Scope& scope, std::size_t count) {
    std::vector<double> numbers;
    for (const std::string& word : Words(Filled(attribute, scope)))
      if (Value value = Value::Of(word); value.IsNumber()) numbers.push_back(value.Number());
    if (numbers.size() != count) Report(_file->At(attribute), fmt::format("{} numbers are expected", count));
    numbers.resize(count);
    return numbers;
  }

  // <each tone="green blue">: once for each value; several lists go side by side.
  void Each(pugi::xml_node node, const Scope& scope, const std::function<void(const Scope&)>& body) {
    std::map<std::string, std::vector<std::string>> lists;
    std::size_t count = 0;
    for (pugi::xml_attribute a : node.attributes()) {
      count = std::max(count, (lists[a.name()] = Words(Filled(a, scope))).size());
      if (lists[a.name()].size() != count) return Report(node, "the lists have different lengths");
    }
    for (std::size_t i = 0; i < count; ++i) {
      Scope inner = scope;
      for (const auto& [name, values] : lists) inner.insert_or_assign(name, Value::Of(values[i]));
      body(inner);
    }
  }

  // ---- the list of pictures
  void ReadList(pugi::xml_node parent, const Scope& scope) {
    for (pugi::xml_node node : parent) {
      std::string_view tag = node.name();
      if (tag == "each")
        Each(node, scope, [&](const Scope& inner) { ReadList(node, inner); });
      else if (tag == "picture")
        ReadPicture(node, scope);
      else if (tag == "alias")
        _aliases.push_back(
            {Filled(node.attribute("of"), scope), Filled(node.attribute("name"), scope), _file->At(node)});
      else if (const auto turn = TURNS.find(tag); turn != TURNS.end())
        for (const std::string& name : Words(Filled(node.attribute("pictures"), scope)))
          _early.emplace_back(name, turn->second, _file->At(node));
      else if (tag != "recipe" && tag != "defs")
        Report(node, fmt::format("<{}> is no picture, alias, first, next, board, recipe, defs or each", tag));
    }
  }

  void ReadPicture(pugi::xml_node node, const Scope& scope) {
    static const std::set<std::string_view> KNOWN{"name",  "width", "height",  "reach",
                                                  "slice", "pivot", "density", "seen"};
    for (pugi::xml_attribute a : node.attributes())
      if (!KNOWN.contains(a.name())) Report(_file->At(a), fmt::format("a picture has no \"{}\"", a.name()));
    pugi::xml_node folder = _file->Root();
    const int mistakes = _mistakes;
    Drawing d;
    d.place = _file->At(node);
    d.name = folder.attribute("folder").value() + ("/" + Filled(node.attribute("name"), scope));
    d.scale = Number(folder.attribute("scale"), scope, 1);
    d.density = Number(node.attribute("density"), scope, Number(folder.attribute("density"), scope, 1));
    pugi::xml_attribute seen = node.attribute("seen");
    d.seen = Filled(seen ? seen : folder.attribute("seen"), scope);
    if (d.seen.empty()) d.seen = EVERYWHERE;
    _packer.Define("Place", d.seen);
    d.framed = node.attribute("width");
    double reach = Number(node.attribute("reach"), scope, 60);
    d.min = d.framed ? glm::dvec2{0, 0} : glm::dvec2{-reach, -reach};
    d.max = d.framed ? glm::dvec2{Number(node.attribute("width"), scope, 0), Number(node.attribute("height"), scope, 0)}
                     : glm::dvec2{reach, reach};
    if (!(d.max.x > d.min.x && d.max.y > d.min.y && d.scale > 0 && d.density > 0))
      return Report(node, "the picture has no size");
    d.pivot = (d.min + d.max) / 2.;
    pugi::xml_attribute a = node.attribute("pivot");
    d.standing = a.value() == std::string_view("foot");
    if (a && !d.standing) {
      auto at = Numbers(a, scope, 2);
      d.pivot = {at[0], at[1]};
    }
    if (pugi::xml_attribute slice = node.attribute("slice")) {
      auto in = Numbers(slice, scope, 4);
      d.slice = {static_cast<float>(in[0]), static_cast<float>(in[1]), static_cast<float>(in[2]),
                 static_cast<float>(in[3])};
    }
    _used.clear();
    _definitions.clear();
    std::string body = DrawAll(node, scope);
    d.svg = _definitions + body;
    d.sound = _mistakes == mistakes;
    _drawings.push_back(std::move(d));
  }

  // ---- drawing
  std::string DrawAll(pugi::xml_node parent, const Scope& scope) {
    std::string svg;
    for (pugi::xml_node node : parent) svg += Draw(node, scope);
    return svg;
  }

  std::string Draw(pugi::xml_node node, const Scope& scope) {
    std::string_view tag = node.name();
    if (tag == "each") {
      std::string svg;
      Each(node, scope, [&](const Scope& inner) { svg += DrawAll(node, inner); });
      return svg;
    }
    if (tag == "repeat") {
      std::string svg;
      Scope inner = scope;
      for (int i = 0, n = static_cast<int>(Number(node.attribute("n"), scope, 0)); i < std::min(n, 10'000); ++i) {
        inner.insert_or_assign("i", Value(i));
        svg += DrawAll(node, inner);
      }
      return svg;
    }
    if (tag == "emoji") return fmt::format("<emoji>{}</emoji>", Escape(Filled(node.attribute("name"), scope)));
    if (tag == "letters") {
      std::string path =
          _letters.Path(Filled(node.attribute("text"), scope), Number(node.attribute("size"), scope, 100));
      if (path.empty()) Report(node, "the typeface cannot write this");
      return fmt::format("<path d=\"{}\"/>", path);
    }
    if (auto found = _recipes.find(tag); found != _recipes.end()) return DrawRecipe(node, found->second, scope);
    if (!PLAIN_SVG.contains(tag)) {
      Report(node, fmt::format("there is no recipe \"{}\"", tag));
      return {};
    }
    std::string svg = fmt::format("<{}", tag);
    for (pugi::xml_attribute a : node.attributes()) {
      std::string value = Filled(a, scope);
      if (std::size_t at = value.find("url(#"); at != value.npos) {
        std::string id = value.substr(at + 5, value.find(')', at) - at - 5);
        if (!_defs.contains(id))
          Report(_file->At(a), fmt::format("nothing in <defs> has the id \"{}\"", id));
        else if (_used.insert(id).second)
          _definitions += DrawDefinition(id);
      }
      svg += fmt::format(" {}=\"{}\"", a.name(), Escape(value));
    }
    return svg + ">" + DrawAll(node, scope) + fmt::format("</{}>", tag);
  }

  std::string DrawRecipe(pugi::xml_node call, const Known& recipe, const Scope& scope) {
    if (_depth >= DEEPEST) {
      Report(call, "recipes call each other in a circle");
      return {};
    }
    Scope values, placing{{"x", 0.}, {"y", 0.}, {"rot", 0.}, {"scale", 1.}, {"opacity", 1.}};
    for (pugi::xml_attribute a : call.attributes()) {
      bool own = recipe.node.attribute(a.name());
      if (!own && !PLACING.contains(a.name()))
        Report(_file->At(a), fmt::format("{} has no \"{}\"", call.name(), a.name()));
      (own ? values : placing).insert_or_assign(a.name(), Value::Of(Filled(a, scope)));
    }
    const XmlFile* caller = std::exchange(_file, recipe.file);
    for (pugi::xml_attribute a : recipe.node.attributes())
      if (a.name() != std::string_view("name") && !values.contains(a.name()))
        values.emplace(a.name(), Value::Of(Filled(a, values)));
    ++_depth;
    std::string svg = DrawAll(recipe.node, values);
    --_depth;
    _file = caller;

    std::string transform;
    auto at = [&](const char* name) { return placing.find(name)->second.Text(); };
    if (at("x") != "0" || at("y") != "0") transform += fmt::format("translate({} {})", at("x"), at("y"));
    if (at("rot") != "0") transform += fmt::format("rotate({})", at("rot"));
    if (at("scale") != "1") transform += fmt::format("scale({})", at("scale"));
    if (transform.empty() && at("opacity") == "1") return svg;
    return fmt::format("<g transform=\"{}\" opacity=\"{}\">{}</g>", transform, at("opacity"), svg);
  }

  std::string DrawDefinition(const std::string& id) {
    const Known& known = _defs.at(id);
    const XmlFile* caller = std::exchange(_file, known.file);
    std::string svg = Draw(known.node, {});
    _file = caller;
    return svg;
  }

  Packer& _packer;
  Letters _letters;
  std::vector<std::unique_ptr<XmlFile>> _files;
  AllKnown _recipes, _defs;
  std::vector<Drawing> _drawings;
  std::vector<Alias> _aliases;
  std::vector<std::tuple<std::string, ETurn, Place>> _early;
  const XmlFile* _file = nullptr;  // the one that is being read
  std::set<std::string> _used;     // of _defs, by the picture that is being drawn
  std::string _definitions;        // their SVG
  int _depth = 0, _mistakes = 0;
};
}  // namespace

std::vector<Drawing> ReadDrawings(Packer& packer) { return Reader(packer).All(); }
