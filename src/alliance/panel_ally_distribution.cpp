#include "alliance/panel_ally_distribution.h"

#include <algorithm>
#include <utility>

#include "alliance/pages.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/session_state.h"
#include "ui/number_field.h"
#include "ui/people_rows.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyDistribution, UI, traTop, traList, objLeader, lstRank, nodeLeader, txtMedal,
       btnDistribute, btnReset, btnHistory)
FIELDS(NodeAllyDistributionMemberRank, NodeAllyMemberRank, btnDistribution)
FIELDS(NodeAllyDistributionMemberInfo, Item, nodeProfileImg, txtName, imgBG, txtMedal,
       btnDistribution, txtKingdomPower)
FIELDS(PopupDistribution, BackPopup, txtTotalMedal, profile, imgRank, txtName, inputField,
       btnDitribution, txtGive)
FIELDS(PopupMedalHistory, BackPopup, lstView)
FIELDS(NodeMedalHistory, Item, txtTime, txtName, txtMedal, txtMedalAfter)

using Rank = Consts::MemberRank;

namespace {

// The plan for the medals, kept when the page closes for any reason, since a long list takes time.
struct Planned : Record {
  Map<int> medals;  // medals by member
};

}  // namespace

// --- the page

void PanelAllyDistribution::Start() {
  AddClick(btnDistribute, &PanelAllyDistribution::ConfirmDistribution);
  AddClick(btnReset, &PanelAllyDistribution::Reset);
  AddPopup<PopupMedalHistory>(btnHistory);
  SetVisible(btnDistribute, false);
  SetVisible(btnReset, false);
  WatchQuery(node(), [] { return APIService::AllianceMedalList(); }, &PanelAllyDistribution::OnList,
             {"s/alliance/change", "s/alliance/member/new", "s/alliance/member/leave",
              "s/alliance/rank/leader", "s/alliance/rank/up", "s/alliance/rank/down",
              "s/alliance/medal/update"});
}

void PanelAllyDistribution::Reset() {
  RetainedState<Planned>()->medals.clear();
  FetchArea(node());
}

List<Ref<AllianceMembersData>> PanelAllyDistribution::AllMembers() const {
  List<Ref<AllianceMembersData>> all;
  if (rankLeader) all.Add(rankLeader);
  for (auto& group : rankList)
    for (auto& member : group->members) all.Add(member);
  return all;
}

// Renders the new list. While the player leads, keeps the planned medals of members who are still
// there.
void PanelAllyDistribution::OnList(const JSONObject& json) {
  auto planned = std::exchange(RetainedState<Planned>()->medals, {});
  master = json["rank"].Int() == Rank::rank_leader;
  if (!master) planned.clear();
  totalMedal = json["medal"].Int();
  rankLeader = nullptr;
  rankList.clear();
  for (int rank = Rank::rank_4; rank >= Rank::rank_1; rank--) {
    rankList.Add(Make<AllianceRankMembersData>());
    rankList.back()->_id = rank;
  }
  for (auto& group : ReadList<Ref<AllianceRankMembersData>>(json["members"])) {
    if (group->_id >= Rank::rank_1 && group->_id <= Rank::rank_4)
      rankList[Rank::rank_4 - group->_id] = group;
    if (group->_id == Rank::rank_leader && !group->members.empty()) rankLeader = group->members[0];
  }
  for (auto& member : AllMembers())
    if (const int value = planned.Get(member->kingdomId); value <= totalMedal)
      AddPlannedMedals(member, value);
  Render();
}

void PanelAllyDistribution::Render() {
  SetText(txtMedal, totalMedal);
  const auto all = AllMembers();
  const bool planned =
      std::any_of(all.begin(), all.end(), [](auto& one) { return one->delta > 0; });
  for (auto& button : {btnDistribute, btnReset}) {
    SetVisible(button, master);
    SetButtonInteractive(button, planned);
  }
  SetVisible(objLeader, bool(rankLeader));
  traTop->GetOrAdd<LayoutItem>()->preferred.y = rankLeader ? 294 : 202;
  if (auto* column = traTop->parent()->Get<Layout>()) column->MarkDirty();
  if (rankLeader) nodeLeader->SetData(rankLeader);
  lstRank->Renew(rankList);
  if (auto* window = Find<PopupDistribution>()) window->UpdateLimit();
}

