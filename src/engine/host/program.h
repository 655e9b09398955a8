// Starts other programs: the browser, the file chooser.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

// Starts a program with exactly these arguments, without a shell. When it has ended, `done` gets
// its output on the main loop. False if it can't be started.
bool StartProgram(const std::vector<std::string>& command,
                  std::function<void(std::string output)> done = nullptr);

}  // namespace engine
