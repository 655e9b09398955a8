// Other programs of the desktop: the browser, the file chooser.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

// Starts a program with exactly these arguments, without a shell. Once the program has ended,
// `done` gets what it printed, on the main loop. False when the program can't be started.
bool StartProgram(const std::vector<std::string>& command,
                  std::function<void(std::string output)> done = nullptr);

}  // namespace engine
