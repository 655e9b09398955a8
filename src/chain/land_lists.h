// Lists of the player's plots with their stored resources.
#pragma once

#include "state/land_records.h"
#include "ui/list_view.h"

namespace ostravel {

class LandList : public UI {
 public:
  Ptr<Text> txtTotal, txtCoin, txtNone;
  List<Ptr<Text>> txtResources;
  Ptr<Node> btnClaimAllCoin, btnContributeAll, btnClaimAllResource;

  void Start() override;
  void Enabled() override { Load(); }
  void Disabled() override { HideAllLoading(); }  // the reply is still applied

 protected:
  virtual ListView& list() const = 0;
  void ShowOwnLandsAndTotals();
  static void OpenWebPageOfAllLands();  // opens the site with the map of all plots

 private:
  void Load() { FetchArea(list().node()); }
  void OnLands(const JSONObject& json);
  bool known = false;  // the list has been loaded
};

// In the wallet's tab: pictures that open a plot's card.
class PanelNFTLand : public LandList {
 public:
  Ptr<Node> panelList;  // shown while a wallet is linked
  Ptr<ListView> lst;
  Ptr<Node> btnView, btnBuyOpenSea, btnBuyPlayDapp;

  void Start() override;
  void Render() override;

 protected:
  ListView& list() const override { return *lst; }
};

// In the profile: rows with all actions.
class PanelProfileLand : public LandList {
 public:
  Ptr<Text> txtKey;
  Ptr<Node> btnLink, btnUnlink, panelLinked, panelUnlinked;
  Ptr<ListView> lstLand;

  void Start() override;
  void Render() override;

 protected:
  ListView& list() const override { return *lstLand; }
};

}  // namespace ostravel
