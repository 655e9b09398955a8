// The attributes of the engine's own tags.
#pragma once

#include "engine/ui/attributes.h"
#include "engine/ui/template.h"

namespace engine {

// Reads the attributes of the tag's class, its base classes and all objects. `around` is the class
// of the surrounding tag.
void ReadTag(Attributes& attributes, const Class* around, bool root, bool instance,
             std::vector<TagWork>& work);

// Reports an error to template_check, or logs it once.
void ReportProblem(const std::string& text);

}  // namespace engine
