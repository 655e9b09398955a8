#include "social/popup_mail_contact.h"

#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/asked_by.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMailContact, BackPopup, btnSelect, btnCheckAll, imgCheckAll, lstContact, txtNum)
FIELDS(NodeMailContact, Item, txtName, imgSelected, nodeProfileImg)

void PopupMailContact::Start() {
  CloseWithOwner(handler, this);
  Listen("s/alliance/own", &PopupMailContact::Hide);
  AddClick(btnSelect, &PopupMailContact::OnSelect);
  AddClick(btnCheckAll, &PopupMailContact::OnClickCheckAll);
  WatchQuery(lstContact->node(), [] { return APIService::AllianceMembersList(""); },
             &PopupMailContact::OnAllianceMembersList,
             {"s/alliance/member/new", "s/alliance/member/leave", "s/alliance/change"});
}

// Keeps the selection. New members are selected if everybody was.
void PopupMailContact::OnAllianceMembersList(const JSONObject& json) {
  auto alliance = Read<AllianceMembersList>(json);
  if (!alliance) return;
  List<Ref<AllianceMembersData>> others;
  for (const auto& group : alliance->members)
    for (const auto& member : group->members)
      if (member->kingdomId != Data()->kingdom->_id) others.Add(member);
  if (others.empty()) {
    Core::ui()->AddErrorToast("no_channel");  // there are no other members
    return Close();
  }
  for (const auto& member : others) {
    member->selected = imgCheckAll->active();
    for (const auto& before : lstContact->datas)
      if (auto one = before.As<AllianceMembersData>(); one->kingdomId == member->kingdomId)
        member->selected = one->selected;
  }
  lstContact->Renew(others);
  SetText(txtNum, others.Count());
}

void PopupMailContact::OnClickCheckAll() {
  const bool all = !imgCheckAll->active();
  SetVisible(imgCheckAll, all);
  for (int i = 0; i < lstContact->items.Count(); i++) {
    auto row = lstContact->Get<NodeMailContact>(i);
    all ? row->ForceSelect() : row->ForceUnselect();
  }
}

void PopupMailContact::OnSelect() {
  List<Ref<AllianceMembersData>> chosen;
  for (int i = 0; i < lstContact->datas.Count(); i++)
    if (auto member = lstContact->GetData<AllianceMembersData>(i); member->selected)
      chosen.Add(member);
  handler(chosen);
  Close();
}

void NodeMailContact::Start() { AddClick(node(), &NodeMailContact::Toggle); }

void NodeMailContact::Toggle() { SetSelected(!data->selected); }

void NodeMailContact::SetSelected(bool selected) {
  data->selected = selected;
  Render();
}

void NodeMailContact::Render() {
  SetText(txtName, data->name);
  nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  SetVisible(imgSelected, data->selected);
}

}  // namespace ostravel
