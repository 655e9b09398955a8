// The ranking of the members' contributions.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeProfileImg;

class PanelAllyRanking : public UI {
 public:
  Ptr<ListView> lstRanking;
  Ptr<Text> txtTime;
  Ptr<Slider> barTime;
  Ref<AllianceRankingDashboardData> data;
  bool refresh = false;  // a new ranking is being fetched
  void Start() override;

 private:
  void CountDownThenRefetch();
  void ShowLeaderOfEachRanking(const JSONObject& json);
  Time asked;
};

class NodeAllyRanking : public ItemOf<AllianceRankingDashboardItem> {
 public:
  Ptr<Image> imgIcon, imgSmallIcon;
  Ptr<Text> txtRankingName, txtName, txtValue;
  Ptr<NodeProfileImg> nodeProfileImg;
  void Start() override;
  void Render() override;
};

class PopupAllyRanking : public BackPopup {
 public:
  Ptr<PreListView> lstRanking;
  Ptr<Text> txtTitle;
  List<Ref<AllianceRankingData>> data;
  std::string kind;
  void SetData(const std::string& type) { kind = type; }
  void Start() override;

 private:
  void ShowMemberRanking(const JSONObject& json);
};

class NodeAllyMemberRanking : public ItemOf<AllianceRankingData> {
 public:
  Ptr<Text> txtRank, txtName, txtValue;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Image> imgRank, imgBg;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
