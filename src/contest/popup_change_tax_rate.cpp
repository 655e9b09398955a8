#include "contest/popup_change_tax_rate.h"

#include <algorithm>

#include "contest/popup_shrine_info.h"
#include "net/api_shrines.h"
#include "services/core.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupChangeTaxRate, BackPopup, inputField, btnMinus, btnPlus, btnConfirm, txtValue)

void PopupChangeTaxRate::Start() {
  AddClick(btnMinus, [this] { SetRate(exchangeValue - 1); });
  AddClick(btnPlus, [this] { SetRate(exchangeValue + 1); });
  AddClick(btnConfirm, &PopupChangeTaxRate::ChangeTaxRateAndClose);
  BindNumberField(inputField, {this, &PopupChangeTaxRate::SetRate});
  auto shrine = Core::ui()->Get<PopupShrineInfo>();
  SetRate(exchangeValue > 0 || !shrine ? exchangeValue : shrine->GetTaxRate());
}

void PopupChangeTaxRate::SetRate(int64_t value) {
  exchangeValue = int(std::clamp<int64_t>(value, min, max));
  Render();
}

void PopupChangeTaxRate::Render() {
  SetText(inputField, std::to_string(exchangeValue));
  SetTextColor(txtValue, 0xFFEB04);
}

void PopupChangeTaxRate::ChangeTaxRateAndClose() {
  Mutate([this] { return APIService::ShrineTaxChange(exchangeValue); },
         &PopupChangeTaxRate::OnChanged);
}

void PopupChangeTaxRate::OnChanged() {
  if (auto shrine = Core::ui()->Get<PopupShrineInfo>()) shrine->ChangeTab();
  Hide();
}

}  // namespace ostravel
