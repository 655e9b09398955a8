// Packs resources of the kingdom for the wallet.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupMintResources : public BackPopup {
 public:
  Ptr<Node> goBottom, btnMint;
  List<Ptr<Node>> btnResources, imgChecksResources, btnAmount, imgChecksAmount;
  List<Ptr<Text>> txtResources;
  List<Ptr<NodeItem>> nodeItems;
  Ptr<Text> txtMintWarning;
  int network = 0, resourceIdx = -1, amountIdx = -1;  // -1 if nothing is selected

  void Set(int on);  // 0 Ethereum, 1 Polygon
  void OnClickResources(int index);
  void OnClickAmount(int index);
  void Start() override;
  void Render() override;
  static int CodeOf(int resourceIndex, int amountIndex);
  // The resources that a pack costs. On Polygon that is more, since the network takes a share.
  static int64_t CostOf(int code, int network);

 private:
  void SelectWalletMintAndClose();
};

}  // namespace ostravel
