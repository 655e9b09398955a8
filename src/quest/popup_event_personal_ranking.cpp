#include "quest/popup_event_personal_ranking.h"

#include <algorithm>

#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "cards/node_item.h"
#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "engine/ui/layout.h"
#include "net/api_quest.h"
#include "profile/popup_kingdom_profile.h"
#include "quest/event_page.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"
#include "ui/onlookers.h"
#include "ui/people_rows.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeEventPersonalRanking, Item, panelName, panelContinent, nodeProfileImg, nodeFlag, imgBG,
       imgRank, imgContinent, txtName, txtName2, txtContinent, txtRank, txtPoint, lstRewards)
FIELDS(PopupEventPersonalRanking, BackPopup, popupBase, goAllianceRanking, panelStage, rtHeader,
       rtRanking, eventStages, panels, traLst, txtRewards, lstRanking, myRank)

namespace {

using Type = Consts::EventType;

// Sets the distances from the upper and lower edge of the parent.
void StretchVertically(const Ptr<Node>& object, float top, float bottom) {
  Placement place = object->placement();
  place.anchor_min.y = 0;
  place.anchor_max.y = 1;
  place.size.y = top - bottom;
  place.place.y = bottom + place.pivot.y * place.size.y;
  object->SetPlacement(place);
}

}  // namespace

int64_t PrizeAmountInLeague(int itemCode, int64_t amount) {
  if (itemCode != Consts::ItemCode::osva_token) return amount;
  switch (Data()->league) {
    case 1:
      return amount * 3;
    case 2:
      return amount * 2;
    case 3:
      return amount;
    case 4:
    case 5:
      return amount / 2;
  }
  return 0;
}

// --- a line

void NodeEventPersonalRanking::Start() { AddClick(node(), &Item::Select); }

void NodeEventPersonalRanking::SetData(const Ref<Record>& record) {
  data = record.As<EventRankingItem>();
  if (!data) {
    data = Make<EventRankingItem>();
    data->kingdom = Data()->kingdom;
  }
  Render();
}

void NodeEventPersonalRanking::ViewContinent(bool view) {
  viewContinent = view;
  Render();
}

void NodeEventPersonalRanking::RewardCenterAlignment() {
  Node* line = lstRewards->content.get();
  if (!line) return;
  Placement middle = line->placement();
  middle.anchor_min.x = middle.anchor_max.x = middle.pivot.x = 0.5f;
  middle.place.x = 0;
  line->SetPlacement(middle);
}

bool NodeEventPersonalRanking::IsPlayerOrHisAlliance() const {
  auto kingdom = Data()->kingdom;
  if (!kingdom) return false;
  if (data->kingdom) return data->kingdom->_id == kingdom->_id;
  return data->alliance && !kingdom->allianceId.empty() &&
         data->alliance->_id == kingdom->allianceId;
}

void NodeEventPersonalRanking::Render() {
  if (!data) return;
  const bool mine = IsPlayerOrHisAlliance();
  SetVisible(panelName, !viewContinent);
  SetVisible(panelContinent, viewContinent);
  RenderNameAndPicture();
  if (viewContinent) RenderContinent();
  SetText(txtPoint, data->point);
  RenderRewards();
  ShowRank(imgRank, txtRank, data->rank);
  HighlightOwnRow(imgBG, mine, {txtRank, txtName, txtName2, txtContinent, txtPoint});
}

void NodeEventPersonalRanking::RenderNameAndPicture() {
  const auto& kingdom = data->kingdom;
  const auto& alliance = data->alliance;
  SetVisible(nodeProfileImg, bool(kingdom));
  SetVisible(nodeFlag, !kingdom && alliance);
  SetText(txtName, kingdom ? kingdom->GetName() : alliance ? alliance->name : "-");
  if (kingdom)
    nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  else if (alliance)
    nodeFlag->Set(alliance);
}

void NodeEventPersonalRanking::RenderContinent() {
  const auto& kingdom = data->kingdom;
  const auto& alliance = data->alliance;
  if (!kingdom && !alliance) return;
  const int world = kingdom ? kingdom->worldId : alliance->worldId;
  SetImage(imgContinent,
           "Image/icon/icon140_continent_0" + std::to_string(Data()->GetBfWorldIdx(world) + 1));
  SetText(txtContinent, Common::GetI2Text("world_name", world));
  SetText(txtName2, kingdom ? kingdom->GetName() : alliance->name);
}

