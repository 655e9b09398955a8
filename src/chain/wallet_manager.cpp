#include "chain/wallet_manager.h"

#include "chain/outside_handlers.h"
#include "chain/popup_wallet.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "net/api_wallet.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/session_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Cleared at logout, so that the next player on this device doesn't see the wallet.
struct OwnWallet : Record {
  WalletManager wallet;
};

}  // namespace

Ptr<WalletManager> Core::wallet() { return &SessionState<OwnWallet>()->wallet; }

void WalletManager::Init() {
  // Restarts the time for polling when the player returns: he may have taken long to sign, and the
  // chain needs time after that.
  application::OnFocus.Add(Callback<bool>::Detached([](bool gained) {
    if (gained && outsideAt > 0) outsideAt = clock::Now();
  }));
}

// Not while a wallet is being linked: the reply would say that there is none, and its name would be
// lost.
void WalletManager::PollCountsAfterOutsidePages(UI* screen) {
  PollAfterOutsidePages(screen, {screen, [] {
                                   if (Core::wallet()->certified()) APIService::GetWalletInfo();
                                 }});
}

void WalletManager::SetAddressAndFetchInfo(const std::string& address) {
  if (address == publicKey) return;
  publicKey = address;
  key.clear();
  if (auto user = Data()->user) user->publicKey = address;
  if (certified()) APIService::GetWalletInfo();
}

void WalletManager::Reset() {
  verifyId.clear();
  publicKey.clear();
  key.clear();
  wallet.clear();
  network = 0;
  land = skin = resources = drago = -1;
}

void WalletManager::Select(Callback<std::string> handler) {
  constexpr const char* kOwn = "facewallet";  // the wallet that belongs to the account
  auto user = Data()->user;
  if (user && user->wallet == kOwn) return handler(kOwn);
  if (auto popup = Core::ui()->Popup<PopupWallet>()) popup->Set(std::move(handler));
}

// Keeps the known values if the reply is lost or refused.
void WalletManager::ApplyInfoOrReset(const JSONObject& json) {
  const bool isRefused = !json["result"].Bool();
  if (isRefused && json["noAnswer"].Bool()) return;
  if (isRefused || !json["wallet"]) return Reset();
  auto info = Read<WalletData>(json["wallet"]);
  auto count = Read<NFTCountData>(json["nft"]);
  publicKey = info->publicKey;
  key = json["wallet"]["key"].Str();
  if (auto user = Data()->user) user->publicKey = publicKey;
  wallet = info->wallet;
  if (int place = networks.IndexOf(info->network); place >= 0) network = place;
  if (!count) count = Make<NFTCountData>();
  land = count->land, skin = count->skin, resources = count->resources, drago = count->drago;
}

// --- linking: the wallet's page asks for a signature, and a push brings the result

void WalletManager::Link(const Ptr<UI>& screen) {
  Select({screen.get(), [this, screen](const std::string& id) {
            wallet = id;
            screen->Mutate([&] { return APIService::WalletLink(id); }, &UI::Render);
          }});
}

void WalletManager::OpenOutsidePage(const std::string& url) {
  outsideAt = clock::Now();
  Core::native()->Call("system.link", url);
}

void WalletManager::OpenSigningPage(const std::string& url) {
  if (url.empty()) return;
  OpenOutsidePage(url);
  Core::ui()->AddToast(Common::GetI2Text("wallet_confirm_there"));
}

void WalletManager::OpenVerificationPage(const JSONObject& json) {
  verifyId = json["verifyId"].Str();
  OpenSigningPage(json["url"].Str());
}

void WalletManager::StoreLinkAndCloseWindow() {
  auto user = Data()->user;
  if (user && !wallet.empty()) user->wallet = wallet;
  Core::ui()->ClosePopup<PopupWallet>();
  Core::ui()->AddToast(Common::GetI2Text("wallet_linked"));
}

void WalletManager::Unlink(const Ptr<UI>& screen) {
  AskPlayer(Common::GetI2Text("unlink wallet"), Common::GetI2Text("unlink_wallet_confirm"),
            Handler(screen.get(), [screen] {
              screen->Mutate([] { return APIService::SendMutation("/auth/wallet/unlink"); },
                             &UI::Render);
            }));
}

void WalletManager::ApplyUnlinkOrRefetch(const JSONObject& json) {
  // The wallet may have been unlinked although the reply was lost.
  if (json["noAnswer"].Bool()) APIService::GetWalletInfo();
  if (json["result"].Bool()) SetAddressAndFetchInfo("");
}

// --- Klip

// The first request only brings a key and links nothing.
void WalletManager::LinkKlip() {
  AskPlayer(Common::GetI2Text("confirm_link_klip_title"),
            Common::GetI2Text("confirm_link_klip_content"),
            Handler::Detached([] { APIService::KlipLinkPrepare(); }));
}

}  // namespace ostravel
