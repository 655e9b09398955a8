// Chooses the castle's skin. While the window is open, the castle on the map previews the selected
// one.
#pragma once

#include <optional>

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelLocationInfo;
class PanelSkins;
class PanelComposeSkins;
class PanelEnchantSkin;

class PopupSkin : public MainPopup, public FocusPopup {
 public:
  Ptr<PanelLocationInfo> panelLocation;
  Ptr<Image> imgGrade;
  Ptr<Text> txtSkinNo, txtSkinName;
  Ptr<Node> goSkinInfo;  // about the previewed skin
  List<Ptr<Node>> objStats;
  List<Ptr<Text>> txtSkinKey, txtSkinValue;
  Ptr<ListView> lstTab;
  Ptr<PanelSkins> panelSkins;
  Ptr<PanelComposeSkins> panelComposeSkins;
  Ptr<PanelEnchantSkin> panelEnchantSkin;
  Ref<FieldObject> obj;
  Ref<ItemData> selectedItem;
  int oldSkin = 0, oldSkinGrade = 0, oldSkinEnchant = 0;  // the castle's real skin
  int selectTab = 0;
  Ptr<UIPage> page;  // the main screen, hidden meanwhile

  void Set(const Ref<FieldObject>& castle, int tab);
  void OnSelect(const Ref<ItemData>& skin);
  void Start() override;
  void Render() override;
  void LateFrame() override;
  void Hide() override;
  void OnDestroy() override;

 private:
  struct Look {
    int skin = 0, grade = 0, enchant = 0;
    bool operator==(const Look&) const = default;
  };
  std::optional<Look> triedOn;
  void OnTab();
  void SetSkinToRestore(const JSONObject& json);
  void HideAfterEquip(const JSONObject& json);
  void Preview(const Look& look);
  void EndPreview();
  void UncoverMap();
};

}  // namespace ostravel
