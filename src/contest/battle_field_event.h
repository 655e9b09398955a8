// The days on which continents meet on battlefields, as all windows of the event tell them.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct BattleFieldEvent {
  // Until the event begins the bar fills; while the event runs, the bar empties.
  static void ShowTime(const BFEventOpenData& event, const Ptr<Text>& time, const Ptr<Slider>& bar);
  // Ask before the kingdom moves to a battlefield, or back home. While troops are out it can't:
  // they only come along when all is over there.
  static void AskToEnter(Handler yes);
  static void AskToReturn(Handler yes, bool isOver);
};

}  // namespace ostravel
