// The prepared form of a template's tags, with the looks of the theme included.
#pragma once

#include <pugixml.hpp>

#include "engine/ui/template.h"

namespace engine {

// A prepared tag, which is used for every object.
struct Element {
  std::string name;
  std::string of;               // name of another template that replaces the tag
  const Class* type = nullptr;  // null for an object without a component
  std::vector<TagWork> work;
  std::vector<Element> children;
  int repeat = 1;
  bool active = true;
  // The field for the object, in the component `up` levels above.
  const Field* field = nullptr;
  int up = 0, index = -1;
  std::string ground;    // background of the tag
  bool is_open = false;  // a text whose colours depend on where the template is used
};

// A name without a field, and the classes around it.
struct UnboundName {
  std::string name;
  std::vector<const Class*> around;
};
const List<UnboundName>& UnboundNames(const Template& of);

// Adds errors to `problems`.
Element PrepareElement(pugi::xml_node xml, List<std::string>& problems, List<UnboundName>& loose);

}  // namespace engine
