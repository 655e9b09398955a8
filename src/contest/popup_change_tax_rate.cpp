#include "contest/popup_change_tax_rate.h"

#include <algorithm>

#include "contest/popup_shrine_info.h"
#include "net/api_service.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupChangeTaxRate, BackPopup, inputField, btnMinus, btnPlus, btnConfirm, txtValue)

void PopupChangeTaxRate::Start() {
  AddClick(btnMinus, [this] { Choose(Typed() - 1); });
  AddClick(btnPlus, [this] { Choose(Typed() + 1); });
  AddClick(btnConfirm, &PopupChangeTaxRate::OnClickConfirm);
  auto shrine = Core::ui()->Get<PopupShrineInfo>();
  Choose(exchangeValue > 0 || !shrine ? exchangeValue : shrine->GetTaxRate());
}

int PopupChangeTaxRate::Typed() const { return Json(inputField->text()).Int(); }

void PopupChangeTaxRate::Choose(int value) {
  exchangeValue = std::clamp(value, min, max);
  Render();
}

void PopupChangeTaxRate::Render() {
  SetText(inputField, std::to_string(exchangeValue));
  SetTextColor(txtValue, 0xFFEB04);
}

void PopupChangeTaxRate::OnClickConfirm() {
  Choose(Typed());
  Act([this] { APIService::ShrineTaxChange(exchangeValue); }, &PopupChangeTaxRate::OnChanged);
}

// Where no answer came, the shrine's window tells what holds now.
void PopupChangeTaxRate::OnChanged(const JSONObject& json) {
  const bool done = json["result"].Bool();
  if (!done && !json["noAnswer"].Bool()) return;
  if (auto shrine = Core::ui()->Get<PopupShrineInfo>()) shrine->ChangeTab();
  if (done) Hide();
}

}  // namespace ostravel
