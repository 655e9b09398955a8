// What a test that plays the game needs before and while it plays.
#pragma once

namespace harness {

// Packs templates, texts and art that changed since the assets were last built. Ends the program
// where that fails.
void PackAssets();

// Whether an error was logged that the test doesn't expect: waiting on is in vain.
bool Failed();

}  // namespace harness
