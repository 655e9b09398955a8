// The profile window: another player's, or the player's own with account and settings.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupBase;

class PopupKingdomProfile : public BackPopup {
 public:
  Ptr<Node> traContent;
  Ptr<PopupBase> mPopupBase;
  bool isMine = true;
  static constexpr int DEEDS = 3;
  int arrowType = 0;  // shows an arrow at the name (1), the picture (2) or the plots for deeds
  std::string kingdomId;

  void SetMyProfile(int arrow) {
    isMine = true;
    arrowType = arrow;
  }
  void SetOtherProfile(const std::string& id);
  void SetFirstTabToSettings() { firstTab = 3; }
  void SetFirstTabToUseDeeds() {  // opens the list of plots, to use deeds on them
    firstTab = 4;
    arrowType = DEEDS;
  }
  void Start() override;
  void OnResync() override { UI::OnResync(); }  // keeps the window open, since the account is known

 private:
  void ShowTab();
  int firstTab = 0;
};

}  // namespace ostravel
