#pragma once
#include <pugixml.hpp>

#include "pack/Packer.h"

// An XML file of the content folder whose parts know where they stand.
class XmlFile {
 public:
  XmlFile(Packer& packer, const std::string& file);  // reports what cannot be read; the root is empty then
  XmlFile(const XmlFile&) = delete;

  pugi::xml_node Root() const { return _document.document_element(); }
  const std::string& Text() const { return _text; }
  Place At(pugi::xml_node node) const;
  Place At(pugi::xml_attribute attribute, std::size_t offset = 0) const;  // offset: within its value

 private:
  std::string _file, _text;
  std::string _parsed;  // the names and values of the document lie in it, at the places of the text
  pugi::xml_document _document;
};
