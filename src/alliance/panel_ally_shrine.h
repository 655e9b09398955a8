// The shrines that the alliance holds.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class PanelAllyShrine : public UI {
 public:
  Ptr<ListView> lstShrine;
  List<Ref<ShrineData>> data;
  void Start() override;

 private:
  void OnList(const JSONObject& json);
  void RefetchIfShieldChanged();
  Expiry ending;
};

// A row for a shrine. A tap shows it on the map.
class NodeAllianceShrine : public ItemOf<ShrineData> {
 public:
  Ptr<Image> imgShrine;
  Ptr<Text> txtName, txtLocation, txtStatus;
  Ptr<ListView> lstSiegeBonus, lstTerritoryBonus;
  void Start() override;
  void Render() override;

 private:
  void ShowWhetherShielded();
};

}  // namespace ostravel
