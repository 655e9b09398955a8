// Told when a finger leaves the screen, wherever it was.
#pragma once

namespace ostravel {

struct Tapped {};

}  // namespace ostravel
