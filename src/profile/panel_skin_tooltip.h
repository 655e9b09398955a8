// The skin of a castle on the map.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PanelSkinTooltip : public Over {
 public:
  Ptr<Node> btnHide;
  Ptr<NodeItem> nodeItem;
  Ptr<Image> imgGrade;
  Ptr<Text> txtSkinNo, txtSkinName, txtSkinEnchant;
  List<Ptr<Node>> objStats;
  List<Ptr<Text>> txtSkinKey, txtSkinValue;
  Ref<ItemData> item;

  void Toggle() { SetActive(!node()->active()); }
  void Hide() override { SetActive(false); }
  void Wake() override;
  void Enabled() override;
  void Render() override;

 private:
  void OnInfo(const JSONObject& json);
};

// A row for a bonus of the skin.
class NodeSkinAbility : public Item {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle, txtValue;
  Ref<Abilities> mData;
  void SetData(const Ref<Record>& record) override;
  Ref<Record> GetData() const override;
  void Render() override;
};

}  // namespace ostravel
