// Events on the left, and on the right the chosen one with what it asks for.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class WGReddot;

// A stage of an event on its bar, or a week of a season.
class EventStage : public UI {
 public:
  Ptr<Image> bg;
  Ptr<Text> txtStage;
  Ptr<WGReddot> reddot;
  // Shows the stage as it looks at this place of the bar. `look` is "on", "off", or "on2" for a
  // stage that is over.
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

// What the event tab and the war tab have in common.
class EventPage : public UI {
 public:
  Ptr<Node> goMain, goSub, panelList, panelText, btnRanking;
  Ptr<ListView> lstEvents, lstEventTargets;
  Ptr<Text> txtTitle, txtPeriod, txtRemainTime, txtNextTime;
  Ptr<Image> imgEvent;

  List<Ref<EventListData>> events;
  int selectedEventIdx = 0;
  int mastCode = 0;
  Ref<EventInfoData> rootEventInfoData, eventInfoData;  // the event, and the stage that is shown
  List<Ref<EventInfoData>> eventsInfoData;              // all stages, if there are several
  int currentIdx = 0, selectedIdx = 0;                  // the stage that runs, and the shown one
  // What the player has done in the shown stage.
  Ref<EventKingdomData> eventKingdomData;
  List<Ref<EventKingdomData>> eventsKingdomData;

  void OnSelect();
  void Claim(const std::function<Ref<cRequest>()>& claim);  // `claim` sends the request
  void RenderTime();
  void Wake() override;

 protected:
  // Shows the events of a reply. With `takesWish`, the event that the opener of the window asked
  // for is chosen.
  void ShowEvents(const JSONObject& json, bool takesWish);
  void ShowDots(const JSONObject& json);  // of a newer list
  bool TakeInfo(const JSONObject& json);  // whether it is of another event than before
  void RenderHead();
  void RenderTargets();
  virtual void OnInfo(const JSONObject& json) = 0;
  bool OfWar(int eventType) const;
  virtual void AskForInfo();

 private:
  void OnEventClaim(const JSONObject& json);
  void OnItemUpdate();
  void OnItemList();
  Expiry ending;
};

// "UTC 2026-05-18 ~ 2026-05-24": the last day is the one before midnight.
std::string EventPeriod(Time start, Time end, const char* between);

// What a deed earns: "Train a tier 1 soldier : 1 points".
std::string PointLine(const JDEventPoint& row);

}  // namespace ostravel
