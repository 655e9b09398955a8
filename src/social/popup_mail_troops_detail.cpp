#include "social/popup_mail_troops_detail.h"

#include "services/common.h"
#include "services/punctuation.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/people_rows.h"

namespace ostravel {

FIELDS(PopupMailTroopsDetail, BackPopup, btnOk, txtTotalTroops, txtTotalDeath, txtTotalWounded,
       txtTotalSurvived, lstTroops)
FIELDS(NodeMailTroopsDetail, Item, objKingdom, objTroops, imgBg, imgLine, nodeProfileImg, txtName,
       txtKingdomTroops, txtTroops, txtDeath, txtWounded, txtSurvived, nodeDrago, nodeTroop)

namespace {

int SurvivorCount(const TroopsData& troops) { return troops.amount - troops.dead - troops.wounded; }

}  // namespace

void PopupMailTroopsDetail::Start() {
  AddClick(btnOk, Handler(static_cast<Popup*>(this), &Popup::Close));
}

void PopupMailTroopsDetail::SetData(const Ref<MailBattleResult>& d, int s) {
  data = d;
  side = s;
  Render();
}

List<Ref<TroopsData>> PopupMailTroopsDetail::ComputeTroops() const {
  List<Ref<TroopsData>> rows;
  const auto before = data->before.Get(side), lost = data->deltaTroops.Get(side);
  for (int i = 0; i < lost.Count(); i++) {
    if (!lost[i] || lost[i]->troops.empty()) continue;
    const auto whole = before.Get(i);  // only `before` names the kingdoms
    lost[i]->kingdom = whole ? whole->kingdom : nullptr;
    if (lost[i]->kingdom) {
      auto header = Make<TroopsData>();
      header->kingdom = lost[i]->kingdom;
      header->level = -1;
      header->drago = whole->drago;
      header->dragos = whole->dragos;
      header->Sum(lost[i]->troops);
      rows.Add(header);
    }
    for (const auto& troop : lost[i]->troops) rows.Add(troop);
  }
  return rows;
}

void PopupMailTroopsDetail::Render() {
  if (!data) return;
  lstTroops->Set(ComputeTroops());
  const auto sum = data->SumTroops(side);
  SetText(txtTotalTroops, std::to_string(sum->amount));
  SetText(txtTotalWounded, std::to_string(sum->wounded));
  SetText(txtTotalDeath, std::to_string(sum->dead));
  SetText(txtTotalSurvived, std::to_string(sum->select));
}

// --- a row

void NodeMailTroopsDetail::Start() { AddClick(node(), &Item::Select); }

void NodeMailTroopsDetail::Render() {
  SetText(txtWounded, std::to_string(data->wounded));
  SetText(txtDeath, std::to_string(data->dead));
  SetText(txtSurvived, std::to_string(SurvivorCount(*data)));
  SetVisible(objKingdom, bool(data->kingdom));
  SetVisible(objTroops, !data->kingdom);
  if (data->kingdom) return RenderKingdomAndDragon();
  nodeTroop->SetInfo(data->code, data->amount, false);
  SetVisible(nodeTroop->txtValue, false);  // the amount is beside the picture
  SetText(txtTroops, std::to_string(data->amount));
}

void NodeMailTroopsDetail::RenderKingdomAndDragon() {
  const auto kingdom = data->kingdom;
  const bool mine = Data()->IsMyKingdom(kingdom->_id);
  nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  SetText(txtName, kingdom->name);
  SetText(txtKingdomTroops, punctuation::Labeled(Common::GetI2Text("ability_troops"),
                                                 Common::ConvertCommaNumber(data->amount)));
  HighlightOwnRow(imgBg, mine, {txtName, txtKingdomTroops, txtSurvived});
  for (const auto& line : imgLine)
    SetImage(line, mine ? "Image/bg/bg_tab_line_worldmap" : "Image/bg/bg_line_03");
  SetTextColor(txtWounded, mine ? 0x7A4300 : 0xFFB868);
  SetTextColor(txtDeath, mine ? 0x951F19 : 0xFF9A80);
  const auto dragon = data->dragos.empty() ? data->drago : data->dragos[0];
  const bool with = dragon && (!data->dragos.empty() || !dragon->_id.empty());
  SetVisible(nodeDrago, with);
  if (with) nodeDrago->SetData(dragon);
}

}  // namespace ostravel
