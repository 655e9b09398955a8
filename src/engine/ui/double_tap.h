// A double tap is one wish: whoever acts on taps learns here what its second half may still do.
#pragma once

namespace engine::pointer {

// The tap that is acted upon right now, each with a number of its own; 0: none is.
int Acting();
// What players see has changed, such as by a window that came or went. The second half of a double
// tap isn't meant for what lies under the finger now, and reaches nothing.
void ViewChanged();
int Views();  // how many there were

}  // namespace engine::pointer
