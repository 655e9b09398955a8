#include "chain/popup_mint_resources.h"

#include <cmath>

#include "cards/node_item.h"
#include "chain/wallet_manager.h"
#include "net/api_land.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMintResources, BackPopup, goBottom, btnMint, btnResources, imgChecksResources,
       btnAmount, imgChecksAmount, txtResources, nodeItems, txtMintWarning)

namespace {

constexpr int kPolygon = 1;

}  // namespace

int PopupMintResources::CodeOf(int resourceIndex, int amountIndex) {
  return Consts::ItemCode::food_10m - amountIndex + 9 * resourceIndex;
}

int64_t PopupMintResources::CostOf(int code, int network) {
  auto row = Table::GetItemByCode(code);
  const int64_t amount = row ? int64_t(row->ability_value_1) : 0;
  return network == kPolygon ? int64_t(std::floor(float(amount) * 1.4f)) : amount;
}

void PopupMintResources::Start() {
  BackPopup::Start();
  for (int i = 0; i < btnResources.Count(); i++)
    AddClick(btnResources[i], [this, i] { OnClickResources(i); });
  for (int i = 0; i < btnAmount.Count(); i++)
    AddClick(btnAmount[i], [this, i] { OnClickAmount(i); });
  AddClick(btnMint, &PopupMintResources::SelectWalletMintAndClose);
  Listen("s/resource/update", &PopupMintResources::Render);
  Render();
}

void PopupMintResources::Set(int on) {
  network = on;
  Render();
}

void PopupMintResources::OnClickResources(int index) {
  resourceIdx = index;
  amountIdx = -1;
  Render();
}

void PopupMintResources::OnClickAmount(int index) {
  amountIdx = index;
  Render();
}

void PopupMintResources::Render() {
  SetText(txtMintWarning,
          Common::GetI2Text(network == kPolygon ? "mint_warning" : "warn_mint_limit"));
  SetVisible(goBottom, resourceIdx >= 0);
  const auto& owned = Data()->kingdom->resources;
  for (int i = 0; i < txtResources.Count(); i++) {
    SetText(txtResources[i], std::to_string(int64_t(owned.Get(i))));
    SetVisible(imgChecksResources[i], i == resourceIdx);
  }
  if (resourceIdx < 0) return;
  for (int i = 0; i < nodeItems.Count(); i++) {
    nodeItems[i]->ShowWithoutAmount(CodeOf(resourceIdx, i));
    nodeItems[i]->StopUpdate();
    SetVisible(imgChecksAmount[i], i == amountIdx);
  }
}

void PopupMintResources::SelectWalletMintAndClose() {
  auto tell = [](const char* key) { Core::ui()->AddToast(Common::GetI2Text(key)); };
  if (resourceIdx < 0) return tell("select_resources_for_mint");
  if (amountIdx < 0) return tell("select_resources_amount_for_mint");
  const int code = CodeOf(resourceIdx, amountIdx);
  if (Data()->GetResource(Consts::ResourceCode::food + resourceIdx) < CostOf(code, network))
    return tell("error_not_enough_resources");
  auto mint = [this, code, on = network](const std::string& wallet) {
    Mutate(
        [&] {
          return on == kPolygon ? APIService::ResourceMint(wallet, code)
                                : APIService::ResourceTake(wallet, code);
        },
        &PopupMintResources::Close);
  };
  Core::wallet()->Select(Callback<std::string>(this, mint));
}

}  // namespace ostravel
