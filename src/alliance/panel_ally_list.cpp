#include "alliance/panel_ally_list.h"

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "services/common.h"
#include "services/connect.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "ui/link_text.h"
#include "ui/people_rows.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyList, UI, lstAlliance, nodeProfileImg, txtSearch, txtLeaderName, imgNftProject,
       txtDesc, txtName, txtPower, btnSearch, btnMail, btnInfo, goChosen)
FIELDS(PanelAllyJoin, PanelAllyList, btnJoin)
FIELDS(NodeAllyJoin, Item, imgBg, imgNft, txtName, txtPower, txtCount, txtLanguage, txtAllowType,
       nodeFlag)

void PanelAllyList::Hide() {
  if (auto* window = node()->HereOrAbove<PopupAlliance>()) window->Hide();
}

void PanelAllyList::Start() {
  lstAlliance->SetHandler(Handler(this, &PanelAllyList::OnSelect));
  AddClick(btnSearch, &PanelAllyList::SearchName);
  txtSearch->OnReturn.Add(
      Callback<std::string>(this, [this](const std::string&) { SearchName(); }));
  AddClick(btnInfo, &PanelAllyList::OnClickInfo);
  AddClick(btnMail, &PanelAllyList::OnClickMail);
  Render();
  Search(1);
}

void PanelAllyList::SearchName() {
  keyword = GetText(txtSearch);
  Search(1);
}

// The first page replaces the list; further ones are added when the player scrolls.
void PanelAllyList::Search(int page) {
  allyPage = page;
  if (page == 1) {
    isFirst = true;
    lstAlliance->SetScrollingAction(Handler(this, &PanelAllyList::LoadNextPage));
  }
  Query(
      lstAlliance->node(), [this] { return APIService::AllianceSearch(keyword, allyPage); },
      &PanelAllyList::ShowOrAppendPage, &PanelAllyList::EndLoading, page == 1 ? 0 : 1);
}

void PanelAllyList::LoadNextPage() {
  if (isFirst) return lstAlliance->ScrollingEnd();
  Search(allyPage + 1);
}

void PanelAllyList::EndLoading() {
  isFirst = false;
  lstAlliance->ScrollingEnd();
}

void PanelAllyList::ShowOrAppendPage(const JSONObject& json) {
  EndLoading();
  auto found = ReadList<Ref<AllianceData>>(json["alliances"]);
  if (allyPage == 1) {
    lstAlliance->Set(found);
    data = nullptr;
    Render();
    if (!found.empty()) lstAlliance->Select(0);
    return;
  }
  for (auto& alliance : found) lstAlliance->AddData(alliance);
  if (!found.empty()) return;
  lstAlliance->SetScrollingAction({});
  lstAlliance->ScrollToBottom();
}

void PanelAllyList::OnSelect() {
  data = lstAlliance->GetData<AllianceData>(lstAlliance->selectedIndex);
  Render();
  Query(
      nullptr, [this] { return APIService::AllianceInfo(data->_id); },
      &PanelAllyList::ShowSelectedAlliance, &PanelAllyList::RemoveAllianceIfDissolved);
}

void PanelAllyList::ShowSelectedAlliance(const JSONObject& json) {
  if (!data) return;  // there was a new search without results
  data = Read<AllianceData>(json["alliance"]);
  Render();
}

void PanelAllyList::RemoveAllianceIfDissolved(const JSONObject& json) {
  if (!data || json["err"]["code"].Str() != "cant_find") return;
  auto left = lstAlliance->datas;
  left.Remove(data);
  lstAlliance->Renew(left);
  data = nullptr;
  Render();
}

void PanelAllyList::Render() {
  auto leader = data ? data->leaderKingdom : nullptr;
  SetButtonInteractive(btnInfo, bool(data));
  SetButtonInteractive(btnMail, leader && !Data()->IsMyKingdom(leader->_id));
  SetVisible(goChosen, bool(data));
  if (!data) return;
  SetText(txtName, AlliancePage::NameOf(data->tag, data->name));
  SetText(txtPower, Common::ConvertCommaNumber(data->power));
  SetText(txtDesc, data->description);
  SetText(txtLeaderName, leader ? leader->name : "");
  SetVisible(nodeProfileImg, bool(leader));
  if (leader) nodeProfileImg->SetData(leader->faceCode, leader->_id, false);
  const int project = data->nft ? data->nft->index : 0;
  SetVisible(imgNftProject, project != 0);
  SetImage(imgNftProject, "icon140_continent_04");  // until the collection's own picture is loaded
  if (project != 0)
    SetImageUrl(imgNftProject, Consts::Connect::URL->s3 + Consts::Connect::AVATAR_IMG_URL +
                                   "nft_project_" + std::to_string(project) + ".png");
}

void PanelAllyList::OnClickInfo() {
  if (!data) return;
  if (auto window = Core::ui()->Open<PopupAlliance>()) window->SetAllianceId(data->_id);
}

void PanelAllyList::OnClickMail() {
  if (!data || !data->leaderKingdom) return;
  const auto leader = data->leaderKingdom;
  if (auto mail = Core::ui()->Open<PopupMailWrite>()) mail->OnReceiver(leader->name, leader->_id);
}

// The window sends the request, since it shows the alliance as the player's own after the reply.
void PanelAllyJoin::Start() {
  AddClick(btnJoin, [this] {
    if (data) node()->HereOrAbove<PopupAlliance>()->Join(data->_id);
  });
  GetComp<LinkText>(txtDesc->node());
  PanelAllyList::Start();
}

void PanelAllyJoin::Render() {
  PanelAllyList::Render();
  SetButtonInteractive(btnJoin, bool(data));
}

void NodeAllyJoin::Start() { AddClick(node(), &Item::Select); }

void NodeAllyJoin::Render() {
  if (!data) return;
  const bool own = !selected() && AlliancePage::IsOwn(data->_id);
  HighlightOwnRow(imgBg, own, {txtName, txtPower, txtCount, txtLanguage});
  if (selected()) SetImage(imgBg, "Image/bg/bg_slot_02_select");
  if (data->option)
    SetText(txtAllowType,
            Common::GetI2Text("allow_type_" + std::to_string(data->option->allowType)));
  SetText(txtName, AlliancePage::NameOf(data->tag, data->name));
  SetText(txtPower, data->power);
  SetText(txtCount, std::to_string(data->numMembers) + "/" + std::to_string(data->maxMembers));
  SetText(txtLanguage, data->langCode == "all" ? LanguageName("all") : data->langCode);
  nodeFlag->Set(data);
  SetVisible(imgNft, data->nft && data->nft->index != 0);
}

}  // namespace ostravel
