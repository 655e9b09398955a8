#include "chain/popup_use_nft_item.h"

#include "chain/chain_codes.h"
#include "chain/node_nft_item200.h"
#include "chain/wallet_manager.h"
#include "net/api_land.h"
#include "net/api_tokens.h"
#include "net/api_wallet.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(TokenCard, BackPopup, txtTitle, txtTokenId, txtOwner, txtStatus, txtInfo, nodeItem, btnUse,
       panelTokenId)
FIELDS(PopupUseNftItem, TokenCard, btnMint, btnMintCheck, btnCancel)
FIELDS(PopupUseResourceNFT, TokenCard)

using Status = Consts::NftItemStatus;

void TokenCard::Show(const Ref<ItemData>& item, int status) {
  nodeItem->SetData(item);
  if (auto row = Table::GetItemByCode(item->code)) SetText(txtTitle, Core::res()->GetItemName(row));
  SetText(txtTokenId, item->tokenId);
  // A token has no id until its transfer is complete.
  SetVisible(panelTokenId, !item->tokenId.empty());
  SetText(txtInfo, Common::GetI2Text("warn_use_nft"));
  SetText(txtOwner, Core::wallet()->publicKey);
  SetText(txtStatus, status == Consts::ResourceNftStatus::gift
                         ? InviterOrInviteeText(item->nftId)
                         : Core::res()->GetResourceNftStatus(status));
}

void TokenCard::Send(std::function<APIService::Mutation(const std::string&)> send) {
  auto act = [this, send](const std::string& wallet) {
    Mutate([&] { return send(wallet); }, &TokenCard::Close);
  };
  Core::wallet()->Select(Callback<std::string>(this, act));
}

// --- items

void PopupUseNftItem::Start() {
  BackPopup::Start();
  auto ask = [](const char* what, const std::string& about, Handler yes) {
    const std::string key = what;
    AskPlayer(Common::GetI2Text(key), Common::GetI2Text(key + "_confirm", about), yes);
  };
  AddClick(btnUse, [this] {
    Send([token = data](const std::string& wallet) {
      return APIService::NftItemUse(wallet, token->tokenId, token->tokenType);
    });
  });
  AddClick(btnMint, [this] {
    Send([token = data](const std::string& wallet) {
      return APIService::NftItemMintResume(wallet, token->_id);
    });
  });
  AddClick(btnCancel, [this, ask] {
    ask("mint_cancel", "", Handler(this, [this] {
          Mutate([this] { return APIService::NftItemMintCancel(data->_id); },
                 &PopupUseNftItem::ShowCancelledAndClose);
        }));
  });
  AddClick(btnMintCheck, [this, ask] {
    ask("mint_check", data->mintTxHash, Handler(this, [this] {
          Mutate([this] { return APIService::NftItemMintCheck(data->_id); },
                 &PopupUseNftItem::Close);
        }));
  });
}

void PopupUseNftItem::Set(const Ref<NftItemData>& token) {
  data = token;
  Show(token->item(), token->status);
  SetVisible(btnUse, token->status == Status::minted);
  SetVisible(btnMint, token->status == Status::created);
  SetVisible(btnCancel, token->status == Status::created);
  SetVisible(btnMintCheck, token->status == Status::mint_requested);
}

void PopupUseNftItem::ShowCancelledAndClose() {
  Core::ui()->AddToast(Common::GetI2Text("mint_cancelled"));
  APIService::GetWalletInfo();  // updates the wallet's counts
  Close();
}

// --- resources

void PopupUseResourceNFT::Start() {
  BackPopup::Start();
  AddClick(btnUse, [this] {
    if (IsUsable())
      Send([id = data->tokenId](const std::string& wallet) {
        return APIService::ResourceUse(wallet, id);
      });
  });
}

void PopupUseResourceNFT::Set(const Ref<ResourceNftData>& token) {
  data = token;
  Show(token->item(), token->status);
  SetInteractive(btnUse, IsUsable());
  SetGrayscale(btnUse, !IsUsable());
}

// The player who gave an invitation away can't use it himself.
bool PopupUseResourceNFT::IsUsable() const {
  return data->status == Status::minted || (data->status == Consts::ResourceNftStatus::gift &&
                                            data->mintKingdomId != Data()->kingdom->_id);
}

}  // namespace ostravel
