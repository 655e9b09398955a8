#include "march/popup_troops_info.h"

#include <utility>

#include "cards/node_alliance_flag.h"
#include "cards/node_drago.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "field/grid.h"
#include "march/node_march_troop.h"
#include "net/api_march.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "ui/list_view.h"

namespace ostravel {

FIELDS(PopupTroopsInfo, BackPopup, objTroops, objRallyTroops, traContent, nodeProfileImg, txtName,
       txtTroopsValue, txtAllianceName, txtRallyTroopsValue, lstTroops, lstAllyTroops, nodeFlag)

void PopupTroopsInfo::Start() {
  EveryFixedFrame(Handler(this, &PopupTroopsInfo::RefetchOrCloseOnMapChange));
}

void PopupTroopsInfo::Set(const Ref<MarchObject>& march) {
  SetVisible(objTroops, false);
  SetVisible(objRallyTroops, false);
  dragoData = march->drago;
  moId = march->_id;
  WatchQuery(
      node(), [this] { return APIService::MarchDetail(moId); }, &PopupTroopsInfo::OnMarchInfo, {},
      &PopupTroopsInfo::Close);
}

// Closes the window when its march is gone from the map, and refetches after a fight.
void PopupTroopsInfo::RefetchOrCloseOnMapChange() {
  auto march = Grid::marchIdMap.find(moId);
  const bool there = march != Grid::marchIdMap.end();
  if (known && !there) Close();
  known = there;
  if (!there) return;
  int64_t now = 0;
  for (auto& troop : march->second->troops) now += troop->amount;
  const int64_t before = std::exchange(soldiers, now);
  if (before >= 0 && before != now) Refetch();
}

void PopupTroopsInfo::OnMarchInfo(const JSONObject& json) {
  kingdom = Read<KingdomData>(json["kingdom"]);
  alliance = Read<AllianceData>(json["alliance"]);
  const Json troops = json["troops"];
  const bool rally = troops.Count() > 0 && troops[0]["code"].Int() == 0;
  lstTroopsData = rally ? List<Ref<TroopsData>>() : ReadList<Ref<TroopsData>>(troops);
  lstRallyTroopsData =
      rally ? ReadList<Ref<RallyTroopsData>>(troops) : List<Ref<RallyTroopsData>>();
  SetVisible(objTroops, !rally);
  SetVisible(objRallyTroops, rally);
  Render();
}

void PopupTroopsInfo::Render() {
  constexpr float kHeight = 138;  // of a dragon's cell, as high as those of troops
  if (!kingdom) return;
  int64_t total = 0;
  if (!lstRallyTroopsData.empty()) {
    for (auto& member : lstRallyTroopsData)
      for (auto& troop : member->troops) total += troop->amount;
    if (alliance) {
      nodeFlag->Set(alliance);
      SetText(txtAllianceName, alliance->name);
    }
    SetText(txtRallyTroopsValue, total);
    lstAllyTroops->Renew(lstRallyTroopsData);
    return;
  }
  for (auto& troop : lstTroopsData) total += troop->select = troop->amount;
  nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  SetText(txtName, kingdom->GetName());
  SetText(txtTroopsValue, total);
  lstTroops->Renew(lstTroopsData);
  if (!Data()->IsMyKingdom(kingdom->_id)) HideOwnBonusesInTooltips(lstTroops);
  if (!dragoData || dragoData->_id.empty() || traContent->Child("drago")) return;
  // the list scales it like a cell for troops
  Node* place = Node::Create("drago", traContent.get());
  place->SetSiblingIndex(0);
  auto drago = Core::res()->Instant<NodeDrago>(Ptr<Node>(place));
  drago->SetData(dragoData);
  drago->node()->SetScale(kHeight / drago->node()->size().y);
}

}  // namespace ostravel
