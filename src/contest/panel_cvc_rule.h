// How long the war of the continents goes on, and the ways into it and home.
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
  void OnClickEnter();
  void OnClickReturn();
  void OnClickTour();
  void OnMoved() {}  // the player follows his kingdom
  void OnResync() override { WorldChange::OnResync(home); }
  int home = 0;
};

}  // namespace ostravel
