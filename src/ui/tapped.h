// Event: a finger has left the screen, anywhere.
#pragma once

namespace ostravel {

struct Tapped {};

}  // namespace ostravel
