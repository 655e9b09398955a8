// The story's current quest, and the side quests.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeQuest;

class PanelQuestMain : public UI {
 public:
  Ptr<Node> goMain, boxMainQuest, boxSide, boxQuestContent;
  Ptr<Node> goTold;  // shown at the end of the story
  Ptr<NodeQuest> nodeMainQuest;
  Ptr<ListView> lstSideQuests;

  void Wake() override;
  void Enabled() override;
  void Render() override;

 private:
  void Load(const Ptr<Node>& waits);
  void OnQuestUpdate();
};

}  // namespace ostravel
