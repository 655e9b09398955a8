// Dragons, lands and the wallet.
#include "chain/outside_pages.h"
#include "net/news.h"
#include "services/common.h"
#include "services/core.h"
#include "services/wallet_manager.h"
#include "state/chain_state.h"
#include "state/core_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

void WalletLink(const Json& push) { Core::wallet()->publicKey = push.Str(); }

void DragoList(const Json& reply) {
  Mine<ChainState>()->dragos = ReadList<Ref<DragoData>>(reply["dragos"]);
}

void ShowTransaction(const OnRefusal::Refused& refused) {
  std::string hash = refused.err["hash"].Str();
  std::erase(hash, '"');
  auto look = Handler::Free([hash] { OutsidePages::Open("transaction_page", hash); });
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm("", Common::GetI2Text("error_" + refused.code, hash), look, 0,
                   Common::GetI2Text("go_to_see"));
}

const OnPush pushes[]{{"/wallet/link", WalletLink}, {"/land/buy/complete"}};
const OnReply replies[]{{"/drago/lair/list", DragoList, OnReply::kAskAgain}};
const OnRefusal refusals[]{{"wait_transaction", ShowTransaction},
                           {"cant_mint_today"},
                           {"not_enough_drago_slot"},
                           {"invalid_drago_status"}};

}  // namespace
}  // namespace ostravel
