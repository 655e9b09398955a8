// What every test has: a test fails when a failure is logged that it did not expect.
#pragma once

#include <gtest/gtest.h>

#include <string>

namespace harness {

// The next logged error that contains the text is expected; a test fails when it does not come.
void ExpectFailure(std::string part);

// From now on errors that contain the text are no failures, however many come.
void AllowFailure(std::string part);

// A fresh folder, gone when the test program ends.
std::string Scratch();

// A file of the project, such as "assets/theme.xml".
std::string ReadSource(const std::string& path);

}  // namespace harness
