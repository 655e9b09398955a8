#include "alliance/panel_ally_ranking.h"

#include "alliance/pages.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "services/common.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "ui/onlookers.h"
#include "ui/people_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyRanking, UI, lstRanking, txtTime, barTime)
FIELDS(NodeAllyRanking, Item, imgIcon, txtRankingName, txtName, nodeProfileImg, imgSmallIcon,
       txtValue)
FIELDS(PopupAllyRanking, BackPopup, lstRanking, txtTitle)
FIELDS(NodeAllyMemberRanking, Item, txtRank, txtName, txtValue, nodeProfileImg, imgRank, imgBg)

void PanelAllyRanking::Start() {
  EveryFixedFrame(Handler(this, &PanelAllyRanking::CountDownThenRefetch));
  PollForChanges(this, &PanelAllyRanking::Refetch, kNewPoints);
  WatchQuery(
      lstRanking->node(), [] { return APIService::AllianceRankingDashboard(); },
      &PanelAllyRanking::ShowLeaderOfEachRanking);
}

void PanelAllyRanking::ShowLeaderOfEachRanking(const JSONObject& json) {
  data = Read<AllianceRankingDashboardData>(json);
  refresh = false;
  lstRanking->Renew(data->dashboard);
  CountDownThenRefetch();
}

// Refetches after the end of the period, at most once a second.
void PanelAllyRanking::CountDownThenRefetch() {
  if (!data || refresh) return;
  auto clock = Data();
  const int64_t left = clock->GetRemainSec(data->expired);
  if (left <= 0) {
    if (clock->GetServerTime() - asked < 1) return;
    asked = clock->GetServerTime();
    refresh = true;
    return Refetch();
  }
  SetText(txtTime, Common::ConvertSecToTimeString(left));
  barTime->SetValue(data->time > 0 ? float(data->time - left) / float(data->time) : 0);
}

void NodeAllyRanking::Start() {
  AddClick(node(), [this] {
    if (auto popup = Core::ui()->Open<PopupAllyRanking>()) popup->SetData(data->type);
  });
}

void NodeAllyRanking::Render() {
  if (!data) return;
  SetImage(imgIcon, "Image/Icon/icon140_" + data->type);
  SetImage(imgSmallIcon, "Image/Icon/icon_type/icon50_" + data->type);
  SetText(txtRankingName, Common::GetI2Text("ranking_" + data->type));
  auto first = data->kingdom;
  const bool leads = first && first->point > 0;  // at the start of a week, nobody has points
  SetVisible(nodeProfileImg->imgFace, leads);
  SetText(txtName, leads ? first->name : Common::GetI2Text("vacancy"));
  SetText(txtValue, Common::ConvertCommaNumber(leads ? first->point : 0));
  if (leads) nodeProfileImg->SetData(first->faceCode, first->_id, false);
}

void PopupAllyRanking::Start() {
  Listen("s/alliance/own", &PopupAllyRanking::Hide);
  SetText(txtTitle, Common::GetI2Text("ranking_" + kind));
  PollForChanges(this, &PopupAllyRanking::Refetch, kNewPoints);
  WatchQuery(
      lstRanking->node(), [this] { return APIService::AllianceRankingList(kind); },
      &PopupAllyRanking::ShowMemberRanking);
}

void PopupAllyRanking::ShowMemberRanking(const JSONObject& json) {
  data = ReadList<Ref<AllianceRankingData>>(json["ranking"]);
  lstRanking->Renew(data);
}

void NodeAllyMemberRanking::Start() {
  AddClick(node(), [this] { AlliancePage::ShowProfile(data->_id); });
}

void NodeAllyMemberRanking::Render() {
  if (!data) return;
  const std::string place = std::to_string(index + 1);
  HighlightOwnRow(imgBg, Data()->IsMyKingdom(data->_id), {txtRank, txtName, txtValue});
  const bool placed = data->point > 0, medal = placed && index < 3;
  SetText(txtRank, placed ? place : "-");
  SetVisible(imgRank, medal);
  if (medal) SetImage(imgRank, "Image/Icon/icon60_rank" + place);
  SetText(txtName, data->name);
  SetText(txtValue, Common::ConvertCommaNumber(data->point));
  nodeProfileImg->SetData(data->faceCode, data->_id, false);
}

}  // namespace ostravel
