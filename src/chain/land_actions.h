// What the owner of a land does with it, from its card and from the lists. `screen` waits for the
// answer; by then the land's record has changed.
#pragma once

#include "field/lands.h"
#include "ui/popup.h"

namespace ostravel {

struct LandActions {
  using Land = Ref<LandInfoData>;
  static constexpr int LONGEST_MOTTO = 15;  // letters

  // Makes a land the main land, or ends that, after a question.
  static void SetMain(const Land& land);
  static void PickColor(const Ptr<UI>& screen, const Land& land);
  static void WriteMotto(const Ptr<UI>& screen, const Land& land);
  static void Collect(const Ptr<UI>& screen, const Land& land);
  static void Contribute(const Ptr<UI>& screen, const Land& land);
  static void OpenSite(const Land& land);  // opens the page where the land's tokens are collected
  static void GoTo(const Land& land);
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
