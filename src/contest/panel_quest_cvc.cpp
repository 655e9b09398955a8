#include "contest/panel_quest_cvc.h"

#include <utility>

#include "contest/cvc_rows.h"
#include "contest/popup_cvc_ranking.h"
#include "engine/data/mapper.h"
#include "net/api_quest.h"
#include "net/api_war.h"
#include "services/common.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/onlookers.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelQuestCVC, EventPage, goBFQuest, goBFNoQuest, txtNoSeason, panelCvC, panelCvCRankings,
       lstPointRewards, lstPointAllianceRewards, lstPointContinentRewards, slPointRewards,
       slPointAllianceRewards, slPointContinentRewards, txtIndividualCvCPoint, txtAllianceCvCPoint,
       txtContinentCvCPoint, btnPointInfo, lstCvCPersonalRanking, lstCvCAllianceRanking,
       lstCvCContinentRanking, txtMyRanking, txtMyPoint, txtShare, eventWeek)

namespace {

using Code = Consts::EventMastCode;
using Type = Consts::EventType;
constexpr int kSeason = 4;  // index of the whole season, after the four weeks

}  // namespace

void PanelQuestCVC::Wake() {
  for (int i = 0; i < eventWeek.Count(); i++)
    AddClick(eventWeek[i]->node(), [this, i] { OnClickWeek(i); });
  for (int i = 0; i < btnPointInfo.Count(); i++)
    AddClick(btnPointInfo[i], [this, i] { OnClickPointInfo(i); });
  AddClick(btnRanking, &PanelQuestCVC::OnClickRanking);
  Listen("s/reddot/update", &PanelQuestCVC::RefetchDotsIfCountChanged);
  EventPage::Wake();
  PollForChanges(this, &PanelQuestCVC::RefetchEvent, kNewPoints);
  EveryFixedFrame(Handler(this, &PanelQuestCVC::ShowNextWar));
}

// Between two wars, the page shows the results of the last one.
void PanelQuestCVC::ShowNextWar() {
  const std::string next = NextWarTextOrEmpty();
  SetVisible(txtNextTime, !next.empty());
  if (next.empty()) return;
  SetText(txtNextTime, next);
  SetText(txtNoSeason, next);
}

void PanelQuestCVC::Enabled() {
  Query(
      goMain, [] { return APIService::CvCEventList(); }, &PanelQuestCVC::OnEventList,
      &PanelQuestCVC::ShowLoadedDetailsOrHide);
}

void PanelQuestCVC::OnEventList(const JSONObject& json) {
  const bool season = json["events"].IsArray() && json["events"].Count() > 0;
  SetVisible(goBFQuest, season);
  SetVisible(goBFNoQuest, !season);
  ShowEvents(json, true);
}

void PanelQuestCVC::OnInfo(const JSONObject& json, const Ref<cRequest>&) {
  StoreWorldsAndLeague(json);
  if (!IsWarEvent(json["event"]["eventType"].Int())) return;
  const auto before = eventInfoData;
  StoreInfo(json);
  const bool other = ShowsOtherEventThan(before);
  SetVisible(btnRanking, false);
  SetVisible(panelList, true);
  SetVisible(panelText, false);
  if (eventInfoData->eventType == Type::cvc_ranking)
    OnClickWeek(Period());
  else
    Render();
  if (other) lstEventTargets->ScrollToTop();
  ShowLoadedDetailsOrHide();
}

// Other players' points open chests, too: refetches, and keeps the selected week.
void PanelQuestCVC::RefetchEvent() {
  auto chosen = events.Get(selectedEventIdx);
  if (!chosen || !eventInfoData || !node()->ActiveInTree()) return;
  Query(
      nullptr, [chosen] { return APIService::EventInfo(chosen->_id); }, &PanelQuestCVC::OnRefetched,
      &PanelQuestCVC::ReloadIfSelectedEventIsOver);
}

// The server refuses the event once the war is over.
void PanelQuestCVC::ReloadIfSelectedEventIsOver(const JSONObject&,
                                                const Ref<cRequest>& refusedQuery) {
  if (IsSelected(refusedQuery)) Enabled();
}

void PanelQuestCVC::OnRefetched(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsSelected(request)) return;
  if (!IsWarEvent(json["event"]["eventType"].Int())) return;
  StoreWorldsAndLeague(json);
  StoreInfo(json);
  eventInfoData->eventType == Type::cvc_ranking ? OnClickWeek(shownWeek) : Render();
}

