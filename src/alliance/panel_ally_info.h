// The alliance's description of itself.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeAllianceFlag;
class PanelStatList;

class PanelAllyInfo : public UI {
 public:
  Ref<AllianceInfoData> myAllianceInfo;  // the alliance on this page, which may be another one
  Ptr<Text> txtName, txtDescription, txtPower;
  Ptr<Node> traContent, btnMail;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<PanelStatList> panelStatList;

  void SetAlliance(const Ref<AllianceInfoData>& data) { myAllianceInfo = data; }
  void Start() override;
  void Render() override;

 private:
  void OnChanged();
};

}  // namespace ostravel
