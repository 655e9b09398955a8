// The troops of a march, or of all who joined a rally.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class NodeAllianceFlag;
class NodeProfileImg;

class PopupTroopsInfo : public BackPopup {
 public:
  Ptr<Node> objTroops, objRallyTroops, traContent;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtTroopsValue, txtAllianceName, txtRallyTroopsValue;
  Ptr<ListView> lstTroops, lstAllyTroops;
  Ptr<NodeAllianceFlag> nodeFlag;
  List<Ref<TroopsData>> lstTroopsData;
  List<Ref<RallyTroopsData>> lstRallyTroopsData;
  Ref<KingdomData> kingdom;
  Ref<AllianceData> alliance;
  Ref<DragoData> dragoData;

  void Set(const Ref<MarchObject>& march);
  void Start() override;
  void Render() override;

 private:
  void OnMarchInfo(const JSONObject& json);
  void RefetchOrCloseOnMapChange();
  std::string moId;
  bool known = false;     // the map knows the march
  int64_t soldiers = -1;  // number on the map; -1 if it is unknown
};

}  // namespace ostravel
