// The player's own lands in lists.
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

// With all that its owner can do
class NodeProfileLand : public ItemOf<LandInfoData> {
 public:
  Ptr<Image> imgBg, imgColor;
  Ptr<Node> imgStar, btnMainLand, btnModifyColor, btnModifyComment, btnDevPoint, goToLand;
  Ptr<Node> btnClaimCoin, btnClaimResources, btnContribute;
  Ptr<Text> txtDevRank, txtName, txtDesc, txtDevPoint, txtCoin;
  List<Ptr<Text>> txtResources;
  Ptr<NodeArrowIndicator> arrow;  // for a player who comes with a deed

  void Start() override;
  void Render() override;
};

}  // namespace ostravel
