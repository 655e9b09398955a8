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
  void OnTroops(const std::string&, const JSONObject& json);
  void FetchSupport(const Ptr<Node>& area);
  void Follow() { FetchSupport(nullptr); }
  void OnReturn();
};

}  // namespace ostravel
