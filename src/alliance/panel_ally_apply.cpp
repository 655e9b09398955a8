#include "alliance/panel_ally_apply.h"

#include "alliance/pages.h"
#include "engine/data/mapper.h"
#include "march/answers.h"
#include "net/api_service.h"
#include "profile/node_profile_img.h"
#include "state/alliance_records.h"

namespace ostravel {

FIELDS(PanelAllyApply, UI, lstMember)
FIELDS(PanelAllyInvite, UI, lstMember, input, btnSearch)
FIELDS(NodeAllyCandidate, Item, nodeProfileImg, txtName, txtPower, txtKill)
FIELDS(NodeAllyMemberRequest, NodeAllyCandidate, btnAccept, btnDeny)
FIELDS(NodeAllyMemberInvite, NodeAllyCandidate, btnInvite, btnCancel, txtInviteComplete)

void PanelAllyApply::Start() {
  Listen("/alliance/request/list", &PanelAllyApply::OnList);
  for (const char* path : {"/alliance/request/accept", "/alliance/request/deny"})
    ListenSuccess(path, &PanelAllyApply::Ask);
  Ask();
}

void PanelAllyApply::Ask() { APIService::AllianceRequestList(); }

void PanelAllyApply::OnList(const std::string&, const JSONObject& json) {
  if (AlliancePage::Arrived(json))
    lstMember->Set(ReadList<Ref<AllianceRequestData>>(json["requestList"]));
}

void PanelAllyInvite::Start() {
  Listen("/alliance/invite/list", &PanelAllyInvite::OnList);
  Listen("/alliance/invite/search", &PanelAllyInvite::OnSearch);
  AddClick(btnSearch, [this] { APIService::AllianceInviteSearch(GetText(input)); });
  APIService::AllianceInviteList();
}

void PanelAllyInvite::OnList(const std::string&, const JSONObject& json) {
  if (AlliancePage::Arrived(json))
    lstMember->Set(ReadList<Ref<AllianceRequestData>>(json["inviteList"]));
}

void PanelAllyInvite::OnSearch(const std::string&, const JSONObject& json) {
  if (!AlliancePage::Arrived(json)) return;
  List<Ref<AllianceRequestData>> found;
  if (auto one = Read<AllianceRequestData>(json["targetKingdom"])) found.Add(one);
  lstMember->Set(found);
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

void NodeAllyCandidate::AddAnswer(const Ptr<Node>& button,
                                  void (*send)(const std::string& kingdomId)) {
  AddClick(button, [this, send] {
    ShowLoading();
    send(data->_id);
  });
}

void NodeAllyMemberRequest::Start() {
  NodeAllyCandidate::Start();
  for (const char* path : {"/alliance/request/accept", "/alliance/request/deny"})
    Listen(path, &NodeAllyMemberRequest::OnAnswer);
  AddAnswer(btnAccept, &APIService::AllianceRequestAccept);
  AddAnswer(btnDeny, &APIService::AllianceRequestDeny);
}

void NodeAllyMemberInvite::Start() {
  NodeAllyCandidate::Start();
  for (const char* path : {"/alliance/invite", "/alliance/invite/cancel"})
    Listen(path, &NodeAllyMemberInvite::OnAnswer);
  AddAnswer(btnInvite, &APIService::AllianceInvite);
  AddAnswer(btnCancel, &APIService::AllianceInviteCancel);
}

// Of several rows, the one that asked.
void NodeAllyMemberInvite::OnAnswer(const JSONObject& json) {
  HideLoading();
  if (!json["result"].Bool() || !data || !Answers("kingdomId", data->_id)) return;
  data->invited = Network::Answered()->cmd == "/alliance/invite";
  Render();
}

void NodeAllyMemberInvite::Render() {
  NodeAllyCandidate::Render();
  if (!data) return;
  SetVisible(btnInvite, !data->invited);
  SetVisible(btnCancel, data->invited);
  SetVisible(txtInviteComplete, data->invited);
}

}  // namespace ostravel
