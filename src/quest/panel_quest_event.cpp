#include "quest/panel_quest_event.h"

#include <utility>

#include "net/api_quest.h"
#include "net/api_war.h"
#include "quest/popup_bonus_reward.h"
#include "quest/popup_event_personal_ranking.h"
#include "services/common.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/onlookers.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelQuestEvent, EventPage, kind, boxEventInfo, goPanelStage, goPanelPointInfo, rtPointInfo,
       rtEventTargets, panelGathering, btnPointInfo, btnGatheringRanking, eventStages, txtMyRanking,
       txtMyPoint, txtGathering, txtEventText, slGathering, giftDot)

namespace {

using Type = Consts::EventType;

// Sets an object's upper edge relative to its parent's upper edge, and the lower one to the lower
// one.
void SetEdges(const Ptr<Node>& object, float top, float bottom) {
  Placement place = object->placement();
  place.size.y = top - bottom;
  place.place.y = bottom + place.pivot.y * place.size.y;
  object->SetPlacement(place);
}

std::string Rank(int rank) { return rank > 0 ? Common::ConvertCommaNumber(rank) : "-"; }

}  // namespace

void PanelQuestEvent::Wake() {
  for (int i = 0; i < eventStages.Count(); i++)
    AddClick(eventStages[i]->node(), [this, i] { OnClickStage(i); });
  AddClick(btnPointInfo, &PanelQuestEvent::OnClickPointInfo);
  AddClick(btnRanking, &PanelQuestEvent::OnClickRanking);
  AddClick(btnGatheringRanking, &PanelQuestEvent::OnClickGatheringRanking);
  ready = Data()->reddots.Get(Consts::ReddotIdx::quest_event);
  Listen("s/reddot/update", &PanelQuestEvent::RefetchIfMoreClaimable);
  Listen("s/alliance/own", &PanelQuestEvent::OnAllianceChange);
  ListenSuccess("/event/gathering/bonusRewards/claim", &PanelQuestEvent::FetchDotsAndEvent);
  PollForChanges(this, &PanelQuestEvent::RefetchEvent, kNewPoints);
  EventPage::Wake();
}

void PanelQuestEvent::Enabled() {
  if (kind == kClosed)
    return Query(
        goMain, [] { return APIService::EventListClosed(); }, &PanelQuestEvent::OnClosedList,
        &PanelQuestEvent::ShowLoadedDetailsOrHide);
  Query(
      goMain,
      [this] { return kind == kOpen ? APIService::EventList() : APIService::CvCEventList(); },
      &PanelQuestEvent::OnEventList, &PanelQuestEvent::ShowLoadedDetailsOrHide);
}

void PanelQuestEvent::OnInfo(const JSONObject& json, const Ref<cRequest>&) {
  if (IsWarEvent(json["event"]["eventType"].Int())) return;  // the war has a tab of its own
  const auto before = eventInfoData;
  StoreInfo(json);
  const bool other = ShowsOtherEventThan(before);
  const int type = eventInfoData ? eventInfoData->eventType : 0;
  const bool invasion = type == Type::monster_invade;
  SetVisible(btnRanking, type == Type::point_ranking || type == Type::point_ranking2 ||
                             type == Type::battlefield_point || type == Type::battlefield ||
                             invasion);
  SetVisible(txtNextTime, type == Type::point_ranking);
  SetVisible(panelList, !invasion);
  SetVisible(panelText, invasion);
  Render();
  if (other) lstEventTargets->ScrollToTop();
  ShowLoadedDetailsOrHide();
}

void PanelQuestEvent::Render() {
  if (!eventInfoData) return;
  RenderTitleAndTimes();
  const int type = eventInfoData->eventType;
  ArrangePanels(type);
  RenderRankAndPoints();
  RenderStageTabs();
  if (type == Type::gathering) RenderClaimedCountAndGiftDot();
  auto first = eventInfoData->events.Get(0);
  if (auto row = first ? Table::GetEventByCode(first->code) : nullptr)
    SetImage(imgEvent, "Image/img/event/event_" + row->asset);
  if (type == Type::monster_invade)
    SetText(txtEventText, Common::GetI2Text("event_desc_" + std::to_string(type)));
  else
    RenderTargets();
}

// Places rank and points below the stages, if there are any. The targets get the remaining space.
void PanelQuestEvent::ArrangePanels(int type) {
  struct Look {
    int type;
    float top, bottom, targets;
    bool points, stages, gathering;
  };
  static constexpr Look kLooks[] = {{Type::point_ranking, -266, 526, -316, true, true, false},
                                    {Type::point_ranking2, -186, 606, -236, true, false, false},
                                    {Type::battlefield_point, -190, 602, -240, true, false, false},
                                    {Type::gathering, 0, 0, -266, false, true, true}};
  Look look{type, 0, 0, -186, false, false, false};
  for (const Look& known : kLooks)
    if (known.type == type) look = known;
  if (look.points) SetEdges(rtPointInfo, look.top, look.bottom);
  SetEdges(rtEventTargets, look.targets, 0);
  SetVisible(goPanelPointInfo, look.points);
  SetVisible(goPanelStage, look.stages);
  SetVisible(panelGathering, look.gathering);
}

