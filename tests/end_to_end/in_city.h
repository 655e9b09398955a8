// A guest in his new city, and steps that many tests need.
#pragma once

#include "harness/basic.h"
#include "harness/play.h"
#include "state/forward.h"

namespace ostravel {

class InCity : public ::testing::Test {
 protected:
  void SetUp() override;

  // Changes the kingdom: see the server's test hook `state`.
  void State(const char* json) { play.Tell("state", Json::Parse(json)); }
  static Ref<Buildings> At(int position);
  // Taps an entry in the menu of a building that was tapped before.
  void Choose(const char* entry);
  // Opens a window from a building's menu, and waits until its replies have come.
  void Open(int position, const char* entry, const char* window);
  // Closes the window for a new lord level.
  void Rejoice();

  harness::Play play;
};

}  // namespace ostravel
