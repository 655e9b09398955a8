// A template's tags, made ready for building objects: the looks of the theme are worked in.
#pragma once

#include <pugixml.hpp>

#include "engine/ui/template.h"

namespace engine {

// A tag with its looks worked in: all that is read once and serves every object.
struct Element {
  std::string name;
  std::string of;               // another template, in whose place this tag stands
  const Class* type = nullptr;  // none: a plain object
  std::vector<TagWork> work;
  std::vector<Element> children;
  int repeat = 1;
  bool active = true;
  // The field that the object is bound to, of the component `up` levels above.
  const Field* field = nullptr;
  int up = 0, index = -1;
  std::string ground;    // that the tag stands on
  bool is_open = false;  // a text in the colours of whatever ground its template is put on
};

// A name that no field took, with the classes around it.
struct LooseName {
  std::string name;
  std::vector<const Class*> around;
};
const List<LooseName>& LooseNames(const Template& of);

// What is wrong goes to the problems.
Element PrepareElement(pugi::xml_node xml, List<std::string>& problems, List<LooseName>& loose);

}  // namespace engine
