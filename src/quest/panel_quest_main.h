// The story's quest on its card, and the side quests beside it.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeQuest;

class PanelQuestMain : public UI {
 public:
  Ptr<Node> goMain, boxMainQuest, boxSide, boxQuestContent;
  Ptr<Node> goTold;  // in place of the next chapter, when there is none
  Ptr<NodeQuest> nodeMainQuest;
  Ptr<ListView> lstSideQuests;

  void Wake() override;
  void Enabled() override;
  void Render() override;

 private:
  void Load(const Ptr<Node>& waits);
  void OnQuestList(const JSONObject& json);
  void OnQuestUpdate();
};

}  // namespace ostravel
