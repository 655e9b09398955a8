// A quest with its rewards, used in lists and as the story's card.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeQuestReward : public ItemOf<RewardItemData> {
 public:
  Ptr<Image> imgBackground, imgFrame, imgIcon;
  Ptr<Text> txtSize, txtAmount;

  void GetClaimReward();  // animates the reward
  void Tooltip() override;
  void Start() override;
  void Render() override;
};

class NodeQuest : public ItemOf<QuestData> {
 public:
  Ptr<Node> objPanel, boxRewards, btnClaim, btnGo;
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtDesc;
  bool isClick = false;  // claimed; the reply brings the next quest

  void OnClickClaim();
  void OnClickGo();
  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

  // Whether a row of this page has a pending claim. Updating the list would bring the claimed row
  // back.
  static bool PageHasPendingClaim(const Node* page);

 private:
  void GetClaimReward(float seconds);
};

// Closes the open windows and opens the place where the quest can be done. If there is none, the
// windows stay.
void GoToQuestOrToastHint(const Ref<QuestData>& quest, int type);

}  // namespace ostravel
