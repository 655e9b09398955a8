// Resources and items in the wallet on both networks, with the buttons to move them in and out.
#pragma once

#include "chain/token_tab.h"
#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class TabControl;

class PanelProfileResources : public TokenTab {
 public:
  Ptr<Text> txtKey;
  Ptr<Node> btnLoad, btnLink, btnLine, btnKlay, btnUnlink;
  Ptr<TabControl> tabPanel, tabNetwork;  // resources or items; Ethereum or Polygon
  Ptr<Node> panelLinked, panelUnlinked, panelNoNFT, panelUnlinkedKlay, panelNoNFTKlay;
  Ptr<ListView> lstItem;

  void Start() override;
  void Render() override;

 protected:
  bool ShowsEthereumTokens() const override;
  Kind Shown() const override;
  void Load(bool reload) override;

 private:
  void ShowWalletAddressOrLinkButton();
  void OnTab();
  void OpenMintWindowOfTab();
  void LinkSocialAccount();
  std::pair<int, int> loaded;  // the selected tabs
  Expiry ending;               // of the current day
};

}  // namespace ostravel
