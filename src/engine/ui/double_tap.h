// A double tap is one wish: whoever acts on taps learns here what its second half may still do.
#pragma once

namespace engine::pointer {

// The number of the tap that is acted upon right now, different for each tap; 0: none is.
int Acting();
// What players see has changed, such as by a window that came or went. The second half of a double
// tap isn't meant for what lies under the finger now, and reaches nothing.
void ViewChanged();
int Views();  // how often the view has changed

}  // namespace engine::pointer
