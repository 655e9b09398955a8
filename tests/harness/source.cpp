#include "harness/source.h"

// The only file of the tests that knows the folder: all others compile to the same in every one.
std::string harness::Source(const std::string& path) { return SOURCE_DIR "/" + path; }
