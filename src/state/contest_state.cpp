#include "state/contest_state.h"

#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/worlds.h"

namespace ostravel {

// Does nothing if `fo` has no location.
void ContestState::MoveKingdom(const Json& fo, bool toBattlefield) {
  if (fo["loc"].Count() < 3) return;
  Data()->MoveKingdom(fo, !toBattlefield);
  auto kingdom = Data()->kingdom;
  if (!kingdom->bf) kingdom->bf = Make<BFData>();
  kingdom->bf->status = toBattlefield ? Consts::BFStatus::online : Consts::BFStatus::offline;
  if (toBattlefield) kingdom->bf->worldId = kingdom->loc[0];
  // Battlefields belong to the tournament, not to the war.
  if (auto event = SessionState<ContestState>()->cvcEventOpen)
    event->isOnline = toBattlefield && kingdom->loc[0] >= Worlds::kFirstWar;
}

}  // namespace ostravel
