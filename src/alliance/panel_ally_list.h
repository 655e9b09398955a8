// All alliances, to look at or to join, and the one that the server recommends.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class NodeProfileImg;

class PanelAllyList : public UI {
 public:
  Ptr<PreListView> lstAlliance;
  Ref<AllianceData> data;  // the chosen alliance
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Input> txtSearch;
  Ptr<Text> txtLeaderName, txtDesc, txtName, txtPower;
  Ptr<Image> imgNftProject;
  Ptr<Node> btnSearch, btnMail, btnInfo, goChosen;
  int allyPage = 1;  // asked for last
  bool isFirst = true;

  void SearchName();
  void Search(int page);
  void Hide() override;  // the whole window
  void Start() override;
  void Render() override;

 private:
  void OnSelect();
  void OnMore();
  void OnSearch(const JSONObject& json);
  void OnInfo(const JSONObject& json);
  void OnClickInfo();
  void OnClickMail();
  void OnResync() override { Render(); }  // the player keeps his place in the list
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
