// Dragon soul: fusion uses it to make a dragon stronger, extraction gains it, but the dragon is
// lost.
#pragma once

#include "chain/nest.h"

namespace ostravel {

class NodeDrago;
class NodeItem;

// A tab in which a dragon is selected in the list and put into the circle.
class CircleTab : public NestTab {
 public:
  Ptr<NodeDrago> nodeDrago;
  Ptr<Node> btnSelect, btnCancel;
  Ref<DragoData> selectDrago;

  void Start() override;
  void Render() override;

 protected:
  virtual bool CheckUsable(const DragoData&) const { return true; }
  virtual void RenderSoulsAndButtons() = 0;
  void RemoveDragoFromCircle();

 private:
  void PutDragoIntoCircle();
};

class PanelDragoFusion : public CircleTab {
 public:
  Ptr<Text> txtHaveDs, txtHaveDsa, txtDsValue, txtDsaValue, txtPercentage;
  Ptr<NodeItem> nodeItemDs, nodeItemDsa;
  Ptr<Node> btnEnchantInfo, panelDs, panelSelect, panelWarning, btnFusion;

  void Start() override;

 private:
  void RenderSoulsAndButtons() override;
  void FuseSelectedDrago();
  void OnFusionResult(const JSONObject& json);
};

class PanelDragoExtraction : public CircleTab {
 public:
  Ptr<Node> panelGetDs, btnExtraction;
  Ptr<NodeItem> nodeItem;
  Ptr<Text> txtHaveDs, txtGetDs, txtNone;

  void Start() override;

 private:
  bool IsListed(const DragoData& drago) const override;
  bool CheckUsable(const DragoData& drago) const override;
  void RenderSoulsAndButtons() override;
  void OpenExtractionPopup();
};

// The confirmation before a dragon is lost.
class PopupExtraction : public BackPopup {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Node> btnOK;
  Ref<DragoData> dragoData;
  std::string wallet, txCode;

  void SetData(const Ref<DragoData>& data) { dragoData = data; }
  void Start() override;

 private:
  void Confirm();
  void StoreTransactionAndClose(const JSONObject& json);
};

}  // namespace ostravel
