// The city's builders, recruits and scholars at the left edge of the main screen. Idle ones are
// asleep.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objBuilding;
class objSpineAni;

class NodeKingdomTask : public ItemOf<TaskData> {
 public:
  enum Slot { kBuilder, kSecondBuilder, kTraining, kResearch };  // the index

  Ptr<Image> imgBG, imgLeftTime;
  Ptr<Node> objBackEffect, goTime;
  Ptr<objSpineAni> objIconAni;
  Ptr<Text> txtName, txtTime;
  float totalTaskTime = 0;

  void SetInfo(const Ref<TaskData>& task);
  void SetAni(const std::string& name);
  void OnClick();
  void Start() override;

 private:
  void Refresh();
  Ptr<objBuilding> FindBuilding() const;  // null if the task isn't in the city
};

class PanelKingdomTask : public UI {
 public:
  List<Ptr<NodeKingdomTask>> lstNodeKingdomTask;
  Ptr<Item> healTask;  // the hospital's row on the map

  void Start() override;
  void Render() override;

 private:
  void OnNews(const std::string&, const JSONObject&) { Render(); }
};

}  // namespace ostravel
