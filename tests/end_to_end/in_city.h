// A guest who has just arrived in the city, and what every test does there.
#pragma once

#include "harness/basic.h"
#include "harness/play.h"
#include "state/forward.h"

namespace ostravel {

class InCity : public ::testing::Test {
 protected:
  void SetUp() override;

  // From now on the kingdom has this: see the hook "state" of the server.
  void State(const char* json) { play.Tell("state", Json::Parse(json)); }
  static Ref<Buildings> At(int position);
  // Taps an entry in the menu of a building that was tapped before.
  void Choose(const char* entry);
  // Opens a window from a building's menu and waits until the window shows what the server said.
  void Open(int position, const char* entry, const char* window);
  // Closes the window with the gifts that the lord gets when his level rises.
  void Rejoice();

  harness::Play play;
};

}  // namespace ostravel
