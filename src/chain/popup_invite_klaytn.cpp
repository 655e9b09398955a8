#include "chain/popup_invite_klaytn.h"

#include "chain/klaytn_records.h"
#include "chain/outside_handlers.h"
#include "net/api.h"
#include "services/common.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupInviteKlaytn, MainPopup, tab, goTabs)

void PopupInviteKlaytn::Start() {
  MainPopup::Start();
  // A wallet may have been linked while the connection was lost.
  for (const char* news : {"/auth/klip/link", "/event/klaytn/withdraw", "/kingdom/enter"})
    ListenSuccess(news, &PopupInviteKlaytn::Load);
  Listen("s/event/klaytn/open", &PopupInviteKlaytn::OnResync);  // a friend has joined or grown
  // the player's own castle may have grown
  Listen("s/reddot/update", &PopupInviteKlaytn::OnResync);
  List<std::string> names{"Reward", "invite_milestone", "PACKAGE"};
  while (names.Count() > goTabs.Count()) names.RemoveAt(names.Count() - 1);
  tab->Init(Common::GetI2Text("invite_campaign"), names);
  tab->lstTab->SetHandler(Handler(this, &PopupInviteKlaytn::OnTab));
  OnSelectTab(selectedTabIndex);
  Load();
  // friends accept invitations on an outside page
  PollAfterOutsidePages(this, {this, &PopupInviteKlaytn::OnResync});
  EveryFixedFrame({this, &PopupInviteKlaytn::RefetchIfCampaignEnded});
}

// The next campaign begins at once, with new cards.
void PopupInviteKlaytn::RefetchIfCampaignEnded() {
  if (ending.FiresOnce(end)) OnResync();
}

void PopupInviteKlaytn::OnResync() {
  Query(
      nullptr, [] { return APIService::SendQuery("/event/klaytn/list"); },
      &PopupInviteKlaytn::StoreCampaign);
}

void PopupInviteKlaytn::Load() {
  Query(
      goTabs[selectedTabIndex], [] { return APIService::SendQuery("/event/klaytn/list"); },
      &PopupInviteKlaytn::StoreCampaign, 1);
}

void PopupInviteKlaytn::StoreCampaign(const JSONObject& json) {
  campaign = json;
  if (auto told = KlaytnDashboard::From(json["dashboard"])) end = told->period->end;
}

void PopupInviteKlaytn::OnSelectTab(int index) {
  selectedTabIndex = index;
  tab->lstTab->Select(index);
}

void PopupInviteKlaytn::OnTab() {
  if (tab->lstTab->selectedIndex < 0) return;
  selectedTabIndex = tab->lstTab->selectedIndex;
  for (int i = 0; i < goTabs.Count(); i++) SetVisible(goTabs[i], i == selectedTabIndex);
  if (campaign) OnResync();
}

}  // namespace ostravel
