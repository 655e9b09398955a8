#include "profile/popup_kingdom_profile.h"

#include "profile/panel_profile_kingdom.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupKingdomProfile, BackPopup, traContent, mPopupBase)

namespace {

enum Tab { kKingdom, kWallet, kLand = 4 };
const char* const kPages[] = {"panelKingdom", "panelNFT", "panelAccount", "panelSetting",
                              "PanelProfileLand"};

}  // namespace

// Rankings and letters may also contain the player himself.
void PopupKingdomProfile::SetOtherProfile(const std::string& id) {
  isMine = Data()->IsMyKingdom(id);
  kingdomId = id;
}

void PopupKingdomProfile::Start() {
  BackPopup::Start();
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupKingdomProfile::ShowTab));
  for (int tab : {kWallet, kLand})
    SetVisible(mPopupBase->objTab[tab],
               Data()->IsReviewActive() && Core::res()->HasPrefab(kPages[tab]));
  firstTab ? mPopupBase->SetSelectTabIdx(firstTab) : ShowTab();
}

void PopupKingdomProfile::ShowTab() {
  const int tab = mPopupBase->GetSelectTabIdx();
  ClearChildren(traContent);
  auto page = Core::res()->Instant(kPages[tab], traContent);
  if (tab != kKingdom) return;
  SetVisible(mPopupBase, isMine);
  auto* kingdom = page->Get<PanelProfileKingdom>();
  isMine ? kingdom->SetMyProfile(arrowType) : kingdom->SetOtherProfile(kingdomId);
}

}  // namespace ostravel
