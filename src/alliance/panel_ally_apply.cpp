#include "alliance/panel_ally_apply.h"

#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "net/is_reply_to.h"
#include "state/alliance_records.h"

namespace ostravel {

FIELDS(PanelAllyApply, UI, lstMember)
FIELDS(PanelAllyInvite, UI, lstMember, input, btnSearch)
FIELDS(NodeAllyCandidate, Item, nodeProfileImg, txtName, txtPower, txtKill)
FIELDS(NodeAllyMemberRequest, NodeAllyCandidate, btnAccept, btnDeny)
FIELDS(NodeAllyMemberInvite, NodeAllyCandidate, btnInvite, btnCancel, txtInviteComplete)

void PanelAllyApply::Start() {
  Listen("s/reddot/update", &PanelAllyApply::RefetchIfCountChanged);
  count.ConsumeChange();
  // Another officer may accept an applicant
  WatchQuery(lstMember->node(), [] { return APIService::AllianceRequestList(); },
             &PanelAllyApply::OnList, {"s/alliance/member/new"});
}

void PanelAllyApply::RefetchIfCountChanged() {
  if (count.ConsumeChange()) Refetch();
}

void PanelAllyApply::OnList(const JSONObject& json) {
  lstMember->Renew(ReadList<Ref<AllianceRequestData>>(json["requestList"]));
}

void PanelAllyInvite::Start() {
  AddClick(btnSearch, &PanelAllyInvite::Search);
  input->OnReturn.Add(Callback<std::string>(this, [this](const std::string&) { Search(); }));
  auto query = [this] {
    return searches ? APIService::AllianceInviteSearch(sought) : APIService::AllianceInviteList();
  };
  // An invited player may accept, and another officer may invite, too
  WatchQuery(lstMember->node(), query, &PanelAllyInvite::ShowCandidates,
             {"s/alliance/member/new", "s/alliance/invite/update"});
}

void PanelAllyInvite::Search() {
  searches = true;
  sought = GetText(input);
  CancelQueries();
  FetchArea(lstMember->node());
}

void PanelAllyInvite::ShowCandidates(const JSONObject& json) {
  auto found = ReadList<Ref<AllianceRequestData>>(json["inviteList"]);
  if (auto one = Read<AllianceRequestData>(json["targetKingdom"])) found.Add(one);
  lstMember->Renew(found);
}

void NodeAllyCandidate::Start() {
  AddClick(node(), [this] { AlliancePage::ShowProfile(data->_id); });
}

void NodeAllyCandidate::Render() {
  if (!data) return;
  nodeProfileImg->SetData(data->faceCode, data->_id, false);
  SetText(txtName, data->name);
  SetText(txtPower, data->power);
  SetText(txtKill, data->kill);
}

void NodeAllyCandidate::AddActionButton(
    const Ptr<Node>& button, APIService::Mutation (*send)(const std::string& kingdomId)) {
  AddClick(button, [this, send] {
    Mutate([this, send] { return send(data->_id); }, &NodeAllyCandidate::UpdateRowOrRefetchPage,
           &NodeAllyCandidate::UpdateRowOrRefetchPage);
  });
}

void NodeAllyMemberRequest::Start() {
  NodeAllyCandidate::Start();
  AddActionButton(btnAccept, &APIService::AllianceRequestAccept);
  AddActionButton(btnDeny, &APIService::AllianceRequestDeny);
}

// Refetches after a refusal, too: another officer may have decided first.
void NodeAllyMemberRequest::UpdateRowOrRefetchPage(const JSONObject&, const Ref<cRequest>&) {
  if (auto* page = node()->HereOrAbove<PanelAllyApply>()) page->Refetch();
}

void NodeAllyMemberInvite::Start() {
  NodeAllyCandidate::Start();
  AddActionButton(btnInvite, &APIService::AllianceInvite);
  AddActionButton(btnCancel, &APIService::AllianceInviteCancel);
}

void NodeAllyMemberInvite::UpdateRowOrRefetchPage(const JSONObject& json,
                                                  const Ref<cRequest>& request) {
  if (json["result"].Bool() && IsReplyTo(request, "kingdomId", data->_id)) {
    data->invited = request->cmd == "/alliance/invite";
    return Render();
  }
  if (auto* page = node()->HereOrAbove<PanelAllyInvite>()) page->Refetch();
}

void NodeAllyMemberInvite::Render() {
  NodeAllyCandidate::Render();
  if (!data) return;
  SetVisible(btnInvite, !data->invited);
  SetVisible(btnCancel, data->invited);
  SetVisible(txtInviteComplete, data->invited);
}

}  // namespace ostravel
