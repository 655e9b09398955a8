// Who holds a contested building, or waits in its reserve. A tab of every building's window: it
// asks for the troops, sums them against the limit, and lets officers send them home and name the
// leader.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelGarrison : public UI {
 public:
  // Which troops belong on the list, and who of them counts against the limit
  struct Kind {
    Ref<cRequest> (*ask)(const std::string& foId);
    bool (*lists)(int status), (*counts)(int status);
    const char* most;  // the limit in the reply
    bool isLed;        // by the first of them
  };
  static const Kind kSite, kReserve;  // of shrines, the council, and what continents fight for
  static const Kind kBuilding;        // of alliances and battlefields

  Ptr<ListView> lstTroops;
  Ptr<Text> txtTroops;
  Ptr<Slider> barTroops;
  Ptr<Image> imgLeader;
  Ptr<Node> btnTooltip;
  List<Ref<RallyTroopsData>> troopsData;  // who leads them is the first
  int memberLevel = 0, maxTroops = 0;

  // Whenever its tab is chosen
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
