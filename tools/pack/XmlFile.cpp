/*
 * Parses a copy of the text in place, so that offsets into the copy can be turned into lines and
 * columns of the untouched original.
 */
#include "pack/XmlFile.h"

XmlFile::XmlFile(Packer& packer, const std::string& file) : _file(file), _text(packer.Read(file)), _parsed(_text) {
  auto result = _document.load_buffer_inplace(_parsed.data(), _parsed.size(), pugi::parse_default, pugi::encoding_utf8);
  if (!result) {
    packer.Report(PlaceIn(file, _text, static_cast<std::size_t>(result.offset)), result.description());
    _document.reset();
  }
}

Place XmlFile::At(pugi::xml_node node) const {
  // An element's offset is that of its name, so one less is its opening bracket.
  return PlaceIn(_file, _text, static_cast<std::size_t>(std::max<std::ptrdiff_t>(node.offset_debug() - 1, 0)));
}

Place XmlFile::At(pugi::xml_attribute attribute, std::size_t offset) const {
  const char* value = *attribute.value() ? attribute.value() + offset : attribute.name();
  return PlaceIn(_file, _text, static_cast<std::size_t>(value - _parsed.data()));
}
