// The server of the network tests, in a process of its own.
#pragma once

#include <functional>
#include <string>

namespace engine {

std::string ServerUrl(const std::string& path = "");  // starts it on first use
// The server's address over TLS. Its certificate is only for "localhost".
std::string SecureUrl(const std::string& host, const std::string& path = "");
// Runs frames until `done` is true, ten seconds at most.
bool FramesUntil(const std::function<bool()>& done);
void FramesFor(double seconds);

}  // namespace engine
