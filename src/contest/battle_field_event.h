// Shared by all windows about battlefields, where two continents meet on certain days.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct BattleFieldEvent {
  // The bar fills until the event begins, and empties while it is running.
  static void ShowTimeToStartOrEnd(const BFEventOpenData& event, const Ptr<Text>& time,
                                   const Ptr<Slider>& bar);
  // Ask for confirmation before the kingdom moves to a battlefield, or back. That isn't possible
  // while troops are out; they only return by themselves when the event is over.
  static void ConfirmEnteringIfTroopsAreHome(Handler yes);
  static void ConfirmLeavingBattlefield(Handler yes, bool evenIfTroopsAreOut);
};

}  // namespace ostravel
