#include "chain/popup_dev_point.h"

#include "chain/land_rows.h"
#include "shop/node_resource_use.h"
#include "state/chain_state.h"
#include "state/codes.h"
#include "state/core_records.h"

namespace ostravel {

FIELDS(PopupDevPoint, BackPopup, profileLand, lstView)

// The deeds' rows spend them on this land.
void PopupDevPoint::SetData(const Ref<LandInfoData>& land) {
  Mine<ChainState>()->landId = land->landId;
  profileLand->SetData(land);
}

void PopupDevPoint::Start() {
  SetVisible(profileLand->btnDevPoint, false);  // it leads here
  Listen("s/item/update", &PopupDevPoint::ShowItems);
  ShowItems();
}

void PopupDevPoint::ShowItems() {
  lstView->Renew(NodeResourceUse::Things(Consts::AbilityCode::dev_point));
}

}  // namespace ostravel
