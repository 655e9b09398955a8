// Plays in a real window, and compares what it shows with the same frames drawn whole.
#pragma once

namespace harness {

// With OSTRAVEL_WINDOW=x11 or =wayland, all tests that play the game without a window do so in one.
// At random it is hidden, resized, or loses its renderer. Every difference is a logged failure, and
// both pictures are saved where OSTRAVEL_PICTURES says.
bool PlaysInWindow();
bool OpenComparedWindow(int width, int height);

}  // namespace harness
