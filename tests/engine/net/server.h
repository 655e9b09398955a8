// Runs the server of the network tests in another process.
#pragma once

#include <functional>
#include <string>

namespace engine {

std::string ServerUrl(const std::string& path = "");  // starts the server on first use
// The server's https address. Its certificate is valid only for "localhost".
std::string SecureUrl(const std::string& host, const std::string& path = "");
// Runs frames until `done` returns true, for at most ten seconds.
bool FramesUntil(const std::function<bool()>& done);
void FramesFor(double seconds);

}  // namespace engine
