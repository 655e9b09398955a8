// Who builds, trains and learns in the city, at the main screen's left. Who has nothing to do
// sleeps.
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
  Ptr<objBuilding> Place() const;  // none where the way leads elsewhere
};

class PanelKingdomTask : public UI {
 public:
  List<Ptr<NodeKingdomTask>> lstNodeKingdomTask;
  Ptr<Item> healTask;  // the hospital's row of the map

  void Start() override;
  void Render() override;

 private:
  void OnTaskAll(const std::string&, const JSONObject& json);
  void OnNews(const std::string&, const JSONObject&) { Render(); }
};

}  // namespace ostravel
