// Resources and items in the wallet, on its current network.
#pragma once

#include "chain/token_tab.h"
#include "ui/list_view.h"

namespace ostravel {

class PanelNFTResources : public TokenTab {
 public:
  Ptr<Node> panelList, panelNone;
  Ptr<ListView> lst;
  Ptr<Text> txtNone;
  Ptr<Node> btnBuyOpenSea, btnBuyPlayDapp, btnRefresh;

  void Start() override;
  void Enabled() override { Load(false); }
  void Render() override;

 protected:
  bool ShowsEthereumTokens() const override;
  void Load(bool reload) override { FetchItems(kResources, reload, lst->node(), 0); }

 private:
  static void GoToCityAndOpenDragoMint();
};

}  // namespace ostravel
