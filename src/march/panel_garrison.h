// The troops that hold a contested building, or wait in its reserve. A tab in the window of each
// such building: it asks for the troops, compares their sum with the limit, and lets officers send
// troops home and name the leader.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelGarrison : public UI {
 public:
  // Which troops belong on the list, and which of these count against the limit.
  struct Kind {
    Ref<cRequest> (*ask)(const std::string& foId);
    bool (*lists)(int status), (*counts)(int status);
    const char* most;  // the limit in the reply
    bool isLed;        // the first of the troops leads all
  };
  static const Kind kSite, kReserve;  // of shrines, the council, and what continents fight for
  static const Kind kBuilding;        // of alliances and battlefields

  Ptr<ListView> lstTroops;
  Ptr<Text> txtTroops;
  Ptr<Slider> barTroops;
  Ptr<Image> imgLeader;
  Ptr<Node> btnTooltip;
  List<Ref<RallyTroopsData>> troopsData;  // the leader comes first
  int memberLevel = 0, maxTroops = 0;

  // Called whenever the player chooses the garrison's tab.
  void Open(const std::string& foId, const Kind& kind);
  void Start() override;
  void Render() override;

 private:
  void AskFor(const Ptr<Node>& area);
  void OnTroops(const JSONObject& json);
  void OnChanged() { AskFor(nullptr); }
  void MarkLeader();

  std::string id;
  const Kind* shown = nullptr;
};

}  // namespace ostravel
