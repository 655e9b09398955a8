// What the owner of a land does with it, from its card and from the lists. The screen on which he
// does it waits for the answer; what changed is in the land's record by then.
#pragma once

#include "chain/lands.h"
#include "ui/popup.h"

namespace ostravel {

struct LandActions {
  using Land = Ref<LandInfoData>;
  static constexpr int LONGEST_MOTTO = 15;  // letters

  static void SetMain(const Land& land);  // or no longer, after a question
  static void PickColor(const Ptr<UI>& screen, const Land& land);
  static void WriteMotto(const Ptr<UI>& screen, const Land& land);
  static void Collect(const Ptr<UI>& screen, const Land& land);
  static void Contribute(const Ptr<UI>& screen, const Land& land);
  static void OpenSite(const Land& land);  // where its tokens are collected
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
