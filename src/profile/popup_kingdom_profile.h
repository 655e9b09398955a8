// A kingdom's profile: another one's, or the player's own with account and settings.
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
  int arrowType = 0;  // an arrow points at the name (1), the picture (2) or where deeds are used
  std::string kingdomId;

  void SetMyProfile(int arrow) {
    isMine = true;
    arrowType = arrow;
  }
  void SetOtherProfile(const std::string& id);
  void ShowSettings() { firstTab = 3; }
  void ShowLands() {  // to use deeds there
    firstTab = 4;
    arrowType = DEEDS;
  }
  void Start() override;
  void OnResync() override { UI::OnResync(); }  // and stays: the account is known

 private:
  void ShowTab();
  int firstTab = 0;
};

}  // namespace ostravel
