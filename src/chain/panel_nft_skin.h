// The castle skins in the wallet.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelNFTSkin : public UI {
 public:
  Ptr<Node> panelList, panelAction, panelNone, panelReady;
  Ptr<ListView> lst;
  Ptr<Text> txtNone;
  Ptr<Node> btnBuyOpenSea, btnBuyPlayDapp, btnMint, btnRefresh;
  List<Ref<ItemData>> items;

  void Start() override;
  void Enabled() override { Load(false); }
  void Disabled() override { HideAllLoading(); }
  void Render() override;

 private:
  void Load(bool reload);
  void OnResync() override;  // without a spinner
  void ShowSkinsAndPoll(const JSONObject& json);
};

}  // namespace ostravel
