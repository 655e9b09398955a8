#include "chain/land_lists.h"

#include <algorithm>

#include "chain/outside_handlers.h"
#include "chain/outside_pages.h"
#include "chain/popup_land_info.h"
#include "chain/wallet_manager.h"
#include "engine/core/loop.h"
#include "field/lands.h"
#include "net/api_land.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "ui/onlookers.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(LandList, UI, txtTotal, txtCoin, txtNone, txtResources, btnClaimAllCoin, btnContributeAll,
       btnClaimAllResource)
FIELDS(PanelNFTLand, LandList, panelList, lst, btnView, btnBuyOpenSea, btnBuyPlayDapp)
FIELDS(PanelProfileLand, LandList, txtKey, btnLink, btnUnlink, panelLinked, panelUnlinked, lstLand)

// --- shared by both lists

void LandList::Start() {
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("LAND")));
  AddClick(btnContributeAll, [this] {
    Mutate([] { return APIService::ContributeAll(); }, &LandList::Load, &LandList::Load);
  });
  AddClick(btnClaimAllResource, [this] {
    Mutate([] { return APIService::LandClaimResourcesAll(); }, &LandList::Load, &LandList::Load);
  });
  for (auto& change : Lands::CHANGES) ListenSuccess(change, &LandList::Render);
  ListenSuccess("/auth/wallet/unlink", &UI::Render);
  // Back from the site on which tokens are collected and lands bought
  PollAfterOutsidePages(this, {this, &LandList::Refetch});
  constexpr float kMinute = 60;  // plots earn all the time, and each can be developed once a day
  PollForChanges(this, &LandList::Refetch, kMinute);
  Render();
  auto lands = [this] {
    return node()->ActiveInTree() ? APIService::SendQuery("/land/mylands") : APIService::Query();
  };
  WatchQuery(list().node(), lands, &LandList::OnLands, {"s/land/buy/complete", "s/wallet/link"});
}

void LandList::OnLands(const JSONObject& json) {
  known = true;
  if (json["elsewhere"].Bool()) SetText(txtNone, Common::GetI2Text("land_elsewhere"));
  Render();
}

void LandList::ShowOwnLandsAndTotals() {
  auto& lands = SessionState<LandState>()->lands;
  // Until the list is loaded, it doesn't say that there are no plots.
  if (known) list().Renew(lands);
  auto numbers = txtResources;
  numbers.insert(numbers.end(), {txtTotal, txtCoin});
  for (auto& number : numbers) number->node()->GetOrAdd<Group>()->SetAlpha(known);
  const auto stored = Lands::Sum(lands);
  Lands::Show(txtResources, stored);
  SetButtonInteractive(btnClaimAllResource, Lands::IsAnyPositive(stored));
  SetVisible(btnContributeAll, std::any_of(lands.begin(), lands.end(),
                                           [](auto& land) { return !land->contributed; }));
}

void LandList::OpenWebPageOfAllLands() { OutsidePages::Open("land_page"); }

static float SumStored(float LandStats::*kind) {
  float sum = 0;
  for (auto& land : SessionState<LandState>()->lands) sum += (*land->attributes->storage).*kind;
  return sum;
}

// --- in the wallet's tab

void PanelNFTLand::Start() {
  LandList::Start();
  lst->SetHandler(Handler(this, [this] {
    auto chosen = lst->selectedItem;
    auto popup = chosen ? Core::ui()->Open<PopupLandInfo>() : nullptr;
    if (popup) popup->SetData(chosen->GetData<LandInfoData>());
  }));
  AddClick(btnView, &LandList::OpenWebPageOfAllLands);
  SetVisible(btnView, OutsidePages::Has("land_page"));
  for (auto& [button, page] : std::map<Ptr<Node>*, std::string>{
           {&btnBuyOpenSea, "opensea_lands"}, {&btnBuyPlayDapp, "playdapp_lands"}}) {
    AddClick(*button, [page = page] { OutsidePages::Open(page); });
    SetVisible(*button, OutsidePages::Has(page));
  }
}

void PanelNFTLand::Render() {
  const bool linked = Core::wallet()->certified();
  SetVisible(panelList, linked);
  if (!linked) return;
  ShowOwnLandsAndTotals();
  SetText(txtTotal, SessionState<LandState>()->lands.Count());
  SetText(txtCoin, Lands::OsvaText(SumStored(&LandStats::osva)));
  SetVisible(btnClaimAllCoin, false);
}

// --- in the profile

void PanelProfileLand::Start() {
  LandList::Start();
  AddClick(btnLink, [this] { Core::wallet()->Link(this); });
  AddClick(btnUnlink, [this] { Core::wallet()->Unlink(this); });
  AddClick(btnClaimAllCoin, &LandList::OpenWebPageOfAllLands);
  SetVisible(btnClaimAllCoin, OutsidePages::Has("land_page"));
}

void PanelProfileLand::Render() {
  const bool linked = Core::wallet()->certified();
  SetVisible(panelLinked, linked);
  SetVisible(panelUnlinked, !linked);
  if (!linked) return;
  ShowOwnLandsAndTotals();
  const std::string key = Core::wallet()->publicKey;
  const std::string shown =
      key.size() < 10 ? key : key.substr(0, 5) + "..." + key.substr(key.size() - 4);
  SetText(txtKey, Common::GetI2Text("linked public key", shown));
  SetText(txtTotal, punctuation::Labeled(Common::GetI2Text("Total Land"),
                                         std::to_string(SessionState<LandState>()->lands.Count())));
  SetText(txtCoin, Lands::DaiText(SumStored(&LandStats::token), 5));
}

}  // namespace ostravel
