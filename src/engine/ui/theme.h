// The looks of the interface, from theme.xml, as the template loader sees them.
#pragma once

#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/template.h"

namespace engine::theme {

int Edition();                           // grows with every file that is loaded
float Outline(std::string_view ground);  // of texts that name none themselves

struct Look {
  std::vector<std::pair<std::string, std::string>> attributes;
  pugi::xml_node parts;  // the objects that the look brings along
};
// The tag's own look, else the look of that name that all tags share; none when unknown.
const Look* Find(std::string_view tag, std::string_view look);

}  // namespace engine::theme
