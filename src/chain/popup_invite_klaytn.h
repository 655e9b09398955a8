// Invitations and their rewards.
#pragma once

#include "state/expiry.h"
#include "ui/popup.h"

namespace ostravel {

class FullTabPopup;

class PopupInviteKlaytn : public MainPopup {
 public:
  Ptr<FullTabPopup> tab;
  List<Ptr<Node>> goTabs;
  int selectedTabIndex = 0;
  Json campaign;  // the server's last answer, for tabs that open later

  void OnSelectTab(int index);
  void Load();
  void Start() override;

 private:
  void OnResync() override;  // unnoticed
  void OnTab();
  void OnLoaded(const JSONObject& json);
  void FollowMonth();
  Time end;  // of the campaign
  Expiry ending;
};

}  // namespace ostravel
