// The list of alliances, to look at or to join, with a recommended one.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class NodeProfileImg;

class PanelAllyList : public UI {
 public:
  Ptr<PreListView> lstAlliance;
  Ref<AllianceData> data;  // the selected alliance
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Input> txtSearch;
  Ptr<Text> txtLeaderName, txtDesc, txtName, txtPower;
  Ptr<Image> imgNftProject;
  Ptr<Node> btnSearch, btnMail, btnInfo, goChosen;
  int allyPage = 1;  // the last page requested
  bool isFirst = true;

  void SearchName();
  void Search(int page);
  void Hide() override;  // closes the whole window
  void Start() override;
  void Render() override;

 private:
  void OnSelect();
  void LoadNextPage();
  void ShowOrAppendPage(const JSONObject& json);
  void EndLoading();
  void ShowSelectedAlliance(const JSONObject& json);
  void RemoveAllianceIfDissolved(const JSONObject& json);
  void OnClickInfo();
  void OnClickMail();
  void OnResync() override { Render(); }  // keeps the scroll position
  std::string keyword;
};

class PanelAllyJoin : public PanelAllyList {
 public:
  Ptr<Node> btnJoin;
  void Start() override;
  void Render() override;
};

class NodeAllyJoin : public ItemOf<AllianceData> {
 public:
  Ptr<Image> imgBg;
  Ptr<Node> imgNft;
  Ptr<Text> txtName, txtPower, txtCount, txtLanguage, txtAllowType;
  Ptr<NodeAllianceFlag> nodeFlag;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
