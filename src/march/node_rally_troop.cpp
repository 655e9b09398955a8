#include "march/node_rally_troop.h"

#include "cards/node_item.h"
#include "cards/node_profile_img.h"
#include "march/node_ally_troop.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/people_rows.h"

namespace ostravel {

FIELDS(NodeRallyAllyTroop, Item, goLower, lstTroop, txtName, txtTroop, imgUpperBg, imgToggle,
       nodeProfileImg, objImgLeader)
FIELDS(NodeAllyBattleTroop, Item, txtAmount, imgTroop)
FIELDS(NodeGainItemsInRally, Item, nodeProfileImg, txtName, lstItems)

// --- participants

void NodeRallyAllyTroop::Start() {
  AddClick(node(), [this] { Select(); });
}

void NodeRallyAllyTroop::Select() { ToggleExpanded(*this); }

void NodeRallyAllyTroop::Render() {
  if (!data) return;
  Fold(*this, goLower, imgToggle->node(), 100, 204);
  SetVisible(objImgLeader, index == 0);
  const bool mine = Data()->IsMyKingdom(data->kingdomId);
  HighlightOwnRow(imgUpperBg, mine, {txtName, txtTroop});
  SetImage(imgToggle, mine ? "Image/btn/btn30_unfold_gray" : "Image/btn/btn30_unfold_black");
  const int64_t total = SelectAll(data->troops);
  SetText(txtTroop, Common::GetI2Text("num_troops", Common::ConvertCommaNumber(total)));
  auto kingdom = data->mo ? data->mo->kingdom : nullptr;
  SetText(txtName, kingdom ? kingdom->name : "");
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  if (selected()) lstTroop->Renew(data->troops);
}

// --- a participant's troops

void NodeAllyBattleTroop::Render() {
  if (!data) return;
  SetText(txtAmount, data->select);
  SetImage(imgTroop, Core::res()->GetUITroop_sSpr(data->code));
}

// --- a participant's share of the loot

void NodeGainItemsInRally::Render() {
  if (!data) return;
  auto kingdom = data->kingdom;
  SetText(txtName, kingdom ? kingdom->name : "");
  SetTextColor(txtName,
               kingdom && Data()->IsMyKingdom(kingdom->_id) ? Common::GetMyColor() : 0xFFFFFF);
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  lstItems->Set(data->items);
  for (int i = 0; i < lstItems->items.Count(); i++)  // shows the gain, not what the player owns now
    lstItems->Get<NodeItem>(i)->StopUpdate();
}

}  // namespace ostravel
