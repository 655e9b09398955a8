#include "chain/token_tab.h"

#include "chain/chain_codes.h"
#include "chain/outside_handlers.h"
#include "chain/popup_use_nft_item.h"
#include "chain/wallet_manager.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(TokenTab, UI, btnMint)

namespace {

// A transfer on the chain may take minutes, and the game may have been restarted: polls while the
// list has such a token.
template <class T>
void ExtendPollingIfTransferring(const List<Ref<T>>& tokens) {
  using Status = Consts::NftItemStatus;
  for (const auto& token : tokens)
    if (token->status == Status::mint_requested || token->status == Status::use_requested)
      WalletManager::outsideAt = clock::Now();
}

}  // namespace

void TokenTab::Start() {
  // The replies to these requests bring the new list.
  for (const char* path : {"/nft/item/mint/check", "/nft/item/mint/cancel"})
    ListenSuccess(path, &TokenTab::OnItems);
  for (const char* path : {"/land/resource/mint", "/land/resource/burn", "/land/resource/take/tx",
                           "/land/resource/use/tx"})
    ListenSuccess(path, &TokenTab::OnResources);
  for (const char* path : {"/auth/link", "/auth/klip/link"}) Listen(path, &TokenTab::OnLinked);
  Listen("s/wallet/link", &TokenTab::Reload);
  ListenSuccess("/auth/wallet/unlink", &TokenTab::Render);
  PollAfterOutsidePages(this,
                        {this, [this] { FetchItems(Shown(), Shown() == kResources, nullptr, 1); }});
}

void TokenTab::FetchItems(Kind kind, bool reload, const Ptr<Node>& area, float alpha) {
  if (ShowsEthereumTokens())
    Query(
        area, [] { return APIService::SendQuery("/land/myresources"); }, &TokenTab::OnResources,
        alpha);
  else
    Query(
        area, [kind, reload] { return APIService::NftItemList(kind, reload); }, &TokenTab::OnItems,
        alpha);
}

void TokenTab::OnItems(const JSONObject& json) {
  if (ShowsEthereumTokens()) return;
  nftItems = ReadList<Ref<NftItemData>>(json["items"]);
  ExtendPollingIfTransferring(nftItems);
  resources.clear();  // otherwise the rows would mix both networks
  canMint = true;
  items.clear();
  for (auto& token : nftItems) items.Add(token->item());
  Render();
}

void TokenTab::OnResources(const JSONObject& json) {
  if (!json["myResources"] || !ShowsEthereumTokens()) return;
  resources = ReadList<Ref<ResourceNftData>>(json["myResources"]);
  ExtendPollingIfTransferring(resources);
  nftItems.clear();
  canMint = json["canMint"].Bool();
  items.clear();
  for (auto& token : resources) items.Add(token->item());
  Render();
}

void TokenTab::OnLinked(const JSONObject& json) {
  if (json["result"].Bool()) {
    TellPlayer("", Common::GetI2Text("info_link_success"));
    Render();
  }
  Reload();
}

void TokenTab::OpenCard(int index) const {
  if (ShowsEthereumTokens()) {
    auto token = resources.Get(index);
    auto card = token ? Core::ui()->Open<PopupUseResourceNFT>() : nullptr;
    if (card) card->Set(token);
  } else {
    auto token = nftItems.Get(index);
    auto card = token ? Core::ui()->Open<PopupUseNftItem>() : nullptr;
    if (card) card->Set(token);
  }
}

}  // namespace ostravel
