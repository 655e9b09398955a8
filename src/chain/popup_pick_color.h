// Chooses the colour of a plot's flag.
#pragma once

#include "state/land_records.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeLandColor : public ItemOf<Value> {
 public:
  Ptr<Image> imgColor;
  Ptr<Node> goSelect;
  void Start() override;
  void Render() override;
};

class PopupPickColor : public BackPopup {
 public:
  static const List<int> COLORS;
  Ptr<ListView> lstColors;
  Ptr<Node> btnConfirm;
  Ref<LandInfoData> data;
  Callback<uint32_t> handler;  // called with the selected colour

  void SetData(const Ref<LandInfoData>& land, Callback<uint32_t> chosen);
  void Start() override;

 private:
  void OnConfirm();
};

}  // namespace ostravel
