// The running events, and in another tab the past ones.
#pragma once

#include "quest/event_page.h"

namespace ostravel {

class PanelQuestEvent : public EventPage {
 public:
  static constexpr int kOpen = 0, kWar = 1, kClosed = 2;
  int kind = kOpen;  // which events the page shows
  Ptr<Node> boxEventInfo, goPanelStage, goPanelPointInfo, rtPointInfo, rtEventTargets,
      panelGathering, btnPointInfo, btnGatheringRanking;
  List<Ptr<EventStage>> eventStages;
  Ptr<Text> txtMyRanking, txtMyPoint, txtGathering, txtEventText;
  Ptr<Slider> slGathering;
  Ptr<WGReddot> giftDot;
  int numTotal = 0, numCurrentClaimed = 0;

  void OnClickStage(int index);
  void OnClickPointInfo();
  void OnClickRanking();
  void OnClickGatheringRanking();
  void Wake() override;
  void Enabled() override;
  void Render() override;

 protected:
  void OnInfo(const JSONObject& json, const Ref<cRequest>& request) override;

 private:
  void OnEventList(const JSONObject& json) { ShowEvents(json, true); }
  void OnClosedList(const JSONObject& json) { ShowEvents(json, false); }
  void ArrangePanels(int eventType);
  void RenderStageTabs();
  void RenderClaimedCountAndGiftDot();
  void RenderRankAndPoints();
  void OnAllianceChange();
  void RefetchIfMoreClaimable();
  void FetchDotsAndEvent();
  void ShowDotsAndRefetchEvent(const JSONObject& json);
  void RefetchEvent();
  void OnRefetched(const JSONObject& json, const Ref<cRequest>& request);
  int ready = 0;  // claimable rewards of all events
};

}  // namespace ostravel
