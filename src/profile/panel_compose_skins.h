// Combines three skins of one grade into one of the next.
#pragma once

#include "profile/panel_skins.h"

namespace ostravel {

class NodeItem;

class PanelComposeSkins : public SkinPage {
 public:
  List<Ptr<Node>> lstSelectItemBg;       // free places
  List<Ptr<NodeItem>> lstNodeItem;       // the skins in these places
  Ptr<Image> imgResult, imgResultFrame;  // the place of the result, in the colours of its grade
  Ptr<Text> txtDesc, txtSelect;
  Ptr<Node> btnSelect, btnCompose;
  List<Ref<ItemData>> lstComposeItem;  // selected skins in order
  bool IsMythic = false;

  void SetMythic(bool mythic);
  void AddComposeList(const Ref<ItemData>& skin);
  void RemoveComposeList(const Ref<ItemData>& skin);
  void CancelComposeList(const Ref<ItemData>& skin) { RemoveComposeList(skin); }
  void Combine(const List<std::string>& ids);
  void Wake() override;
  void Render() override;

 protected:
  void OnSkins(const JSONObject& json) override;
  void OnSkinSelected() override;

 private:
  void ToggleSelectedSkin();
  void Fill();
  void Compose();
  void OnCompose(const JSONObject& json);
};

}  // namespace ostravel
