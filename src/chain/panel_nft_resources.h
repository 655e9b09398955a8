// Resources and items in the wallet: one kind on each network.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelNFTResources : public UI {
 public:
  Ptr<Node> panelList, panelNone;
  Ptr<ListView> lst;
  Ptr<Text> txtNone;
  Ptr<Node> btnBuyOpenSea, btnBuyPlayDapp, btnMint, btnRefresh;
  List<Ref<ItemData>> items;
  List<Ref<NftItemData>> nftItems;       // on Polygon
  List<Ref<ResourceNftData>> resources;  // on Ethereum

  void Start() override;
  void Enabled() override { Load(false); }
  void Disabled() override { ReleaseLoading(); }
  void Render() override;

 private:
  void Load(bool reload);
  void Reload() { Load(true); }
  void OnItems(const JSONObject& json);
  void OnResources(const JSONObject& json);
  void OnSelect();
  static void GoToNest();
};

}  // namespace ostravel