void PanelAllyDistribution::AddPlannedMedals(const Ref<AllianceMembersData>& member, int count) {
  totalMedal -= count;
  member->medal += count;
  member->delta += count;
  RetainedState<Planned>()->medals[member->kingdomId] = member->delta;
}

// The list may have been reloaded while the dialog was open.
void PanelAllyDistribution::SetDistribution(const Ref<AllianceMembersData>& member, int value) {
  if (value > totalMedal) return Core::ui()->AddErrorToast("not_enough_medal");
  const auto all = AllMembers();
  const auto one = std::find_if(all.begin(), all.end(), [&](const auto& each) {
    return each->kingdomId == member->kingdomId;
  });
  if (one == all.end()) return Core::ui()->AddErrorToast("no_member");
  AddPlannedMedals(*one, value);
  Render();
}

int PanelAllyDistribution::MaxMedalsPerMember(int rankIndex) const {
  return totalMedal / std::max(1, rankList[rankIndex]->members.Count());
}

void PanelAllyDistribution::SetRankDistribution(int index, int value) {
  const auto& members = rankList[index]->members;
  if (value > MaxMedalsPerMember(index)) return Core::ui()->AddErrorToast("not_enough_medal");
  for (auto& member : members) AddPlannedMedals(member, value);
  Render();
}

void PanelAllyDistribution::ConfirmDistribution() {
  AskPlayer(Common::GetI2Text("ALLIANCE_DISTRIBUTION"), Common::GetI2Text("distribution_desc"),
            Handler(this, &PanelAllyDistribution::Send));
}

// Sends the planned medals. The leader's own entry is always included, even with 0.
void PanelAllyDistribution::Send() {
  List<Ref<AllianceMedalData>> lines;
  auto add = [&](const Ref<AllianceMembersData>& member) {
    lines.Add(Make<AllianceMedalData>());
    lines.back()->kingdomId = member->kingdomId;
    lines.back()->delta = member->delta;
  };
  if (rankLeader && !rankLeader->kingdomId.empty()) add(rankLeader);
  for (auto& group : rankList)
    for (auto& member : group->members)
      if (member->delta > 0) add(member);
  sent = true;
  RetainedState<Planned>()
      ->medals.clear();  // whatever the reply is, the plan must not be sent twice
  Mutate(
      node(), [lines] { return APIService::AllianceMedalDistribute(lines); },
      &PanelAllyDistribution::ClearPlanAndRefetch, &PanelAllyDistribution::KeepPlanAndRefetch);
}

void PanelAllyDistribution::ClearPlanAndRefetch() {
  sent = false;
  Reset();
}

// A plan that was refused can be sent again.
void PanelAllyDistribution::KeepPlanAndRefetch() {
  sent = false;
  for (const auto& member : AllMembers())
    RetainedState<Planned>()->medals[member->kingdomId] = member->delta;
  Refetch();
}

// After a lost reply, nobody knows whether the medals were given: starts a new plan.
void PanelAllyDistribution::OnResync() {
  if (std::exchange(sent, false)) Reset();
}

// --- rows

void NodeAllyDistributionMemberRank::Start() {
  NodeAllyMemberRank::Start();
  AddClick(btnDistribution, [this] {
    Ptr<PanelAllyDistribution> page = node()->HereOrAbove<PanelAllyDistribution>();
    if (auto popup = Core::ui()->Open<PopupDistribution>())
      popup->SetInfo(
          Callback<int>(page.get(), [page, rank = index](
                                        int value) { page->SetRankDistribution(rank, value); }),
          index);
  });
}

void NodeAllyDistributionMemberRank::Render() {
  NodeAllyMemberRank::Render();
  auto* page = node()->HereOrAbove<PanelAllyDistribution>();
  SetVisible(btnDistribution, page && page->master && data && !data->members.empty());
  if (page && data) SetButtonInteractive(btnDistribution, page->MaxMedalsPerMember(index) > 0);
}

