// The button that warns of marches to the player's castle and troops.
#include "engine/data/mapper.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "kingdom/panel_alarm.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

struct Alarms : Stage {
  Alarms() { harness::LoadBundles({"ani"}); }
};

TEST_F(Alarms, ShowIncomingMarches) {
  auto panel =
      Show("<Node at=\"fill\"><Template of=\"PanelAlarm\"/></Node>")->HereOrBelow<PanelAlarm>();
  Frames(2);
  const struct {
    const char* news;
    bool warning, support, frame;
  } cases[] = {
      {R"({"count": {"support": 2}, "beep": {}})", false, true, false},
      {R"({"count": {"attack": 1}, "beep": {"attack": true}})", true, false, true},
      {R"({"count": {"attack": 1, "support": 1}, "beep": {"support": true}})", false, true, false},
      {R"({"count": {"spy": 1}, "beep": {}})", true, false, false},
      {R"({"count": {"spy": 0}, "beep": {"attack": true}})", false, false, false}};
  for (auto& c : cases) {
    Data()->alarms = Read<AlarmUpdate>(Json::Parse(c.news));
    harness::Reply("s/alarm/update", {});
    EXPECT_EQ(panel->btnWarning->active(), c.warning) << c.news;
    EXPECT_EQ(panel->btnSupport->active(), c.support) << c.news;
    EXPECT_EQ(panel->goWarningFrame->active(), c.frame) << c.news;
  }
}

}  // namespace ostravel
