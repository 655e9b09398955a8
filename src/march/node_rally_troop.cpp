#include "march/node_rally_troop.h"

#include "engine/ui/layout.h"
#include "profile/node_profile_img.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/node_item.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(NodeRallyAllyTroop, Item, goLower, lstTroop, txtName, txtTroop, imgUpperBg, imgToggle,
       nodeProfileImg, objImgLeader, data)
FIELDS(NodeAllyBattleTroop, Item, data, txtAmount, imgTroop)
FIELDS(NodeGainItemsInRally, Item, nodeProfileImg, txtName, lstItems, data)

namespace {
bool IsMe(const std::string& kingdomId) {
  auto me = DataManager::instance->kingdom;
  return me && !kingdomId.empty() && me->_id == kingdomId;
}
}  // namespace

// --- who joined

void NodeRallyAllyTroop::SetData(const Ref<Record>& record) {
  data = record.As<RallyTroopsData>();
  Render();
}

void NodeRallyAllyTroop::Start() {
  AddClick(node(), [this] { Select(); });
}

void NodeRallyAllyTroop::Select() { selected() ? Unselect() : Item::Select(); }

void NodeRallyAllyTroop::Render() {
  constexpr float kFolded = 100, kOpen = 204;
  if (!data) return;
  const bool open = selected();
  SetVisible(objImgLeader, index == 0);
  node()->GetOrAdd<LayoutItem>()->preferred.y = open ? kOpen : kFolded;
  if (listView) listView->content->Get<Layout>()->Changed();
  SetVisible(goLower, open);
  imgToggle->node()->SetRotation(open ? 180 : 0);

  const bool mine = IsMe(data->kingdomId);
  SetImage(imgUpperBg, mine ? "Image/bg/bg_slot_01" : "Image/bg/bg_slot_02");
  SetImage(imgToggle, mine ? "Image/btn/btn30_unfold_gray" : "Image/btn/btn30_unfold_black");
  for (auto& text : {txtName, txtTroop}) SetTextColor(text, mine ? 0x000000 : 0xFFFFFF);

  int64_t total = 0;
  for (auto& troop : data->troops) {
    troop->select = troop->amount;
    total += troop->amount;
  }
  SetText(txtTroop, Common::GetI2Text("num_troops", Common::ConvertCommaNumber(total)));
  auto kingdom = data->mo ? data->mo->kingdom : nullptr;
  SetText(txtName, kingdom ? kingdom->name : "");
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  if (open) lstTroop->Renew(data->troops);
}

// --- the player's troops

void NodeAllyBattleTroop::SetData(const Ref<Record>& record) {
  data = record.As<TroopsData>();
  Render();
}

void NodeAllyBattleTroop::Render() {
  if (!data) return;
  SetText(txtAmount, data->select);
  SetImage(imgTroop, Core::res()->GetUITroop_sSpr(data->code));
}

// --- the player's share of the loot

void NodeGainItemsInRally::SetData(const Ref<Record>& record) {
  data = record.As<RallyItemData>();
  Render();
}

void NodeGainItemsInRally::Render() {
  if (!data) return;
  auto kingdom = data->kingdom;
  SetText(txtName, kingdom ? kingdom->name : "");
  SetTextColor(txtName, kingdom && IsMe(kingdom->_id) ? Common::GetMyColor() : 0xFFFFFF);
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  lstItems->Set(data->items);
  for (int i = 0; i < lstItems->items.Count(); i++)  // it stays what was won, whatever we own
    lstItems->Get<NodeItem>(i)->StopUpdate();
}

}  // namespace ostravel