void NodeAllyDistributionMemberInfo::Start() {
  AddClick(btnDistribution, [this] {
    Ptr<PanelAllyDistribution> page = node()->HereOrAbove<PanelAllyDistribution>();
    if (auto popup = Core::ui()->Open<PopupDistribution>())
      popup->SetInfo(
          Callback<int>(page.get(),
                        [page, member = data](int value) { page->SetDistribution(member, value); }),
          data);
  });
}

void NodeAllyDistributionMemberInfo::Render() {
  if (!data) return;
  SetText(txtName, data->name);
  SetText(txtKingdomPower, data->power);
  nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  HighlightOwnRow(imgBG, Data()->IsMyKingdom(data->kingdomId), {txtName});
  std::string medals = Common::ConvertCommaNumber(data->medal);
  if (data->delta > 0)
    medals += "<color=#00ff00>(+" + Common::ConvertCommaNumber(data->delta) + ")</color>";
  SetText(txtMedal, medals);
  auto* page = node()->HereOrAbove<PanelAllyDistribution>();
  SetVisible(btnDistribution, page && page->master);
  if (page) SetButtonInteractive(btnDistribution, page->GetTotalMedal() > 0);
}

// --- dialog for the amount

void PopupDistribution::SetInfo(DistributionCallback callback, int index) {
  const std::string rank = std::to_string(Rank::rank_4 - index);
  SetImage(imgRank, "Image/Icon/icon100_vip0" + rank);
  SetRecipients(std::move(callback), Common::GetI2Text("alliance_rank", rank), index);
}

void PopupDistribution::SetInfo(DistributionCallback callback,
                                const Ref<AllianceMembersData>& member) {
  profile->SetData(member->faceCode, member->kingdomId, false);
  SetRecipients(std::move(callback), member->name, -1);
}

void PopupDistribution::SetRecipients(DistributionCallback callback, const std::string& name,
                                      int wholeRank) {
  SetText(txtName, name);
  SetVisible(imgRank, wholeRank >= 0);
  SetVisible(profile, wholeRank < 0);
  SetText(txtGive, Common::GetI2Text(wholeRank < 0 ? "medal_give" : "medal_give_all"));
  group = wholeRank;
  mDistributionCB = std::move(callback);
  mDistributionValue = 0;
  UpdateLimit();
}

// With a new member, there are fewer medals for each.
void PopupDistribution::UpdateLimit() {
  if (auto page = Core::ui()->Get<PanelAllyDistribution>()) {
    totalMedal = page->GetTotalMedal();
    most = group < 0 ? totalMedal : page->MaxMedalsPerMember(group);
  }
  SetAmount(mDistributionValue);
}

void PopupDistribution::Start() {
  Listen("s/alliance/own", &PopupDistribution::Hide);
  BindNumberField(inputField, {this, &PopupDistribution::SetAmount});
  AddClick(btnDitribution, &PopupDistribution::OnClickDistribution);
  BackPopup::Start();
}

void PopupDistribution::Render() {
  SetText(txtTotalMedal, totalMedal);
  SetText(inputField, std::to_string(mDistributionValue));
}

void PopupDistribution::SetAmount(int64_t value) {
  mDistributionValue = int(std::clamp<int64_t>(value, 0, most));
  Render();
}

void PopupDistribution::OnClickDistribution() {
  if (IsTapStale()) return;
  mDistributionCB(mDistributionValue);
  Close();
}

// --- history

void PopupMedalHistory::Start() {
  Listen("s/alliance/own", &PopupMedalHistory::Hide);
  WatchQuery(lstView->node(), [] { return APIService::AllianceMedalHistory(); },
             &PopupMedalHistory::OnHistory, {"s/alliance/medal/update"});
}

void PopupMedalHistory::OnHistory(const JSONObject& json) {
  lstView->Renew(ReadList<Ref<MedalHistoryData>>(json["history"]));
}

void NodeMedalHistory::Start() {
  AddClick(node(), [this] {
    if (data->kingdom) AlliancePage::ShowProfile(data->kingdom->_id);
  });
}

void NodeMedalHistory::Render() {
  SetText(txtTime, Common::ConvertSecToAgoString(Data()->GetFlowSec(data->logDate)));
  SetText(txtName, data->kingdom ? data->kingdom->name : "");
  SetText(txtMedal, data->delta);
  SetText(txtMedalAfter, data->after);
}

}  // namespace ostravel
