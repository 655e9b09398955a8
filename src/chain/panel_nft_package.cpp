#include "chain/panel_nft_package.h"

#include "chain/amount.h"
#include "chain/outside_handlers.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelNFTPackage, UI, panelList, panelNone, btnRefresh, lst, txtNone)
FIELDS(NodeNFTPkg, Item, imgItem, txtNFTId, txtAmount)
FIELDS(PopupPackageInfo, BackPopup, txtTitle, nodeNftPkg, lstDetail, btnUse)

void PanelNFTPackage::Start() {
  AddClick(btnRefresh, &PanelNFTPackage::Load);
  lst->SetHandler(Handler(this, &PanelNFTPackage::OnSelect));
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("PACKAGE")));
  WatchQuery(
      lst->node(), [] { return APIService::GetNftPackageList(); }, &PanelNFTPackage::OnPackages);
  PollAfterOutsidePages(this, {this, &PanelNFTPackage::Refetch});
}

void PanelNFTPackage::Load() { FetchArea(lst->node()); }

// Skips tokens that aren't packages of this game.
void PanelNFTPackage::OnPackages(const JSONObject& json) {
  auto tokens = ReadList<std::string>(json["pkgs"]);
  std::erase_if(tokens, [](const std::string& token) {
    return !Table::GetPackage(NodeNFTPkg::ParsePackageCode(token));
  });
  lst->Renew(Values(tokens));
}

void PanelNFTPackage::OnSelect() {
  if (!lst->selectedItem) return;
  const std::string id = lst->selectedItem->GetData<Value>()->value.Str();
  if (auto card = Core::ui()->Open<PopupPackageInfo>()) card->SetData(id);
}

int NodeNFTPkg::ParsePackageCode(const std::string& tokenId) {
  return tokenId.size() < 10
             ? 0
             : int(ParseWholeAmount(tokenId.substr(tokenId.size() - 10, 8)).value_or(0));
}

int NodeNFTPkg::ParsePackageCount(const std::string& tokenId) {
  return tokenId.size() < 10
             ? 0
             : int(ParseWholeAmount(tokenId.substr(tokenId.size() - 2)).value_or(0));
}

std::string NodeNFTPkg::PictureOf(const JDPackage& package) {
  return "Image/Icon/icon_nft_pack" + std::to_string(package.cost_code);
}

void NodeNFTPkg::Start() { AddClick(node(), &Item::Select); }

void NodeNFTPkg::Render() {
  pkgId = data->value.Str();
  pkgCode = ParsePackageCode(pkgId);
  pkgAmount = ParsePackageCount(pkgId);
  if (auto row = Table::GetPackage(pkgCode)) SetImage(imgItem, PictureOf(*row));
  SetText(txtNFTId, "#" + pkgId);
  SetText(txtAmount, pkgAmount);
}

void PopupPackageInfo::Start() {
  BackPopup::Start();
  AddClick(btnUse, &PopupPackageInfo::OnClickUse);
}

void PopupPackageInfo::SetData(const std::string& id) {
  nftId = id;
  code = NodeNFTPkg::ParsePackageCode(id);
  SetText(txtTitle, Common::GetI2Text("pkg_" + std::to_string(code)));
  nodeNftPkg->SetData(Values(List<std::string>{id})[0]);
  if (auto row = Table::GetPackage(code)) lstDetail->Set(row->GetItems());
}

void PopupPackageInfo::OnClickUse() {
  auto use = [this, id = nftId](const std::string& wallet) {
    Mutate([&] { return APIService::NftPkgUse(wallet, id); }, &PopupPackageInfo::Close);
  };
  auto choose = [this, use] { Core::wallet()->Select(Callback<std::string>(this, use)); };
  AskPlayer("", Common::GetI2Text("confirm_pkg_use"), Handler(this, choose));
}

}  // namespace ostravel
