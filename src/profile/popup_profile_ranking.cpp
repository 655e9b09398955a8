#include "profile/popup_profile_ranking.h"

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "state/data_manager.h"
#include "ui/people_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(ProfileRankingData, Root, _id, name, faceCode, flag, value, tag)
FIELDS(ProfileRankingDetailData, ProfileRankingData, ranking, isMine)
FIELDS(ProfileRankingDashboardData, Root, type, data)
FIELDS(PopupProfileRanking, BackPopup, lstRanking)
FIELDS(NodeProfileRanking, Item, txtTitle, txtName, txtValue, goKingdom, nodeProfileImg, nodeFlag)
FIELDS(PopupProfileRankingDetail, BackPopup, txtTitle, txtHeadName, txtHeadPoint, imgHead,
       lstRanking, nodeProfileRankingDetail)
FIELDS(NodeProfileRankingDetail, Item, imgBg, imgRank, txtRank, txtName, txtValue, nodeProfileImg,
       nodeFlag)

namespace {

struct Kind {
  int type;
  const char *title, *name, *point;
};
using Type = Consts::ProfileRankingType;
constexpr Kind kKinds[] = {
    {Type::alliance_power, "Alliance Power", "Alliance", "Power"},
    {Type::alliance_kill, "Alliance Kill", "Alliance", "Kill"},
    {Type::kingdom_power, "Kingdom Power", "Kingdom", "Power"},
    {Type::kingdom_kill, "Kingdom Kill", "Kingdom", "Kill"},
    {Type::kingdom_level, "Kingdom Level", "Kingdom", "Level"},
    {Type::kingdom_gathering, "ranking_gathering", "Kingdom", "ranking_gathering"}};

const Kind* Find(int type) {
  for (const Kind& kind : kKinds)
    if (kind.type == type) return &kind;
  return nullptr;
}

bool IsOfAlliances(int type) { return type == Type::alliance_power || type == Type::alliance_kill; }

std::string NameOf(const ProfileRankingData& one) {
  return one.tag.empty() || one.flag ? one.name : AlliancePage::NameOf(one.tag, one.name);
}

}  // namespace

// --- leaders

void PopupProfileRanking::Start() {
  Query(lstRanking->node(), APIService::ProfileRankingDashboard, &PopupProfileRanking::OnRankings);
}

void PopupProfileRanking::OnRankings(const JSONObject& json) {
  lstRanking->Set(ReadList<Ref<ProfileRankingDashboardData>>(json["rankings"]));
}

void NodeProfileRanking::Start() { AddClick(node(), &Item::Select); }

void NodeProfileRanking::Select() {
  if (auto detail = Core::ui()->Open<PopupProfileRankingDetail>())
    detail->SetRankingType(data->type);
}

void NodeProfileRanking::Render() {
  const Kind* kind = Find(data->type);
  auto leader = data->data.empty() ? nullptr : data->data[0];
  const bool alliance = IsOfAlliances(data->type);
  SetText(txtTitle, kind ? Common::GetI2Text(kind->title) : "");
  SetVisible(nodeFlag, leader && alliance);
  SetVisible(goKingdom, leader && !alliance);
  SetText(txtName, "-");
  SetText(txtValue, "-");
  if (!leader) return;
  if (alliance)
    nodeFlag->Set(leader->flag, leader->_id);
  else
    nodeProfileImg->SetData(leader->faceCode, leader->_id, false);
  const std::string value = Common::ConvertCommaNumber(leader->value);
  SetText(txtName, NameOf(*leader));
  SetText(txtValue, data->type == Type::kingdom_level ? "Lv. " + value : value);
}

// --- whole ranking

void PopupProfileRankingDetail::Start() {
  if (const Kind* kind = Find(rankingType)) {
    SetText(txtTitle, Common::GetI2Text(kind->title));
    SetText(txtHeadName, Common::GetI2Text(kind->name));
    SetText(txtHeadPoint, Common::GetI2Text(kind->point));
    SetImage(imgHead, IsOfAlliances(rankingType) ? "Image/Icon/icon40_guild"
                                                 : "Image/Icon/icon40_march_limit");
  }
  Render();
  Query(
      lstRanking->node(), [this] { return APIService::ProfileRanking(rankingType); },
      &PopupProfileRankingDetail::OnRanking);
}

void PopupProfileRankingDetail::OnRanking(const JSONObject& json) {
  rankings = ReadList<Ref<ProfileRankingDetailData>>(json["rankings"]);
  myRanking = Read<ProfileRankingDetailData>(json["my"]);
  Render();
}

void PopupProfileRankingDetail::Render() {
  // Without a rank of his own, such as without an alliance, the player's row is hidden.
  SetVisible(Ptr<Node>(nodeProfileRankingDetail->node()->parent()), bool(myRanking));
  if (myRanking) nodeProfileRankingDetail->SetData(myRanking);
  lstRanking->Set(rankings);
}

void NodeProfileRankingDetail::Start() { AddClick(node(), &Item::Select); }

void NodeProfileRankingDetail::Select() {
  if (!data) return;
  if (!data->flag) return AlliancePage::ShowProfile(data->_id);
  if (auto alliance = Core::ui()->Open<PopupAlliance>()) alliance->SetAllianceId(data->_id);
}

void NodeProfileRankingDetail::Render() {
  if (!data) return;
  ShowRank(imgRank, txtRank, data->ranking);
  SetVisible(nodeFlag, bool(data->flag));
  SetVisible(nodeProfileImg, !data->flag);
  if (data->flag)
    nodeFlag->Set(data->flag, data->_id);
  else
    nodeProfileImg->SetData(data->faceCode, data->_id, false);
  SetText(txtName, data->tag.empty() ? data->name : AlliancePage::NameOf(data->tag, data->name));
  SetText(txtValue, data->value);
  const bool own = data->isMine || Data()->IsMyKingdom(data->_id) || AlliancePage::IsOwn(data->_id);
  HighlightOwnRow(imgBg, own, {txtRank, txtName, txtValue});
}

}  // namespace ostravel
