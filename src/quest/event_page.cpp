#include "quest/event_page.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "engine/ui/layout.h"
#include "net/api_items.h"
#include "net/api_quest.h"
#include "net/is_reply_to.h"
#include "quest/node_event_target.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(EventStage, UI, bg, txtStage, reddot)
FIELDS(EventWeek, UI, bg, txtWeek, reddot)
FIELDS(NodeEvent, Item, txtTitle, txtContent, imgSelected, imgLine, reddot)
FIELDS(EventPage, UI, goMain, goSub, panelList, panelText, btnRanking, lstEvents, lstEventTargets,
       txtTitle, txtPeriod, txtRemainTime, txtNextTime, imgEvent)

namespace {

constexpr int kWhite = 0xFFFFFF, kDark = 0x314262, kInk = 0x121C2A;

std::string StagePicture(int place, int last, const std::string& look) {
  const char* shape = place == 0 ? "1" : place == last ? "3" : "2";
  return Format("Image/bg/bg_event_type0{0}_{1}", std::string(shape), look);
}

// Light text needs an outline; dark text, on gold or on unselected stages, is less readable with
// one.
void StyleStageText(const Ptr<Text>& text, int place, const std::string& look) {
  const bool off = look == "off", gold = place == 0 && look == "on";
  UI::SetTextColor(text, off ? kDark : gold ? kInk : kWhite);
  auto style = text->style();
  style.outline = off || gold ? 0 : 2;
  text->SetStyle(style);
}

std::string TextForCode(const char* keyPrefix, int code) {
  return Common::GetI2Text(keyPrefix + std::to_string(code));
}

}  // namespace

std::string EventPeriod(Time start, Time end, const char* between) {
  const char* kDay = "yyyy-MM-dd";
  return "UTC " + FormatValue(start, kDay) + between + FormatValue(end + -1, kDay);
}

std::string PointLine(const JDEventPoint& row) {
  const std::string key = "event_point_" + std::to_string(row.code) + "_";
  return Common::GetI2Text("event_points_for", Common::GetI2Text(key + std::to_string(row.tier)),
                           Common::ConvertCommaNumber(row.point));
}

void EventStage::Show(int place, int last, const char* look) {
  SetImage(bg, StagePicture(place, last, look));
  StyleStageText(txtStage, place, look);
}

void EventWeek::Show(int place, int last, bool on) {
  const std::string look = on ? "on" : "off";
  SetImage(bg, StagePicture(place, last, look));
  StyleStageText(txtWeek, place, look);
}

// --- an event of the list

void NodeEvent::Start() {
  ListenSuccess("/event/claim", &NodeEvent::OnClaim);
  AddClick(node(), &Item::Select);
}

void NodeEvent::OnClaim(const JSONObject& json) {
  if (!data) return;
  if (json["eventId"].Str() == data->_id) data->reddot = json["reddot"].Int();
  Render();
}

void NodeEvent::Render() {
  constexpr int kGrey = 0x9699A3;
  if (!data) return;
  SetText(txtTitle, TextForCode("event_", data->mastCode));
  SetText(txtContent, data->time ? EventPeriod(data->startDate, data->endDate, "~") : "");
  SetVisible(imgSelected, selected());
  reddot->SetCount(data->reddot);
  SetTextColor(txtTitle, selected() ? kWhite : kInk);
  SetTextColor(txtContent, selected() ? kWhite : kInk);
  SetColor(imgLine, selected() ? kWhite : kGrey);
}

// --- list and selection

void EventPage::Wake() {
  Listen("s/item/update", &EventPage::OnItemUpdate);
  Listen("/item/list", &EventPage::OnItemList);
  lstEvents->SetHandler(Handler(this, &EventPage::OnSelect));
  EveryFixedFrame(Handler(this, &EventPage::RenderTime));
}

void EventPage::ShowEvents(const JSONObject& json, bool selectsRequested) {
  const auto chosen = events.Get(selectedEventIdx);
  events = ReadList<Ref<EventListData>>(json["events"]);
  std::erase_if(events, [](const auto& event) { return !event; });
  std::stable_sort(events.begin(), events.end(),
                   [](const auto& a, const auto& b) { return a->order < b->order; });
  auto quests = Core::ui()->Get<PopupQuest>();
  // if the selected event is over, the next one of its kind
  int wish = chosen ? chosen->mastCode : 0;
  const bool comes = selectsRequested && quests && quests->eventCode;
  if (comes) wish = std::exchange(quests->eventCode, 0);
  if (wish) selectedEventIdx = 0;  // another event may be at its index now
  for (int i = events.Count(); i-- > 0;)
    if (events[i]->mastCode == wish) selectedEventIdx = i;
  lstEvents->Set(events);
  SetVisible(goSub, false);
  if (events.empty()) return;
  lstEvents->Select(selectedEventIdx);
  if (comes) lstEvents->ScrollToRow(*lstEvents->selectedItem);
}

void EventPage::ShowLoadedDetailsOrHide() { SetVisible(goSub, bool(eventInfoData)); }

void EventPage::ShowDots(const JSONObject& json) {
  for (auto& now : ReadList<Ref<EventListData>>(json["events"]))
    for (auto& event : events)
      if (now && now->_id == event->_id) event->reddot = now->reddot;
  lstEvents->Renew(events);
}

void EventPage::OnSelect() {
  if (lstEvents->selectedIndex < 0) return;
  selectedEventIdx = lstEvents->selectedIndex;
  SetVisible(goSub, false);
  FetchInfo();
}

void EventPage::FetchInfo() {
  if (auto chosen = events.Get(selectedEventIdx))
    Query(
        goMain, [chosen] { return APIService::EventInfo(chosen->_id); }, &EventPage::OnInfo,
        &EventPage::ShowLoadedDetailsOrHide, 1);
}

