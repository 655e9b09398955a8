// A list of events on the left, and the selected one with its targets on the right.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class WGReddot;

// A stage on an event's bar, or a week of a season.
class EventStage : public UI {
 public:
  Ptr<Image> bg;
  Ptr<Text> txtStage;
  Ptr<WGReddot> reddot;
  // Renders the stage for its position. `look` is "on", "off", or "on2" for a past stage.
  void Show(int place, int last, const char* look);
};

class EventWeek : public UI {
 public:
  Ptr<Image> bg;
  Ptr<Text> txtWeek;
  Ptr<WGReddot> reddot;
  void Show(int place, int last, bool on);
};

class NodeEvent : public ItemOf<EventListData> {
 public:
  Ptr<Text> txtTitle, txtContent;
  Ptr<Image> imgSelected, imgLine;
  Ptr<WGReddot> reddot;

  void Start() override;
  void Render() override;

 private:
  void OnClaim(const JSONObject& json);
};

// Base of the tabs for events and for the war.
class EventPage : public UI {
 public:
  Ptr<Node> goMain, goSub, panelList, panelText, btnRanking;
  Ptr<ListView> lstEvents, lstEventTargets;
  Ptr<Text> txtTitle, txtPeriod, txtRemainTime, txtNextTime;
  Ptr<Image> imgEvent;

  List<Ref<EventListData>> events;
  int selectedEventIdx = 0;
  int mastCode = 0;
  Ref<EventInfoData> rootEventInfoData, eventInfoData;  // the event and the selected stage
  List<Ref<EventInfoData>> eventsInfoData;              // all stages, if there are several
  int currentIdx = 0, selectedIdx = 0;                  // current and selected stage
  // The player's progress in the selected stage.
  Ref<EventKingdomData> eventKingdomData;
  List<Ref<EventKingdomData>> eventsKingdomData;

  void OnSelect();
  void ClaimThenRender(
      const std::function<APIService::Mutation()>& claim);  // `claim` sends the request
  void RenderTime();
  void Wake() override;

 protected:
  // Shows the events of a reply. With `selectsRequested`, selects the event that the window's
  // caller asked for.
  void ShowEvents(const JSONObject& json, bool selectsRequested);
  void ShowLoadedDetailsOrHide();         // hidden until they are loaded
  void ShowDots(const JSONObject& json);  // from a newer list
  void StoreInfo(const JSONObject& json);
  bool ShowsOtherEventThan(const Ref<EventInfoData>& before) const;
  void RenderTitleAndTimes();
  void RenderTargets();
  virtual void OnInfo(const JSONObject& json, const Ref<cRequest>& request) = 0;
  bool IsWarEvent(int eventType) const;
  bool IsSelected(const Ref<cRequest>& request) const;  // whether it asked for the selected event
  virtual void FetchInfo();

 private:
  bool IsShown(const Ref<cRequest>& claim) const;
  void StoreClaimAndRender(const JSONObject& json, const Ref<cRequest>& request);
  void RefetchItemsIfExchangeRefused(const JSONObject&, const Ref<cRequest>& request);
  void OnItemUpdate();
  void OnItemList();
  Expiry ending;
};

// "UTC 2026-05-18 ~ 2026-05-24". The period ends at midnight, so the last day is the one before.
std::string EventPeriod(Time start, Time end, const char* between);

// The points for an action: "Train a tier 1 soldier : 1 points".
std::string PointLine(const JDEventPoint& row);

}  // namespace ostravel
