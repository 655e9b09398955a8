// The wallet in the lord's profile: the way to link one, or what it holds, each kind on a tab.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelProfileNFT : public UI {
 public:
  Ptr<Node> panelLinked, panelUnlinked;
  List<Ptr<Node>> panels, btnNFTs, imgTabOffs, imgTabOns;
  Ptr<Node> btnWallet, btnLink, btnVerify;
  Ptr<Image> imgWallet, imgNetwork;
  Ptr<Text> txtMainNet, txtAddress;
  int selectedTabIndex = 0;

  void Select(int index);
  void Start() override;
  void Render() override;

 private:
  void Load();
  void OnInfo();
  void OnVerifyKey(const JSONObject& json);
  std::string drawn;  // the wallet in view
};

}  // namespace ostravel