void PanelQuestEvent::RenderRankAndPoints() {
  SetText(txtMyRanking, Common::GetI2Text("event_my_ranking",
                                          Rank(eventKingdomData ? eventKingdomData->rank : 0)));
  SetText(txtMyPoint,
          Common::GetI2Text("event_my_point", Common::ConvertCommaNumber(
                                                  eventKingdomData ? eventKingdomData->point : 0)));
}

void PanelQuestEvent::RenderStageTabs() {
  constexpr int kUsual = 5, kSettlers = 7;
  const bool gathering = eventInfoData->eventType == Type::gathering;
  const bool settlers = !gathering && eventInfoData->mastCode == Consts::EventMastCode::settler;
  const int told = eventsInfoData.Count();
  const int count = told ? told : settlers ? kSettlers : kUsual;
  for (int i = 0; i < eventStages.Count(); i++) {
    auto& stage = eventStages[i];
    const bool shown = i == (gathering ? selectedIdx : eventInfoData->idx);
    SetVisible(stage, i < count);
    stage->Show(i, count - 1, shown ? "on" : gathering && i <= currentIdx ? "on2" : "off");
    SetText(stage->txtStage, std::to_string(i + 1));
    int ready = 0;
    if (auto done = gathering ? eventsKingdomData.Get(i) : nullptr)
      for (auto& quest : done->events) ready += quest->status == Consts::QuestStatus::complete;
    stage->reddot->id = "custom";
    stage->reddot->SetCount(ready);
  }
}

void PanelQuestEvent::RenderClaimedCountAndGiftDot() {
  numTotal = numCurrentClaimed = 0;
  int done = 0;
  for (auto& stage : eventsKingdomData)
    for (auto& quest : stage->events) {
      numTotal++;
      numCurrentClaimed += quest->status == Consts::QuestStatus::claim;
      done += quest->status == Consts::QuestStatus::complete;
    }
  auto chosen = events.Get(selectedEventIdx);
  giftDot->SetCount(chosen ? chosen->reddot - done : 0);  // claimable gifts besides the targets
  SetText(txtGathering, std::to_string(numCurrentClaimed) + " / " + std::to_string(numTotal));
  slGathering->SetValue(numTotal > 0 ? float(numCurrentClaimed) / float(numTotal) : 0);
}

// --- updates while the page is open

// Some events are only for members of an alliance.
void PanelQuestEvent::OnAllianceChange() {
  if (node()->ActiveInTree()) Enabled();
}

void PanelQuestEvent::RefetchIfMoreClaimable() {
  const int before = std::exchange(ready, Data()->reddots.Get(Consts::ReddotIdx::quest_event));
  if (ready > before) FetchDotsAndEvent();
}

void PanelQuestEvent::FetchDotsAndEvent() {
  if (kind == kOpen && node()->ActiveInTree())
    Query(
        nullptr, [] { return APIService::EventList(); }, &PanelQuestEvent::ShowDotsAndRefetchEvent,
        &PanelQuestEvent::RefetchEvent);
}

void PanelQuestEvent::ShowDotsAndRefetchEvent(const JSONObject& json) {
  // a higher castle has more events
  if (json["events"].Count() > events.Count()) return OnEventList(json);
  ShowDots(json);
  RefetchEvent();
}

// Refetches after the player's own actions, and regularly for the ranking.
void PanelQuestEvent::RefetchEvent() {
  auto chosen = events.Get(selectedEventIdx);
  if (kind == kOpen && chosen && eventInfoData && node()->ActiveInTree())
    Query(
        nullptr, [chosen] { return APIService::EventInfo(chosen->_id); },
        &PanelQuestEvent::OnRefetched,
        &PanelQuestEvent::Enabled);  // after a refusal, the event is over
}

// Keeps the selected stage.
void PanelQuestEvent::OnRefetched(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsSelected(request)) return;
  const int stage = selectedIdx;
  StoreInfo(json);
  Render();
  if (stage != selectedIdx) OnClickStage(stage);
}

// --- taps

void PanelQuestEvent::OnClickStage(int index) {
  if (!eventInfoData || eventInfoData->eventType != Type::gathering || index > currentIdx) return;
  auto stage = eventsInfoData.Get(index);
  if (!stage) return;
  eventInfoData = stage;
  eventKingdomData = eventsKingdomData.Get(index);
  selectedIdx = index;
  Render();
}

void PanelQuestEvent::OnClickPointInfo() {
  auto first = eventInfoData ? eventInfoData->events.Get(0) : nullptr;
  if (!first) return;
  List<std::string> lines;
  for (auto& row : Table::GetEventPoints(first->purpose.Get(0))) lines.Add(PointLine(*row));
  Core::ui()->Tooltip(btnPointInfo,
                      Common::GetI2Text("event_stage_" + std::to_string(eventInfoData->mastCode) +
                                        "_" + std::to_string(eventInfoData->idx + 1)),
                      "Image/icon/icon40_rank_point", lines);
}

void PanelQuestEvent::OnClickRanking() {
  if (!eventInfoData) return;
  if (auto ranking = Core::ui()->Open<PopupEventPersonalRanking>())
    ranking->SetInfo(eventInfoData->rootEventId, eventInfoData->idx, eventInfoData->eventType);
}

void PanelQuestEvent::OnClickGatheringRanking() { Core::ui()->Open<PopupBonusReward>(); }

}  // namespace ostravel
