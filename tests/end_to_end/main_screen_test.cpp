// What surrounds the city: events, offers, skills, and what helps or harms the kingdom.
#include "harness/basic.h"
#include "harness/play.h"
#include "app/core.h"
#include "app/resource_manager.h"
#include "engine/draw/figure.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

using harness::Play;

class MainScreen : public ::testing::Test {
 protected:
  void Enter() {
    ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle"); }, 60));
    ASSERT_TRUE(play.Tap("goGuest"));
    for (const char* button : {"btnCheck[0]", "btnCheck[1]", "btnGameStart"})
      ASSERT_TRUE(play.Tap(button));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelRight"); }));
    play.For(3);  // the clouds part
  }
  Play play;
};

TEST_F(MainScreen, ShowsWhatIsGoingOn) {
  Enter();
  play.Picture("main_new");
}

}  // namespace ostravel
