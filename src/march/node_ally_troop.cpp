#include "march/node_ally_troop.h"

#include <algorithm>

#include "cards/node_drago.h"
#include "cards/node_profile_img.h"
#include "net/api_march.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "ui/people_rows.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeAllyTroop, Item, goLower, btnLeader, btnWithdraw, imgStation, lstTroop, txtName,
       txtTroop, txtStation, txtTime, imgUpperBg, imgToggle, barTime, nodeDrago, nodeProfileImg)
FIELDS(NodeProfileTroops, Item, goLower, traImgToggle, lstTroop, imgThumb, txtName, txtTroop,
       txtLoc, nodeDrago)

using State = Consts::MarchState;
using March = Consts::MarchType;

namespace {

void ShowDrago(const Ptr<NodeDrago>& cell, const Ref<DragoData>& drago) {
  const bool rides = drago && !drago->_id.empty();
  UI::SetVisible(Ptr<Node>(cell->node()->parent()), rides);  // keeps the place for a smaller card
  UI::SetVisible(cell, rides);
  if (rides) cell->SetData(drago);
}

}  // namespace

void Fold(Item& row, const Ptr<Node>& lower, const Ptr<Node>& arrow, float folded, float open) {
  const bool shown = row.selected();
  row.node()->GetOrAdd<LayoutItem>()->preferred.y = shown ? open : folded;
  if (row.listView) row.listView->content->Get<Layout>()->MarkDirty();
  UI::SetVisible(lower, shown);
  arrow->SetRotation({0, 0, shown ? 180.f : 0.f});
}

void ToggleExpanded(Item& row) {
  if (row.selected()) return row.Unselect();
  row.Item::Select();
  row.listView->ScrollToRow(row);
}

int64_t SelectAll(const List<Ref<TroopsData>>& troops) {
  int64_t total = 0;
  for (auto& troop : troops) total += troop->select = troop->amount;
  return total;
}

// --- in a rally or garrison

void NodeAllyTroop::Start() {
  AddClick(node(), [this] { Select(); });
  AddClick(btnLeader, &NodeAllyTroop::OnClickLeader);
  AddClick(btnWithdraw, &NodeAllyTroop::OnClickWithdraw);
  EveryFixedFrame(Handler(this, &NodeAllyTroop::RenderTime));
}

void NodeAllyTroop::Select() { ToggleExpanded(*this); }

void NodeAllyTroop::Render() {
  if (!data) return;
  Fold(*this, goLower, imgToggle->node(), 100, 204);
  const bool mine = Data()->IsMyKingdom(data->kingdomId);
  HighlightOwnRow(imgUpperBg, mine, {txtName, txtTroop, txtStation});
  SetImage(imgToggle, mine ? "Image/btn/btn30_unfold_gray" : "Image/btn/btn30_unfold_black");
  SetText(btnWithdraw->AllHereOrBelow<Text>(true)[0],
          Common::GetI2Text(mine ? "return_march" : "Kick"));
  const int64_t total = SelectAll(data->troops);
  SetText(txtTroop, Common::GetI2Text("num_troops", Common::ConvertCommaNumber(total)));
  auto kingdom = data->mo ? data->mo->kingdom : nullptr;
  SetText(txtName, kingdom ? kingdom->name : "");
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  lstTroop->Renew(data->troops);
  ShowDrago(nodeDrago, data->mo ? data->mo->drago : nullptr);
  static const char* const kStations[] = {"Rally Joined", "supporting", "", "reserved",
                                          "supporting"};
  if (data->status >= 0 && data->status < 5 && data->status != 2)
    SetText(txtStation, Common::GetI2Text(kStations[data->status]));
  RenderTime();
}

void NodeAllyTroop::RenderTime() {
  if (!data) return;
  auto march = data->mo;
  const bool marching = march && march->state == State::march && !march->isRally;
  SetVisible(imgStation, !marching);
  SetVisible(barTime, marching);
  if (!marching) return;
  auto clock = Data();
  const int64_t left = clock->GetRemainSec(march->endTime);
  const float since = clock->GetFlowMs(march->startTime);
  barTime->SetValue(march->time > 0 ? std::clamp(since / float(march->time), 0.f, 1.f) : 0);
  SetText(txtTime, Common::GetI2Text("Marching") + " / " +
                       Common::ConvertSecToTimeString(std::max<int64_t>(0, left)));
  if (left <= 0) march->state = State::rally_joined;
}

void NodeAllyTroop::OnClickLeader() { APIService::ShrineSupportSetLeader(foId, data->moId); }

// The dialog closes when the rally starts, or when the troops leave by themselves.
void NodeAllyTroop::OnClickWithdraw() {
  const bool own = Data()->IsMyKingdom(data->kingdomId);
  const std::string id = data->moId;
  auto question =
      AskPlayer(Common::GetI2Text(own ? "return_march" : "system_kick_title"),
                Common::GetI2Text(own ? "confirm_return_support_march" : "confirm_send_home_march"),
                Handler(this, [rally = data->rallyMoId, id] {
                  rally.empty() ? APIService::ShrineSupportTroopsReturn(id)
                                : APIService::RallyDismiss(rally, id);
                }));
  KeepOpenWhile(question, [row = Ptr<NodeAllyTroop>(this), id] {
    return row && row->data->moId == id && row->btnWithdraw->active();
  });
}

// --- the player's own marches

void NodeProfileTroops::Start() {
  AddClick(node(), [this] { Select(); });
}

void NodeProfileTroops::SetData(const Ref<Record>& record) {
  data = record.As<MarchObject>();
  std::erase_if(data->troops, [](const auto& troop) { return troop->amount <= 0; });
  Render();
}

void NodeProfileTroops::Select() { ToggleExpanded(*this); }

void NodeProfileTroops::Render() {
  if (!data) return;
  Fold(*this, goLower, traImgToggle, 116, 252);
  SetText(txtLoc, StringUtil::Loc2XY(data->toLoc));
  const bool gathers = data->marchType == March::gather || data->marchType == March::gathering;
  // Troops wait before a contested site until it opens.
  const bool waits = data->marchType == March::battle;
  struct {
    const char *icon, *text;
  } look{};
  switch (data->state) {
    case State::march:
      look = {"rally", "Marching"};
      break;
    case State::working:
      look = gathers ? decltype(look){"gathering", "Gathering"}
                     : decltype(look){"support", waits ? "reserved" : "supporting"};
      break;
    case State::returning:
      look = {"return", "Returning"};
      break;
    case State::rally:
      look = {"rally", "rally_status_4"};
      break;
    case State::rally_joined:
      look = {"rally", "Rally Joined"};
      break;
  }
  if (look.icon) {
    SetImage(imgThumb, std::string("Image/Icon/icon100_march_") + look.icon);
    SetText(txtName, Common::GetI2Text(look.text));
  }
  ShowDrago(nodeDrago, data->drago);
  const int64_t total = SelectAll(data->troops);
  SetText(txtTroop, Common::GetI2Text("num_troops", Common::ConvertCommaNumber(total)));
  lstTroop->Renew(data->troops);
}

}  // namespace ostravel
