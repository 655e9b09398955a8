#include "chain/popup_dev_point.h"

#include "chain/land_rows.h"
#include "state/ability_codes.h"
#include "state/chain_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupDevPoint, BackPopup, profileLand, lstView)

// Lists the player's deeds; using one develops this plot.
void PopupDevPoint::SetData(const Ref<LandInfoData>& land) {
  SessionState<ChainState>()->landId = land->landId;
  profileLand->SetData(land);
}

void PopupDevPoint::Start() {
  SetVisible(profileLand->btnDevPoint, false);  // this button would open the same window again
  Listen("s/item/update", &PopupDevPoint::ListAllItemsGivingDevPoints);
  // The plots are refetched after a lost reply, too.
  ListenSuccess("/land/mylands", &PopupDevPoint::Render);
  ListAllItemsGivingDevPoints();
}

void PopupDevPoint::Render() { profileLand->Render(); }

void PopupDevPoint::ListAllItemsGivingDevPoints() {
  List<Ref<ItemData>> deeds;
  for (auto& row : Table::items()) {
    if (row->ability_1 != Consts::AbilityCode::dev_point) continue;
    auto deed = Make<ItemData>();
    deed->code = row->code;
    deed->amount = Data()->GetNumItem(row->code);
    deeds.Add(deed);
  }
  lstView->Renew(deeds);
}

}  // namespace ostravel
