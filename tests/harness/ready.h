// What a test needs that plays the game.
#pragma once

namespace harness {

// Packs templates, texts and art that changed since the assets were last built. Ends the program
// where that fails.
void PackAssets();

// Whether an error was logged that the test doesn't expect: waiting on is in vain.
bool Failed();

}  // namespace harness
