// Develops a plot with deeds from the bag.
#pragma once

#include "state/land_records.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeProfileLand;

class PopupDevPoint : public BackPopup {
 public:
  Ptr<NodeProfileLand> profileLand;
  Ptr<ListView> lstView;

  void SetData(const Ref<LandInfoData>& land);
  void Start() override;
  void Render() override;

 private:
  void ListAllItemsGivingDevPoints();
};

}  // namespace ostravel
