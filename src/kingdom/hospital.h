// The wounded, batch after batch, and what makes them well sooner.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

using Wounded = List<List<Ref<HospitalData>>>;

// A row of the list: wounded who are healed together. A batch without a start is healed already.
struct WoundedBatch : Record {
  std::string _id;  // who they are: their row stays theirs when others come or go
  List<Ref<HospitalData>> list;
};

class NodeHospital : public Item {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtDesc;
  Ptr<Image> slBg;
  Ptr<Slider> slTime;
  Ptr<Text> txtTime;
  Ptr<Node> objUnfold, objPanelDetail;
  Ptr<ListView> lstView;
  Ref<WoundedBatch> info;
  bool extended = false;
  int totalWounded = 0;
  float totalTime = 0;
  Time startTime;

  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;
  void Unfold(bool unfold);
};

// How full the hospital is, the time until all are well, and the batches.
class PanelRecovery : public UI {
 public:
  Ptr<Slider> barCapacity, barTime;
  Ptr<Text> txtCapacity, txtTime;
  Ptr<ListView> lstView;
  Wounded lstWounded;
  int64_t totalWounded = 0;
  float totalTime = 0;
  Time endedTime;

  void Start() override;
  void Render() override;

 private:
  void Show(const HealSpeedUpData& reply);
  void AddCured(List<Ref<WoundedBatch>>& rows) const;
  void Tick();
  void OnWounded(const std::string&, const JSONObject& json);
  void OnBuildingUpdate(const std::string&, const JSONObject&);
};

// What the two windows of the hospital have in common.
class Healing {
 public:
  Ptr<Text> txtInstantCost;
  Ptr<Node> btnInstantHealing, btnSpeedup, goMain;
  Wounded lstWounded;
  float totalTime = 0;
  Time healStartTime, endedTime;
  int needGold = 0;

  static Time HealStart();  // of the queue

 protected:
  int batches = 0;  // the number of batches in the hospital's last news
  bool called = false;
  bool priced = true;  // the price is that of all who lie here
  void CallPatients();  // calls healed troops out, for whom the windows could do nothing more
  void AskWhoIsLeft();
  void CheckArrivals();
  void Begin(UI& window);
  void Receive(UI& window, const JSONObject& json);
  void ShowOffers(bool visible);
};

class PopupHospital : public KingdomFocusPopup, public Healing {
 public:
  void Start() override;
  void Render() override;

 private:
  void OnWounded(const JSONObject& json) { Receive(*this, json); }
  void OnKingdom() { AskWhoIsLeft(); }
  void OnBuildingUpdate(const std::string&, const JSONObject&);
};

class PopupRecovery : public BackPopup, public Healing {
 public:
  void Start() override;
  void Render() override;

 private:
  void OnWounded(const JSONObject& json) { Receive(*this, json); }
  void OnKingdom() { AskWhoIsLeft(); }
  void OnHealInstant(const JSONObject& json);
  void OnBuildingUpdate(const std::string&, const JSONObject&) { CheckArrivals(); }
};

}  // namespace ostravel
