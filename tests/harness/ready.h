// Preparations for tests that play the game.
#pragma once

namespace harness {

// Builds changed templates, texts and art. Ends the program if that fails.
void PackAssets();

// Whether an unexpected error was logged, so that waiting any longer is pointless.
bool Failed();

}  // namespace harness
