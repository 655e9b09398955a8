// The card of a plot that the player owns.
#pragma once

#include "state/land_records.h"
#include "ui/popup.h"

namespace ostravel {

class NodeNFTLand;

class PopupLandInfo : public BackPopup {
 public:
  Ptr<NodeNFTLand> nodeLand;
  Ptr<Node> btnColor, btnModifyComment, btnClaimCoin, btnClaimResources, goToLand;
  Ptr<Text> txtName, txtDesc, txtDevPoint, txtCoin;
  List<Ptr<Text>> txtResources;
  Ref<LandInfoData> data;

  void SetData(const Ref<LandInfoData>& land);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
