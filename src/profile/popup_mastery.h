// The lord's masteries: four groups, each with a tree that opens in this window.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelMastery;

// A group of masteries, with the points spent on it.
class NodeMasteryGroup : public UI {
 public:
  Ptr<Node> imgOn;
  Ptr<Image> imgBg;
  Ptr<Text> txtTitle, txtValue;
  bool click = true;
  int masteryGroup = 0, numPoint = 0;
  Callback<int> clickCallback;

  void SetMasteryGroup(int group, Callback<int> callback);
  void SetNumPoint(int points);
  int GetMasteryGroup() const { return masteryGroup; }
  void Start() override;
  void Render() override;
};

class PopupMastery : public MainPopup {
 public:
  Ptr<Node> panelPoint;
  Ptr<Text> txtPoint;
  Ptr<Node> btnReset, panelMasteryGroup, panelMastry;
  List<Ptr<NodeMasteryGroup>> lstNodeMasterGroup;
  Ptr<Node> panelCrystal, btnAddCrystal;
  Ptr<Text> txtCrystal;
  Ptr<PanelMastery> curMastery;
  Ref<MasteryDashboardData> data;
  bool isMine = false;
  std::string kingdomId;

  void SetMastery(const std::string& id);
  int GetPoint() const;
  void OpenMastery(int group);
  void ClearMastery();
  void Close() override;  // from a tree back to the groups
  void Start() override;
  void Render() override;

  void TrainMastery(int masteryCode);

 private:
  int SpentPoints() const;
  void OnResync() override { Refetch(); }  // also while a tree is open
  void OnDashboard(const JSONObject& json);
  void OnClickReset();
};

}  // namespace ostravel
