// The king's gifts with their contents, and the list of players who have received them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeProfileImg;

class NodeBounty : public ItemOf<ShrineBountyData> {
 public:
  Ptr<Image> imgBox;
  Ptr<Text> txtGrade, txtName, txtAmount;
  Ptr<ListView> lstItems;
  Ptr<Node> btnHistory, btnGive;

  void Start() override;
  void Render() override;

 private:
  void ConfirmGivingBounty();
};

class NodeBountyItem : public ItemOf<ShrineBountyItemData> {
 public:
  Ptr<Text> txtName, txtAmount;
  Ptr<Image> imgItem, imgBG;

  void Start() override;
  void Select() override;  // shows the gift's description
  void Render() override;
};

class PopupBountyHistory : public BackPopup {
 public:
  Ptr<ListView> lstViews;
  Ptr<Image> imgBox;
  Ptr<Text> txtGrade, txtBountyDesc;
  int bountyCode = 0;
  List<Ref<ShrineBountyHistory>> shrineBountyHistoryList;

  void Set(int code);
  void Start() override;
  void Render() override;

 private:
  void OnHistory(const JSONObject& json);
  bool known = false;
};

class NodeBountyHistory : public ItemOf<ShrineBountyHistory> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName;

  void Start() override;
  void Select() override;
  void Render() override;
};

}  // namespace ostravel
