// A dragon with all its bonuses, and the buttons to move it between wallet and nest.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeItem;
class PanelDragoInfo;
class objDrago;

class PopupDragoInfo : public BackPopup {
 public:
  Ptr<Node> panelMain, goBg, goBackEffect, panelItem, btnOk, btnNest, btnWallet;
  Ptr<Text> txtTitle, txtAmount, txtDragoNum, txtLevel, txtUpgrade;
  Ptr<NodeItem> nodeItem;
  Ptr<objDrago> spineDrago;
  Ptr<PanelDragoInfo> panelDragoInfo;
  Ref<DragoData> dragoData;
  bool slotFull = false, result = false, fusionResult = false;
  List<Ref<ItemData>> fusionResultItems;

  void SetDragoInfo(const Ref<DragoData>& data);
  void SetWalletDragoInfo(const Ref<DragoData>& data, bool full);
  void SetNestDragoInfo(const Ref<DragoData>& data);
  void SetDragoFusionResult(const Ref<DragoData>& data, bool success,
                            const List<Ref<ItemData>>& items);
  void Start() override;
  void Render() override;

 private:
  void Show(const Ref<DragoData>& data, const Ptr<Node>& button);
  void FetchDrago();
  void RenderUpdatedDrago();
  void OnResync() override;
  void OnInfo(const JSONObject& json);
  void Join();
  void LeaveNestAndClose();
};

}  // namespace ostravel