// --- selected event

bool EventPage::IsSelected(const Ref<cRequest>& request) const {
  auto chosen = events.Get(selectedEventIdx);
  return chosen && IsReplyTo(request, "rootEventId", chosen->_id);
}

bool EventPage::IsWarEvent(int eventType) const {
  return eventType >= Consts::EventType::cvc && eventType <= Consts::EventType::cvc_exchange;
}

void EventPage::StoreInfo(const JSONObject& json) {
  mastCode = json["mastCode"].Int();
  rootEventInfoData = Read<EventInfoData>(json["rootEvent"]);
  eventInfoData = Read<EventInfoData>(json["event"]);
  eventsInfoData = ReadList<Ref<EventInfoData>>(json["events"]);
  currentIdx = selectedIdx = json["idx"].Int();
  eventKingdomData = Read<EventKingdomData>(json["eventKingdom"]);
  eventsKingdomData = ReadList<Ref<EventKingdomData>>(json["eventKingdoms"]);
  if (auto stage = eventsInfoData.Get(currentIdx)) eventInfoData = stage;
  if (auto done = eventsKingdomData.Get(currentIdx)) eventKingdomData = done;
  ending.IgnorePastEnds();
}

bool EventPage::ShowsOtherEventThan(const Ref<EventInfoData>& before) const {
  return !eventInfoData || !before || eventInfoData->_id != before->_id;
}

void EventPage::RenderTitleAndTimes() {
  SetText(txtTitle, TextForCode("event_", eventInfoData->mastCode));
  auto root = rootEventInfoData;
  const bool timed = root && root->time != 0;
  SetVisible(txtPeriod, timed);
  if (timed) SetText(txtPeriod, EventPeriod(root->startDate, root->endDate, " ~ "));
  RenderTime();
}

void EventPage::RenderTime() {
  if (!eventInfoData || !rootEventInfoData || !node()->ActiveInTree()) return;
  auto left = [](Time end) {
    return Common::ConvertSecToTimeString(std::max<int64_t>(0, Data()->GetRemainSec(end)));
  };
  const Time end = rootEventInfoData->endDate;
  if (eventInfoData->eventType == Consts::EventType::unlimited)
    SetText(txtRemainTime, "");
  else if (Data()->GetRemainSec(end) <= 0)
    SetText(txtRemainTime, Common::GetI2Text("event_closed"));
  else
    SetText(txtRemainTime, Common::GetI2Text("remain_time") + left(end));
  if (eventInfoData->eventType == Consts::EventType::point_ranking)
    SetText(txtNextTime, eventInfoData->endDate == end  // the last stage
                             ? ""
                             : Common::GetI2Text("next_stage_time") + left(eventInfoData->endDate));
  // The next stage may have begun, or another event in the list.
  bool isOver = ending.FiresOnce(end);
  for (auto& event : events) isOver |= ending.FiresOnce(event->endDate);
  if (isOver) return Enabled();
  if (ending.FiresOnce(eventInfoData->endDate)) FetchInfo();
}

// Sorts claimable targets first, claimed ones last.
void EventPage::RenderTargets() {
  using Status = Consts::QuestStatus;
  using Key = std::pair<int, std::string>;
  std::vector<std::pair<Key, Ref<EventTargetRow>>> keyed;
  auto done = eventKingdomData ? eventKingdomData->events : List<Ref<QuestData>>();
  for (int i = 0; i < eventInfoData->events.Count(); i++) {
    auto row = Make<EventTargetRow>();
    row->target = eventInfoData->events[i];
    row->quest = done.Get(i);
    row->stage = eventInfoData;
    if (!row->target) continue;
    if (!row->quest) {  // there is no progress yet
      row->quest = Make<QuestData>();
      row->quest->status = Status::run;
      row->quest->questType = row->target->questType;
      row->quest->targetCode = row->target->purpose.Get(0);
    }
    const int status = row->quest->status;
    keyed.push_back({{status == Status::complete ? 0
                      : status == Status::claim  ? 2
                                                 : 1,
                      row->quest->_id},
                     row});
  }
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  List<Ref<EventTargetRow>> rows;
  for (auto& [key, row] : keyed) rows.Add(row);
  lstEventTargets->Renew(rows);
}

void EventPage::ClaimThenRender(const std::function<APIService::Mutation()>& claim) {
  Mutate(goMain, claim, &EventPage::StoreClaimAndRender, &EventPage::RefetchItemsIfExchangeRefused);
}

// Whether the claim was for the stage that is shown now.
bool EventPage::IsShown(const Ref<cRequest>& claim) const {
  return eventInfoData && IsReplyTo(claim, "eventId", eventInfoData->_id);
}

// A failed exchange may have subtracted items in advance: fetches the real amount.
void EventPage::RefetchItemsIfExchangeRefused(const JSONObject&, const Ref<cRequest>& request) {
  if (!IsShown(request)) return;
  bool exchange = false;
  for (auto& target : eventInfoData->events)
    exchange |= target && target->questType == Consts::QuestType::recycle;
  if (exchange) APIService::ItemList();
  Render();
}

void EventPage::StoreClaimAndRender(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsShown(request)) return;
  eventKingdomData = Read<EventKingdomData>(json["eventKingdom"]);
  if (eventInfoData->idx >= 0 && eventInfoData->idx < eventsKingdomData.Count())
    eventsKingdomData[eventInfoData->idx] = eventKingdomData;
  Render();
}

// Exchanges show how much of their item the player has.
void EventPage::OnItemUpdate() {
  if (node()->ActiveInTree()) Render();
}

void EventPage::OnItemList() {
  if (node()->ActiveInTree()) Render();
}

}  // namespace ostravel