void PanelQuestCVC::RefetchDotsIfCountChanged() {
  const int now = Data()->reddots.Get(Consts::ReddotIdx::quest_event_bf);
  if (std::exchange(ready, now) != now && node()->ActiveInTree())
    Query(
        nullptr, [] { return APIService::CvCEventList(); }, &PanelQuestCVC::ShowDots);
}

int PanelQuestCVC::Period() const { return eventKingdomData ? eventKingdomData->cvcPeriod : 0; }

void PanelQuestCVC::Render() {
  if (!eventInfoData) return;
  RenderTitleAndTimes();
  const int type = eventInfoData->eventType;
  for (int i = 0; i < panelCvC.Count(); i++) SetVisible(panelCvC[i], i == type - Type::cvc);
  for (auto& panel : panelCvCRankings) SetVisible(panel, false);
  if (type == Type::cvc_point) RenderCvCPoint();
  if (type == Type::cvc_ranking) RenderCvCRanking();
  auto first = eventInfoData->events.Get(0);
  auto row = first ? Table::GetEventByCode(first->code) : nullptr;
  SetImage(imgEvent, "Image/img/event/event_" + (row ? row->asset : "601078"));
  RenderTargets();
  SetVisible(panelList, !eventInfoData->events.empty());  // rankings are shown instead
}

// --- points

List<int>& PanelQuestCVC::ClaimedChests(int type) const {
  if (type == CvCPoints::kAlliance) return eventKingdomData->cvcAllianceRewardClaimed;
  if (type == CvCPoints::kContinent) return eventKingdomData->cvcContinentRewardClaimed;
  return eventKingdomData->cvcRewardClaimed;
}

void PanelQuestCVC::RenderCvCPoint() {
  if (!eventKingdomData) return;
  const auto& done = *eventKingdomData;
  SessionState<ContestState>()->cvcPoint = done.cvcPoint;
  SetText(txtIndividualCvCPoint, done.cvcPoint);
  SetText(txtAllianceCvCPoint, done.cvcAlliancePoint);
  SetText(txtContinentCvCPoint, done.cvcContinentPoint);
  for (auto& info : btnPointInfo)  // each week has its own points, and the season has none
    SetVisible(info, Period() >= 0 && Period() < kSeason);
  ShowChests(CvCPoints::kPersonal, done.cvcPoint, lstPointRewards, slPointRewards);
  ShowChests(CvCPoints::kAlliance, done.cvcAlliancePoint, lstPointAllianceRewards,
             slPointAllianceRewards);
  ShowChests(CvCPoints::kContinent, done.cvcContinentPoint, lstPointContinentRewards,
             slPointContinentRewards);
}

// There are ten chests, each at the end of a tenth of the bar.
void PanelQuestCVC::ShowChests(int type, int64_t points, const Ptr<ListView>& chests,
                               const Ptr<Slider>& bar) {
  constexpr int kLevels = 10;
  constexpr float kPart = 0.1f;
  enum { kMissing = 1, kReached = 2, kClaimed = 3 };
  List<Ref<CvCPointRewardData>> boxes;
  float share = 1;
  int64_t before = 0;
  for (int level = 1; level <= kLevels; level++) {
    auto row = CvCPoints::ChestRow(type, level);
    if (!row) continue;
    auto box = Make<CvCPointRewardData>();
    box->eventId = eventKingdomData->cvcEventId;
    box->type = type;
    box->level = level;
    box->status = points < row->point                   ? kMissing
                  : ClaimedChests(type).Contains(level) ? kClaimed
                                                        : kReached;
    if (box->status == kMissing && share == 1)
      share = (float(level - 1) + float(points - before) / float(row->point - before)) * kPart;
    before = row->point;
    boxes.Add(box);
  }
  bar->SetValue(share);
  chests->Renew(boxes);
}

void PanelQuestCVC::ClaimChest(const CvCPointRewardData& chest) {
  Mutate(
      goMain,
      [&] { return APIService::ClaimCvCPointReward(chest.eventId, chest.type, chest.level); },
      &PanelQuestCVC::MarkChestClaimed, &PanelQuestCVC::FetchInfo);
}

void PanelQuestCVC::MarkChestClaimed(const JSONObject& json, const Ref<cRequest>& request) {
  const std::string season = request->param["cvcEventId"].Str();
  if (!eventKingdomData || season != eventKingdomData->cvcEventId)
    return;  // another period is selected
  const int type = json["type"].Int();
  if (type >= CvCPoints::kPersonal && type <= CvCPoints::kContinent)
    ClaimedChests(type).Add(json["level"].Int());
  Render();
}

