// The rules of the war of continents and its remaining time, with buttons to enter and leave it.
#pragma once

#include "field/world_change.h"
#include "ui/ui.h"

namespace ostravel {

class PanelCVCRule : public UI {
 public:
  Ptr<Text> txtWhat, txtTime, txtProtectTime, txtTourTime, txtEnterTime, txtReturnTime;
  Ptr<Slider> slTime;
  Ptr<Node> btnInProtect, btnEnterBF, btnReturn, btnTour;
  void Start() override;
  void Render() override;

 private:
  void ConfirmEnteringWar();
  void OnClickReturn();
  void VisitWarMapAndClose();
  void OnResync() override { WorldChange::OpenMapIfMoved(home); }
  int home = 0;
};

}  // namespace ostravel
