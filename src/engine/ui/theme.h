// The looks from theme.xml, as the template loader uses them.
#pragma once

#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/template.h"

namespace engine::theme {

int Edition();                           // changes with every loaded file
float OutlineWidth(std::string_view ground);  // default width of text outlines

struct Look {
  std::vector<std::pair<std::string, std::string>> attributes;
  pugi::xml_node parts;  // objects that belong to the look
};
// The tag's own look, or else the common one with this name; null if it is unknown.
const Look* Find(std::string_view tag, std::string_view look);

}  // namespace engine::theme
