// Actions of a plot's owner, used by its card and by the lists. `screen` waits for the reply, which
// updates the plot's record.
#pragma once

#include "field/lands.h"
#include "ui/popup.h"

namespace ostravel {

struct LandActions {
  using Land = Ref<LandInfoData>;
  static constexpr int LONGEST_MOTTO = 15;  // letters

  // Makes the plot the player's main plot, or ends that, after a confirmation.
  static void AskToToggleMain(const Land& land);
  static void PickColor(const Ptr<UI>& screen, const Land& land);
  static void EditMotto(const Ptr<UI>& screen, const Land& land);
  static void Collect(const Ptr<UI>& screen, const Land& land);
  static void Contribute(const Ptr<UI>& screen, const Land& land);
  static void OpenWebPage(
      const Land& land);  // opens the page where the plot's tokens are collected
  static void CloseWindowsAndGoTo(const Land& land);
};

class PopupSetMainLand : public BackPopup {
 public:
  Ptr<Node> btnYes, btnNo, goSetMainLand, goCancelMainLand;
  int mainLandId = 0;

  void SetMainLand(int landId);
  void CancelMainLand() { SetMainLand(0); }
  void Start() override;
};

}  // namespace ostravel
