// The next quest of the story, shown over the city. A tap claims its reward, or opens the place
// where the quest can be done.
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
  void OnQuestUpdate(const std::string&, const JSONObject&) { Show(); }
  bool isClick = false;   // claimed here, not in the quest window
  bool ofLesson = false;  // it shows a lesson's quest
};

}  // namespace ostravel
