#include "chain/panel_nft_dst.h"

#include "chain/amount.h"
#include "chain/outside_handlers.h"
#include "chain/wallet_manager.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelNFTDST, UI, txtHaveDst, txtGet, inputField, btnExchange, btnRefresh)

namespace {

constexpr int kRate = 100;  // DOV for a ZOD
constexpr size_t kDecimals = 18;

}  // namespace

void PanelNFTDST::Start() {
  AddClick(btnExchange, &PanelNFTDST::AskToExchange);
  AddClick(btnRefresh, &PanelNFTDST::Load);
  inputField->OnChange.Add({this, [this](const std::string&) { PreviewExchange(); }});
  WatchQuery(txtHaveDst->node(), [] { return APIService::DstBalance(); }, &PanelNFTDST::OnBalance,
             {"s/wallet/link"});
  PollAfterOutsidePages(this, {this, &PanelNFTDST::Refetch});
}

void PanelNFTDST::Enabled() { Load(); }

void PanelNFTDST::Load() { FetchArea(txtHaveDst->node()); }

// The balance has 18 decimals, but only whole ZOD can be exchanged.
void PanelNFTDST::OnBalance(const JSONObject& json) {
  const std::string units = json["amount"].Str();
  const size_t whole = std::max(kDecimals, units.size()) - kDecimals;
  haveValue = std::max<int64_t>(0, ParseWholeAmount(units.substr(0, whole)).value_or(0));
  SetText(txtHaveDst, haveValue);
  SetVisible(btnExchange, true);  // hidden until the balance is known, which limits the amount
  PreviewExchange();
}

void PanelNFTDST::PreviewExchange() {
  const int64_t amount = ParseAmount(GetText(inputField));
  const bool fits = amount >= 1 && amount <= haveValue;
  SetText(txtGet, fits ? Common::ConvertCommaNumber(amount * kRate) : "× " + std::to_string(kRate));
}

void PanelNFTDST::AskToExchange() {
  const int64_t amount = ParseAmount(GetText(inputField));
  if (amount < 1 || amount > haveValue) return Core::ui()->AddErrorCode("invalid_amount_dst");
  auto exchange = [this, amount](const std::string& id) {
    wallet = id;
    value = amount;
    Mutate([amount, id] { return APIService::NftDstExchange(id, amount); });
  };
  auto choose = [this, exchange] { Core::wallet()->Select(Callback<std::string>(this, exchange)); };
  AskPlayer("", Common::GetI2Text("confirm_dsa_take", Common::ConvertCommaNumber(amount * kRate)),
            Handler(this, choose));
}

}  // namespace ostravel