void NodeEventPersonalRanking::RenderRewards() {
  List<Ref<ItemData>> rewards;
  for (auto& reward : data->rewards) {
    if (!reward) continue;
    Ref<ItemData> shown(new ItemData(*reward));
    shown->amount = PrizeAmountInLeague(reward->code, reward->amount);
    rewards.Add(shown);
  }
  lstRewards->Set(rewards);
  for (auto& cell : lstRewards->items)
    if (auto* item = dynamic_cast<NodeItem*>(cell.get())) item->StopUpdate();
}

void NodeEventPersonalRanking::Select() {
  if (!data) return;
  if (data->kingdom) {
    if (auto profile = Core::ui()->Open<PopupKingdomProfile>())
      profile->SetOtherProfile(data->kingdom->_id);
  } else if (data->alliance) {
    if (auto alliance = Core::ui()->Open<PopupAlliance>())
      alliance->SetAllianceId(data->alliance->_id);
  }
}

// --- the window

void PopupEventPersonalRanking::SetInfo(const std::string& rootEvent, int stage, int type) {
  rootEventId = rootEvent;
  selectedStage = stage;
  eventType = type;
}

bool PopupEventPersonalRanking::RowsShowContinent() const {
  return eventType == Type::battlefield_point || eventType == Type::battlefield;
}

void PopupEventPersonalRanking::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupEventPersonalRanking::ChangeTab));
  const bool invasion = eventType == Type::monster_invade;
  const bool plain = eventType == Type::point_ranking2 || RowsShowContinent() || invasion;
  SetVisible(panelStage, !plain);
  SetVisible(goAllianceRanking, !RowsShowContinent());
  SetVisible(popupBase, !invasion);
  if (plain) {  // without stages, the other parts move up
    StretchVertically(rtHeader, -5, 786);
    StretchVertically(rtRanking, -60, 0);
  }
  if (eventType == Type::point_ranking)
    for (int i = 0; i < eventStages.Count(); i++)
      AddClick(eventStages[i]->node(), [this, i] { OnClickStage(i); });
  tab = invasion ? 1 : 0;
  WatchQuery(
      panels.Get(0), [this] { return APIService::EventRanking(rootEventId, selectedStage, tab); },
      &PopupEventPersonalRanking::OnRanking, {},
      &PopupEventPersonalRanking::ClearOrStopPollingAfterRefusal);
  PollForChanges(this, &PopupEventPersonalRanking::RefetchUnlessOver, kNewPoints);
  BackPopup::Start();
}

void PopupEventPersonalRanking::ChangeTab() { OnTab(popupBase->GetSelectTabIdx()); }

void PopupEventPersonalRanking::OnTab(int index) {
  if (index != 0 && index != 1) return;
  tab = index;
  isOther = true;
  FetchArea(panels.Get(0));
}

void PopupEventPersonalRanking::OnClickStage(int stage) {
  selectedStage = stage;
  ChangeTab();
}

void PopupEventPersonalRanking::RefetchUnlessOver() {
  if (!isOver) Refetch();
}

void PopupEventPersonalRanking::OnRanking(const JSONObject& json) {
  selectedStage = json["idx"].Int();
  Show(json);
}

// Clears the list of the previous tab or stage. An event that was shown before is over.
void PopupEventPersonalRanking::ClearOrStopPollingAfterRefusal() {
  isOther ? Show({}) : void(isOver = true);
}

void PopupEventPersonalRanking::Show(const JSONObject& json) {
  ranking = ReadList<Ref<EventRankingItem>>(json["ranking"]);
  myRanking = Read<EventRankingItem>(json["myRanking"]);
  lstRanking->Renew(ranking);
  if (RowsShowContinent())
    for (auto& row : lstRanking->items)
      dynamic_cast<NodeEventPersonalRanking&>(*row.get()).ViewContinent(true);
  Render();
  if (std::exchange(isOther, false)) lstRanking->ScrollToTop();
}

void PopupEventPersonalRanking::Render() {
  for (int i = 0; i < eventStages.Count(); i++) {
    eventStages[i]->Show(i, eventStages.Count() - 1, i == selectedStage ? "on" : "off");
    SetText(eventStages[i]->txtStage, std::to_string(i + 1));
  }
  const bool pays = std::any_of(ranking.begin(), ranking.end(),
                                [](const auto& line) { return line && !line->rewards.empty(); });
  SetText(txtRewards, pays ? Common::GetI2Text("reward_list") : "");
  // Without an alliance, the player has no line in this ranking.
  const bool own = tab == 0 || (myRanking && myRanking->alliance);
  StretchVertically(traLst, own ? -130 : 0, 0);
  SetVisible(myRank, own);
  if (!own) return;
  myRank->SetData(myRanking);
  if (RowsShowContinent()) myRank->ViewContinent(true);
}

}  // namespace ostravel
