// The days on which continents meet on battlefields, as all windows of the event tell them.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct BattleFieldEvent {
  enum Stage { kBefore, kRunning, kOver };
  static Stage StageOf(const BFEventOpenData& event);  // over also for those inside a battlefield
  // Until it begins the bar fills, then it empties.
  static void ShowTime(const BFEventOpenData& event, const Ptr<Text>& time, const Ptr<Slider>& bar);
  // Before the kingdom moves there, or back home
  static void AskToEnter(Handler yes);
  static void AskToReturn(Handler yes);
};

}  // namespace ostravel
