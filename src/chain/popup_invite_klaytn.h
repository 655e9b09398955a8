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
  Json campaign;  // the last reply, for tabs that are opened later

  void OnSelectTab(int index);
  void Load();
  void Start() override;

 private:
  void OnResync() override;  // without a spinner
  void OnTab();
  void StoreCampaign(const JSONObject& json);
  void RefetchIfCampaignEnded();
  Time end;  // end of the campaign
  Expiry ending;
};

}  // namespace ostravel
