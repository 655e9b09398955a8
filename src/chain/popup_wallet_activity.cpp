#include "chain/popup_wallet_activity.h"

#include "cards/node_item.h"
#include "chain/outside_handlers.h"
#include "chain/outside_pages.h"
#include "chain/panel_nft_package.h"
#include "engine/data/mapper.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupWalletActivity, BackPopup, lstLog)
FIELDS(NodeNFTActivity, Item, txtDate, txtStatus, txtTokenId, txtTxHash, nodeItem)

namespace {

// Withdrawing, minting and using have different fields for the transaction's hash.
std::string TransactionHash(const NFTActivityData& line) {
  const std::string* const hashes[] = {&line.takeTxHash, &line.mintTxHash, &line.useTxHash};
  return line.status >= 1 && line.status <= 6 ? *hashes[(line.status - 1) / 2] : "";
}

std::string HashLinkText(const std::string& hash) {
  if (hash.empty()) return "";
  const size_t last = hash.size() > 5 ? hash.size() - 5 : 0;
  return hash.substr(0, 5) + "..." + hash.substr(last, 4) + "[view]";
}

}  // namespace

void PopupWalletActivity::Start() {
  BackPopup::Start();
  WatchQuery(
      lstLog->node(), [] { return APIService::NFTActivity(); }, &PopupWalletActivity::OnActivity);
  PollAfterOutsidePages(this, {this, &PopupWalletActivity::Refetch});
}

void PopupWalletActivity::OnActivity(const JSONObject& json) {
  lstLog->Renew(ReadList<Ref<NFTActivityData>>(json["activity"]));
}

void NodeNFTActivity::Start() {
  AddClick(txtTxHash->node(), [this] {
    const std::string hash = TransactionHash(*data);
    if (!hash.empty()) OutsidePages::Open("transaction_page", hash);
  });
}

void NodeNFTActivity::Render() {
  const int64_t ago = Data()->GetFlowSec(data->logDate);
  SetText(txtDate, data->logDate ? Common::ConvertSecToAgoString(ago) : "");
  RenderIcon();
  SetText(txtStatus, Core::res()->GetResourceNftStatus(data->status));
  SetText(txtTokenId, data->tokenId.empty() ? "" : "#" + data->tokenId);
  SetText(txtTxHash,
          OutsidePages::Has("transaction_page") ? HashLinkText(TransactionHash(*data)) : "");
}

// Packages and KLAY have no item code, only a token.
void NodeNFTActivity::RenderIcon() {
  auto item = Make<ItemData>();
  item->code = data->itemCode;
  item->grade = Consts::ItemGrade::legend;  // only skins of this grade can be in a wallet
  nodeItem->SetData(item);
  nodeItem->StopUpdate();
  SetText(nodeItem->txtAmount, "");
  const auto package = Table::GetPackage(NodeNFTPkg::ParsePackageCode(data->tokenId));
  const std::string picture = package                   ? NodeNFTPkg::PictureOf(*package)
                              : data->tokenId == "KLAY" ? "Image/Icon/icon100_klay"
                                                        : "";
  SetVisible(nodeItem, nodeItem->jdItem || !picture.empty());
  if (nodeItem->jdItem || picture.empty()) return;
  SetImage(nodeItem->imgItem, picture);
  SetImage(nodeItem->imgBackground, Core::res()->GetGradeBG(Consts::ItemGrade::epic));
  SetImage(nodeItem->imgFrame, Core::res()->GetGradeFrame(Consts::ItemGrade::epic));
}

}  // namespace ostravel
