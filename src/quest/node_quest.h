// A quest with its rewards, in lists and as the story's card.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeQuestReward : public ItemOf<RewardItemData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtSize, txtAmount;

  void GetClaimReward();  // lets it fly to the counters
  void Tooltip() override;
  void Start() override;
  void Render() override;
};

class NodeQuest : public ItemOf<QuestData> {
 public:
  Ptr<Node> objPanel, boxRewards, btnClaim, btnGo;
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtDesc;
  bool isClick = false;  // claimed; the answer brings the next quest

  void OnClickClaim();
  void OnClickGo();
  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

  // Is a claim on its way on this page? News that came with it would bring the row back.
  static bool Claiming(const Node* page);

 private:
  void GetClaimReward(float seconds);
};

// Closes the windows that a quest leads away from, and goes there. Some jumps close them on their
// own, and some quests have no place to go: then they stay.
void GoToQuest(const Ref<QuestData>& quest, int type);

}  // namespace ostravel
