// The packages in the wallet, with their contents.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelNFTPackage : public UI {
 public:
  Ptr<Node> panelList, panelNone, btnRefresh;
  Ptr<ListView> lst;
  Ptr<Text> txtNone;

  void Start() override;
  void Enabled() override { Load(); }
  void Disabled() override { HideAllLoading(); }

 private:
  void Load();
  void OnPackages(const JSONObject& json);
  void OnSelect();
};

class NodeNFTPkg : public ItemOf<Value> {
 public:
  Ptr<Image> imgItem;
  Ptr<Text> txtNFTId, txtAmount;
  std::string pkgId;
  int pkgCode = 0, pkgAmount = 0;

  // Package code from a token's last ten digits: eight are the code, two the amount.
  static int ParsePackageCode(const std::string& tokenId);
  static int ParsePackageCount(const std::string& tokenId);
  static std::string PictureOf(const JDPackage& package);
  void Start() override;
  void Render() override;
};

class PopupPackageInfo : public BackPopup {
 public:
  Ptr<Text> txtTitle;
  Ptr<NodeNFTPkg> nodeNftPkg;
  Ptr<ListView> lstDetail;
  Ptr<Node> btnUse;
  std::string nftId;
  int code = 0;

  void SetData(const std::string& id);
  void Start() override;

 private:
  void OnClickUse();
};

}  // namespace ostravel
