#include "kingdom/troops.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeTroop, UI, imgBg, imgSelectBg, imgTroop, imgFrame, objImgLock, txtValue, imgUpgrade)
OPTIONAL(NodeTroop, imgBg, imgSelectBg, imgFrame, objImgLock, txtValue, imgUpgrade)
FIELDS(NodeInfoTroops, Item, imgIcon, txtName, txtValue)
FIELDS(UITroop, Item, txtAmount, imgTroop)
FIELDS(PopupDismissTroops, BackPopup, nodeTroop, inputField, slider, btnMinus, btnPlus, btnDismiss)

// --- a cell

void NodeTroop::SetInfo(int troopCode, int troopAmount, bool bPromote) {
  mTroopCode = troopCode;
  mTroopAmount = troopAmount == kOwn ? Data()->GetTroopAmount(troopCode) : troopAmount;
  promote = bPromote;
  Render();
}

void NodeTroop::SetSelect(bool bSelect) {
  SetVisible(imgSelectBg, bSelect);
  SetTextColor(txtValue, Common::GetSelectTextColor(bSelect));
}

void NodeTroop::Lock(bool bLock) {
  mLock = bLock;
  SetVisible(objImgLock, bLock);
  Render();
}

void NodeTroop::Render() {
  auto res = Core::res();
  if (txtValue) {
    SetImage(imgTroop, res->GetUITroopSpr(mTroopCode));
    SetImage(imgFrame, res->GetUITroopFrameSpr(mTroopCode));
    SetVisible(imgFrame, true);
    SetText(txtValue, mLock ? Common::GetI2Text("lock") : std::to_string(mTroopAmount));
    auto style = txtValue->style();
    style.align = mLock ? Text::Align::kCenter : Text::Align::kEnd;
    txtValue->SetStyle(style);
  } else {
    SetImage(imgTroop, res->GetUITroop_sSpr(mTroopCode));
    SetVisible(imgFrame, false);
    if (imgBg) imgBg->SetEnabled(false);
  }
  SetVisible(imgUpgrade, promote);
}

// --- rows

void NodeInfoTroops::Render() {
  SetImage(imgIcon, Core::res()->GetUITroop_sSpr(data->code));
  SetText(txtName, Core::res()->GetTroopName(data->code));
  SetText(txtValue, std::to_string(data->amount));
}

bool UITroop::Filter(const std::any&) {
  filtered = false;
  return true;
}

void UITroop::Render() {
  if (!data) return;
  SetText(txtAmount, std::to_string(data->amount));
  SetImage(imgTroop, Core::res()->GetUITroopSpr(data->code));
}

// --- dismissing troops

void PopupDismissTroops::SetInfo(const Ref<TroopsData>& data) {
  troopData = data;
  mTroopValue = 0;
  Render();
}

void PopupDismissTroops::Start() {
  AddClick(btnMinus, [this] { StepAmountBy5Percent(-1); });
  AddClick(btnPlus, [this] { StepAmountBy5Percent(1); });
  AddClick(btnDismiss, &PopupDismissTroops::OnClickDismiss);
  BindNumberField(inputField, {this, &PopupDismissTroops::SetAmount});
  slider->OnChange.Add(Callback<float>(this, [this](float share) { OnChangeSliderValue(share); }));
  ListenSuccess("/kingdom/profile/troops", &PopupDismissTroops::UpdateOwnedAmount);
  BackPopup::Start();
}

// The number may have changed meanwhile: the list behind this dialog has fetched it.
void PopupDismissTroops::UpdateOwnedAmount(const JSONObject& json) {
  auto told = Read<ProfileTroopsData>(json["troops"]);
  if (!troopData || !told) return;
  int amount = 0;
  for (auto& troop : told->kingdom)
    if (troop->code == troopData->code) amount = troop->amount;
  troopData = Make<TroopsData>(troopData->code, amount);
  SetAmount(mTroopValue);
}

void PopupDismissTroops::Render() {
  if (!troopData) return;
  nodeTroop->SetInfo(troopData->code, troopData->amount, false);
  SetText(inputField, std::to_string(mTroopValue));
}

void PopupDismissTroops::SetAmount(int64_t amount) {
  if (!troopData) return;
  const int value = int(std::clamp<int64_t>(amount, 0, troopData->amount));
  slider->SetValue(troopData->amount > 0 ? float(value) / float(troopData->amount) : 0);
  mTroopValue = value;  // exactly as typed, without the slider's rounding
  Render();
}

void PopupDismissTroops::OnChangeSliderValue(float share) {
  if (!troopData) return;
  mTroopValue = int(share * float(troopData->amount));
  Render();
}

void PopupDismissTroops::StepAmountBy5Percent(int direction) {
  if (!troopData) return;
  SetAmount(mTroopValue + direction * std::max(1, int(float(troopData->amount) * 0.05f)));
}

void PopupDismissTroops::OnClickDismiss() {
  if (!troopData) return;
  if (mTroopValue == 0) return Core::ui()->AddErrorCode("no_troops");
  AskPlayer(Common::GetI2Text("dismiss"),
            Common::GetI2Text("dismiss_desc", Common::ConvertCommaNumber(mTroopValue)),
            Handler(this, [this, amount = mTroopValue] {
              Mutate([&] { return APIService::TroopsDismiss(troopData->code, amount); },
                     &PopupDismissTroops::OnTroopsDismiss);
            }));
}

void PopupDismissTroops::OnTroopsDismiss() {
  APIService::ProfileTroops();
  Close();
}

}  // namespace ostravel
