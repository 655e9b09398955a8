// Rows for the player's plots.
#pragma once

#include "state/land_records.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeArrowIndicator;

class NodeNFTLand : public ItemOf<LandInfoData> {
 public:
  Ptr<Image> imgBg, imgColor;
  Ptr<Node> imgStar, btnMainLand;
  Ptr<Text> txtDevPoint, txtDevRank, txtNum;

  void Start() override;
  void Render() override;
};

// A row in the profile, with all actions of the plot's owner.
class NodeProfileLand : public ItemOf<LandInfoData> {
 public:
  Ptr<Image> imgBg, imgColor;
  Ptr<Node> imgStar, btnMainLand, btnModifyColor, btnModifyComment, btnDevPoint, goToLand;
  Ptr<Node> btnClaimCoin, btnClaimResources, btnContribute;
  Ptr<Text> txtDevRank, txtName, txtDesc, txtDevPoint, txtCoin;
  List<Ptr<Text>> txtResources;
  Ptr<NodeArrowIndicator> arrow;  // shown to a player who has deeds to use

  void Start() override;
  void Render() override;
};

}  // namespace ostravel
