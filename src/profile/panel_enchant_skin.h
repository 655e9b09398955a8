// Enchants a skin for DOV, with some luck.
#pragma once

#include "profile/panel_skins.h"

namespace ostravel {

class NodeItem;

class PanelEnchantSkin : public SkinPage {
 public:
  Ptr<Text> txtHaveDsa, txtBefore, txtAfter, txtNeedDsa, txtPercentage;
  Ptr<NodeItem> selectItem;  // the selected skin
  Ptr<NodeItem> needItem;
  Ptr<Node> btnEnchantInfo, panelUpgrade, panelNeedDsa, panelDesc;
  Ptr<Node> btnPlace, btnSelect, btnCancel, btnEnchant;
  Ref<ItemData> enchantItem;

  void SetSkins(const JSONObject& json, bool afterEnchant);
  void Wake() override;
  void Render() override;

 protected:
  void OnSkins(const JSONObject& json) override { SetSkins(json, false); }
  void OnSkinSelected() override { Render(); }

 private:
  void SelectSkin(const Ref<ItemData>& skin);
  void EnchantForDsa();
  void OnEnchant(const JSONObject& json);
};

}  // namespace ostravel
