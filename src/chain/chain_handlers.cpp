// Handlers for dragons, plots and the wallet.
#include "chain/klip.h"
#include "chain/outside_pages.h"
#include "chain/wallet_manager.h"
#include "net/api_dragons.h"
#include "net/handlers.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "shop/popup_items_gain.h"
#include "state/chain_state.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "ui/popup_message.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

void WalletLink(const Json& push) {
  Core::wallet()->SetAddressAndFetchInfo(push.Str());
  Core::wallet()->StoreLinkAndCloseWindow();
}

void StoreCampaignSchedule(const Json& push) {
  SessionState<ChainState>()->klaytnEventOpen = Read<BFEventOpenData>(push);
}

void StoreDragos(const Json& reply) {
  SessionState<ChainState>()->dragos = ReadList<Ref<DragoData>>(reply["dragos"]);
}

// Refetches the dragons: one that guards the city sits on its nest there and speeds up research.
// The window that sent it may be closed by now.
void RefetchDragos(const Json& = {}) {
  Network::RetryUntilAnswered(Network::Coalesce(APIService::GetDragoLairList()));
}

void ShowInvitationUsed(const Json& reply) {
  Core::ui()->AddToast(Common::GetI2Text("invitation_used"));
  const auto gains = ReadList<Ref<ItemData>>(reply["gainItems"]);
  auto popup = gains.empty() ? nullptr : Core::ui()->Popup<PopupItemsGain>();
  if (popup) popup->SetItems(gains);
}

void AskToOpenTransaction(const OnRefusal::Refused& refused) {
  std::string hash = refused.err["hash"].Str();
  std::erase(hash, '"');
  auto look = Handler::Detached([hash] { OutsidePages::Open("transaction_page", hash); });
  AskPlayer("", Common::GetI2Text("error_" + refused.code, hash), look, 0,
            Common::GetI2Text("go_to_see"));
}

// Opens the page for signing a transaction, whose address is in the reply, even if the window is
// closed.
void OpenSigningPage(const Json& reply) { Core::wallet()->OpenSigningPage(reply["url"].Str()); }

void ApplyWalletInfoOrRetry(const Json& reply, const Ref<cRequest>& request) {
  if (!Network::RetryIfLost(request, reply)) Core::wallet()->ApplyInfoOrReset(reply);
}
void ApplyWalletOfNewNetwork(const Json& reply) { Core::wallet()->ApplyInfoOrReset(reply); }
void OpenVerificationPage(const Json& reply) { Core::wallet()->OpenVerificationPage(reply); }
void Unlink(const Json& reply) { Core::wallet()->ApplyUnlinkOrRefetch(reply); }
void ConfirmLinkInKlip(const Json& reply) { Klip::Confirm(Klip::kLink, reply["requestKey"].Str()); }
void LinkKlip(const Json&) { Core::ui()->AddToast(Common::GetI2Text("wallet_linked")); }

const On<DataManagerStarted> begins{[](const DataManagerStarted&) { WalletManager::Init(); }};
const On<KingdomEntered> entered{[](const KingdomEntered&) {
  if (auto user = Data()->user) Core::wallet()->SetAddressAndFetchInfo(user->publicKey);
  // After lost pushes or replies, the dragons may have changed.
  if (!SessionState<ChainState>()->dragos.empty()) RefetchDragos();
}};
// A dragon has come home with its troops: refetches, so that all windows are updated.
const On<TaskUpdated> home{[](const TaskUpdated& news) {
  if (news.done && news.task->param["drago"].Bool()) RefetchDragos();
}};
const On<AppResumed> back{[](const AppResumed&) { Klip::Finish(); }};

const OnPush pushes[]{{"/wallet/link", WalletLink},
                      {"/land/buy/complete"},
                      {"/event/klaytn/open", StoreCampaignSchedule}};
const OnReply replies[]{{"/drago/lair/list", StoreDragos, OnReply::kRetriedSnapshot},
                        {"/drago/lair/join", StoreDragos},
                        {"/drago/lair/leave", StoreDragos},
                        {"/drago/lair/defense/in", RefetchDragos},
                        {"/drago/lair/defense/out", RefetchDragos},
                        {"/drago/fusion", RefetchDragos},
                        {"/nft/item/prepareDragoMint", RefetchDragos},
                        {"/nft/item/cancelDragoMint", RefetchDragos},
                        {"/nft/invite/use/key", ShowInvitationUsed},
                        {"/nft/osva/take", OpenSigningPage},
                        {"/nft/dst/take", OpenSigningPage},
                        {"/nft/dst/exchange", OpenSigningPage},
                        {"/nft/skin/take", OpenSigningPage},
                        {"/nft/skin/put", OpenSigningPage},
                        {"/nft/pkg/use", OpenSigningPage},
                        {"/nft/item/mint", OpenSigningPage},
                        {"/nft/item/use", OpenSigningPage},
                        {"/nft/item/claimDragoMint", OpenSigningPage},
                        {"/nft/drago/extract", OpenSigningPage},
                        {"/land/resource/take", OpenSigningPage},
                        {"/land/resource/mint", OpenSigningPage},
                        {"/land/resource/use", OpenSigningPage},
                        {"/land/resource/take/tx", OnReply::TrackEvent("mint_resource")},
                        {"/land/resource/use/tx", OnReply::TrackEvent("unmint_resource")},
                        {"/auth/wallet/info", ApplyWalletInfoOrRetry, OnReply::kAll},
                        {"/auth/wallet/network/change", ApplyWalletOfNewNetwork},
                        {"/auth/wallet/verify", OpenVerificationPage},
                        {"/auth/wallet/unlink", Unlink, OnReply::kAll},
                        {"/auth/klip/link/prepare", ConfirmLinkInKlip},
                        {"/auth/klip/link", LinkKlip}};
const OnRefusal refusals[]{{"wait_transaction", AskToOpenTransaction},
                           {"cant_mint_today"},
                           {"not_enough_drago_slot"},
                           {"invalid_drago_status"}};

}  // namespace
}  // namespace ostravel
