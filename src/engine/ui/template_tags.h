// What the engine's own tags understand.
#pragma once

#include "engine/ui/attributes.h"
#include "engine/ui/template.h"

namespace engine {

// Reads the attributes that the tag's class, its bases and all objects know. `around` is the class
// of the tag around this one.
void ReadTag(Attributes& attributes, const Class* around, bool root, bool instance,
             std::vector<TagWork>& work);

// Tells template_check of a mistake, or writes it into the log once.
void ReportProblem(const std::string& text);

}  // namespace engine
