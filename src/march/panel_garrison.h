// The troops that hold a contested building, or wait in its reserve. Used as a tab in the window of
// each such building: fetches the troops, compares their sum with the limit, and lets officers send
// troops home and choose the leader.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelGarrison : public UI {
 public:
  // Defines which troops are listed, and which of them count towards the limit.
  struct Kind {
    APIService::Query (*ask)(const std::string& foId);
    bool (*lists)(int status), (*counts)(int status);
    const char* most;  // name of the limit in the reply
    bool isLed;        // the first of the troops is the leader
  };
  static const Kind kSite, kReserve;  // shrines, the council, and sites of continents
  static const Kind kBuilding;        // buildings of alliances and battlefields

  Ptr<ListView> lstTroops;
  Ptr<Text> txtTroops;
  Ptr<Slider> barTroops;
  Ptr<Image> imgLeader;
  Ptr<Node> btnTooltip;
  List<Ref<RallyTroopsData>> troopsData;  // leader first
  int memberLevel = 0, maxTroops = 0;

  // Called when the player opens the garrison's tab.
  void Open(const std::string& foId, const Kind& kind);
  void Start() override;
  void Render() override;

 private:
  void OnTroops(const JSONObject& json);
  void MarkLeader();

  std::string id;
  const Kind* shown = nullptr;
};

}  // namespace ostravel
