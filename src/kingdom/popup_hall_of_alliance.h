// The hall where friends station troops to help the city.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupHallOfAlliance : public KingdomFocusPopup {
 public:
  Ptr<ListView> lstSupportMarches;
  Ptr<Node> goNoSupport, goMain;
  Ptr<Slider> barTotalTroops;
  Ptr<Text> txtTotalTroops;
  List<Ref<MarchObject>> marchObjectList;

  void Start() override;
  void Render() override;

 private:
  void OnTroops(const JSONObject& json);
  void OnReturn();
};

}  // namespace ostravel
