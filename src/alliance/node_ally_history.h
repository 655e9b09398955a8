// A row for the holder of a shrine after a siege. A tap opens that alliance.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;

class NodeAllyHistory : public ItemOf<ShrineHistoryData> {
 public:
  Ptr<Text> txtOrder, txtAllyName, txtDate;
  Ptr<NodeAllianceFlag> nodeAllyFlag;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
