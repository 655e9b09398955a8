// The server of the network tests, in a process of its own.
#pragma once

#include <functional>
#include <string>

namespace engine {

std::string ServerUrl(const std::string& path = "");  // starts it on first use
// The same over TLS; its certificate is only for "localhost".
std::string SecureUrl(const std::string& host, const std::string& path = "");
// Runs frames until it is true, ten seconds at most.
bool FramesUntil(const std::function<bool()>& done);
void FramesFor(double seconds);

}  // namespace engine
