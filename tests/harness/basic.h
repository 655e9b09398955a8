// Used by every test. A logged error fails the test unless it is expected.
#pragma once

#include <gtest/gtest.h>

#include <string>

namespace harness {

// Expects one logged error that contains this text. The test fails if it doesn't come.
void ExpectFailure(std::string part);

// Ignores logged errors that contain this text from now on.
void AllowFailure(std::string part);

// A new folder that is deleted when the program ends.
std::string Scratch();

// Reads a file of the project, such as "assets/theme.xml".
std::string ReadSource(const std::string& path);

}  // namespace harness
