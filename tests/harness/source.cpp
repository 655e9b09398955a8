#include "harness/source.h"

// The only test file with the project's path, so that the compiler cache serves all others in any
// folder.
std::string harness::Source(const std::string& path) { return SOURCE_DIR "/" + path; }
