// The story's next quest, over the city. A tap claims the reward of a finished quest, and otherwise
// leads to where the quest is done.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeArrowIndicator;

class NodeMainQuest : public ItemOf<QuestData> {
 public:
  Ptr<Node> goMain, goCheck, goSpine, btnGo;
  Ptr<Image> imgIcon, imgProgress;
  Ptr<Text> txtDesc, txtProgress, txtGo;
  Ptr<NodeArrowIndicator> arrow;

  void OnGo();
  void OnClaim();
  void Start() override;
  void Render() override;

 private:
  void Show();
  void Refresh();
  void ShowArrow();
  void ClaimReward(int code);
  void OnQuestClaim(const std::string&, const JSONObject& json);
  void OnQuestMain(const std::string&, const JSONObject& json);
  void OnQuestUpdate(const std::string&, const JSONObject&) { Show(); }
  bool isClick = false;   // claimed here, not in the quest window
  bool ofLesson = false;  // the row shows a lesson's quest
};

}  // namespace ostravel
