// The wounded in batches, and the ways to heal them sooner.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

using Wounded = List<List<Ref<HospitalData>>>;

// A row of the list: troops that are healed together. A batch without a start time is healed.
struct WoundedBatch : Record {
  std::string _id;  // keeps the row when others come or go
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
  void SetExpanded(bool unfold);
};

// Shows how full the hospital is, the remaining time and the batches.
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
  void UpdateRemainingTime();
  void OnWounded(const std::string&, const JSONObject& json);
  void OnBuildingUpdate(const std::string&, const JSONObject&);
};

// Shared by the two windows of the hospital.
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
  int batches = 0;  // in the last push about the hospital
  bool called = false;
  bool priced = true;          // the price includes all current wounded
  void CollectIfTroopsHealed();  // claims them once
  void RefetchWounded();
  void RefetchIfMoreWounded();
  void BindSpeedUpButtons(UI& window);
  void FetchWounded(UI& window);
  void ApplyReply(UI& window, const JSONObject& json);
  void ShowSpeedUpButtons(bool visible);
};

class PopupHospital : public KingdomFocusPopup, public Healing {
 public:
  void Start() override;
  void Render() override;

 private:
  void OnWounded(const JSONObject& json) { ApplyReply(*this, json); }
  void RefetchWoundedList() { RefetchWounded(); }
  void OnBuildingUpdate(const std::string&, const JSONObject&);
};

class PopupRecovery : public BackPopup, public Healing {
 public:
  void Start() override;
  void Render() override;

 private:
  void OnWounded(const JSONObject& json) { ApplyReply(*this, json); }
  void RefetchWoundedList() { RefetchWounded(); }
  void OnHealInstant(const JSONObject& json);
  void OnBuildingUpdate(const std::string&, const JSONObject&) { RefetchIfMoreWounded(); }
};

}  // namespace ostravel