void PanelQuestCVC::OnClickPointInfo(int index) {
  const int week = Period();
  if (week < 0 || week >= kSeason) return;
  const List<Ref<JDEventPoint>>* tables[] = {&Table::cvcPoint1(), &Table::cvcPoint2(),
                                             &Table::cvcPoint3(), &Table::cvcPoint4()};
  List<std::string> lines;
  for (auto& row : *tables[week])
    if (row->point > 0) lines.Add(PointLine(*row));
  Core::ui()->Tooltip(btnPointInfo[index],
                      Common::GetI2Text("event_cvc_period_" + std::to_string(week)),
                      "Image/icon/icon40_rank_point", lines);
}

// --- rankings

void PanelQuestCVC::OnClickWeek(int index) {
  const bool total = index == eventWeek.Count() - 1;
  shownWeek = index;
  auto done =
      total && !eventsKingdomData.empty() ? eventsKingdomData.back() : eventsKingdomData.Get(index);
  if (done) eventKingdomData = done;
  for (int i = 0; i < eventWeek.Count(); i++)
    eventWeek[i]->Show(i, eventWeek.Count() - 1, i == index);
  Render();
}

void PanelQuestCVC::RenderCvCRanking() {
  if (!eventKingdomData) return;
  const int rank = eventKingdomData->rank, code = eventInfoData->mastCode;
  const bool total = Period() >= kSeason;
  SetText(txtMyPoint,
          Common::GetI2Text("event_my_point", Common::ConvertCommaNumber(eventKingdomData->point)));
  SetText(txtMyRanking,
          Common::GetI2Text("event_my_ranking", rank > 0 ? Common::ConvertCommaNumber(rank) : "-"));
  // Hides the shares if the player hasn't earned enough himself.
  SetVisible(txtShare, rank > 0 && code != Code::cvc_personal_ranking);
  SetText(txtShare,
          Common::GetI2Text("cvc_share", Common::ConvertCommaNumber(eventKingdomData->cvcPoint),
                            Common::ConvertCommaNumber(CvCPoints::OwnPointsToShareGroupChest())));
  static constexpr int kPanels[] = {Code::cvc_personal_ranking, Code::cvc_alliance_ranking,
                                    Code::cvc_continent_ranking};
  for (int i = 0; i < panelCvCRankings.Count(); i++)
    SetVisible(panelCvCRankings[i], i < 3 && kPanels[i] == code);
  SetVisible(btnRanking, code == Code::cvc_personal_ranking || code == Code::cvc_alliance_ranking);
  if (code == Code::cvc_continent_ranking) RenderContinents(total);
  if (code == Code::cvc_alliance_ranking)
    RenderTiers(lstCvCAllianceRanking,
                total ? Table::cvcAllianceRankingTotal() : Table::cvcAllianceRanking());
  if (code == Code::cvc_personal_ranking)
    RenderTiers(lstCvCPersonalRanking, !total            ? Table::cvcPersonalRanking()
                                       : IsMajorLeague() ? Table::cvcPersonalRankingTotal()
                                                         : Table::cvcPersonalRankingTotalMinor());
}

void PanelQuestCVC::RenderContinents(bool total) {
  auto& rows = total ? Table::cvcContinentRankingTotal() : Table::cvcContinentRanking();
  auto& lines = eventKingdomData->ranking;
  for (int i = 0; i < lines.Count(); i++) {
    lines[i]->eventId = eventInfoData->_id;
    lines[i]->cvcPeriod = Period();
    auto row = rows.Get(i);
    lines[i]->rewards = row ? row->GetRewardItems() : List<Ref<ItemData>>();
  }
  lstCvCContinentRanking->Renew(lines);
}

void PanelQuestCVC::RenderTiers(const Ptr<PreListView>& list, const List<Ref<JDCvCRanking>>& rows) {
  const int own = eventKingdomData->rank - 1;
  for (int i = 0; i < rows.Count(); i++) rows[i]->mine = i == own;
  list->datas.Count() == rows.Count() ? list->Renew(rows) : list->Set(rows);
}

void PanelQuestCVC::OnClickRanking() {
  if (!eventInfoData) return;
  if (auto ranking = Core::ui()->Open<PopupCVCRanking>())
    ranking->SetInfo(eventInfoData->_id, Period(), eventInfoData->eventType,
                     eventInfoData->mastCode);
}

}  // namespace ostravel
