// The wallet's dragons and eggs.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeNFTDrago : public ItemOf<DragoData> {
 public:
  Ptr<Image> imgDrago, imgEgg, imgFrame, imgBackground, imgStatus;
  Ptr<Text> txtNum, txtNFTId;
  Ptr<Node> goBoxNum, goSelectedFrame, spineStay, goNFTStatus;

  void Tooltip() override {}
  void Render() override;
};

class PanelNFTDrago : public UI {
 public:
  Ptr<Node> panelList, panelNone, btnGoOpenSea, btnGoDew, btnGoMarketplace, panelAction, btnRefresh;
  Ptr<ListView> lst;
  Ptr<Text> txtNone;
  List<Ref<DragoData>> dragos;

  void Start() override;
  void Enabled() override;
  void Disabled() override { HideAllLoading(); }  // the reply is still applied

 private:
  void Load();
  void OnList(const JSONObject& json);
};

}  // namespace ostravel
