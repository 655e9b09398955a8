#include "march/node_support_march.h"

#include "cards/node_profile_img.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeSupportMarch, Item, goLower, lstTroop, nodeProfileImg, txtName, txtTroop, txtArrival,
       btnReturn, barArrival, imgFold)

namespace {
constexpr int kMarching = 1;
}

void NodeSupportMarch::SetData(const Ref<Record>& record) {
  data = record.As<MarchObject>();
  std::erase_if(data->troops, [](const auto& troop) { return troop->amount == 0; });
  for (auto& troop : data->troops) troop->select = troop->amount;
  lstTroop->Set(data->troops);
  if (data->kingdom) nodeProfileImg->SetData(data->kingdom->faceCode, data->kingdom->_id, false);
  Render();
}

void NodeSupportMarch::Start() {
  AddClick(node(), [this] { Select(); });
  AddClick(btnReturn, &NodeSupportMarch::OnClickReturn);
  EveryFixedFrame(Handler(this, &NodeSupportMarch::Tick));
}

void NodeSupportMarch::Tick() {
  if (data && data->state == kMarching) Render();
}

void NodeSupportMarch::Select() {
  open = !open;
  imgFold->SetRotation({0, 0, open ? 180.0f : 0.0f});
  Render();
  if (open) listView->ScrollToRow(*this);
}

void NodeSupportMarch::Render() {
  SetVisible(goLower, open);
  auto kingdom = data->kingdom;
  std::string name = kingdom ? kingdom->name : "";
  if (kingdom && kingdom->alliance) name = "[" + kingdom->alliance->tag + "]" + name;
  SetText(txtName, name);
  int64_t left = Data()->GetRemainSec(data->endTime);
  bool marching = data->state == kMarching && left > 0;
  SetVisible(barArrival, marching);
  SetVisible(txtArrival, marching);
  if (marching) {
    SetText(txtArrival, Common::GetI2Text("arrival_time", Common::ConvertSecToTimeString(left)));
    barArrival->SetValue(data->time > 0 ? 1 - float(left) / float(data->time) : 1);
  }
  int64_t total = 0;
  for (auto& troop : data->troops) total += troop->amount;
  SetText(txtTroop, Common::GetI2Text("num_support_troops", Common::ConvertCommaNumber(total)));
}

// The dialog closes when the troops leave by themselves.
void NodeSupportMarch::OnClickReturn() {
  const std::string id = data->_id;
  auto question = AskPlayer(Common::GetI2Text("system_kick_title"),
                            Common::GetI2Text("confirm_send_home_march"),
                            Handler(this, [id] { APIService::KingdomSupportTroopsReturn(id); }));
  KeepOpenWhile(question,
                [row = Ptr<NodeSupportMarch>(this), id] { return row && row->data->_id == id; });
}

}  // namespace ostravel
