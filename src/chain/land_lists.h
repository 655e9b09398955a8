// All lands of the player's wallet, with what they have in store.
#pragma once

#include "state/expiry.h"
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
  void Disabled() override { ReleaseLoading(); }  // the answer still counts

 protected:
  virtual ListView& list() const = 0;
  void ShowLands();
  static void OpenMap();  // of the site about all lands

 private:
  void Load();
  void OnLands(const JSONObject& json);
  void OnChange(const JSONObject& json);
  void FollowDay();
  Expiry ending;
  bool known = false;  // the server has told which lands there are
};

// In the wallet's tab: pictures that lead to a card.
class PanelNFTLand : public LandList {
 public:
  Ptr<Node> panelList;  // while a wallet is linked
  Ptr<ListView> lst;
  Ptr<Node> btnView, btnBuyOpenSea, btnBuyPlayDapp;

  void Start() override;
  void Render() override;

 protected:
  ListView& list() const override { return *lst; }
};

// In the profile's own tab: rows with all that can be done.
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
