#include "chain/popup_dsa_pledging.h"

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_shop.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PledgingInfo, Root, balance, level, pledged, unpledging)
FIELDS(PopupDsaPledging, BackPopup, lstDsaPledging, txtDsa, txtPledgedDsa, inputAmount, btnMinus,
       btnPlus, btnUnpledging)
FIELDS(PopupDsaPledgingProceed, BackPopup, txtTitle, nodeItem, btnProceed)
FIELDS(NodeDsaVipLevel, Item, imgBgLv, imgBgPledging, imgLine, txtLv, txtPledging)

namespace {

constexpr int kDov = Consts::ItemCode::dsa;

}  // namespace

void PopupDsaPledging::Start() {
  BackPopup::Start();
  Listen("s/item/update", &PopupDsaPledging::ShowTokensAndRefetchUnpledging);
  SetText(inputAmount, "0");
  BindNumberField(inputAmount, {this, &PopupDsaPledging::StoreTypedAmount});
  AddClick(btnPlus, [this] { AskToChangePledge(1); });
  AddClick(btnMinus, [this] { AskToChangePledge(-1); });
  AddClick(btnUnpledging, [this] {
    if (data)
      Core::ui()->TooltipDesc(btnUnpledging, Common::GetI2Text("dsa_wait_unpledging"),
                              Common::ConvertCommaNumber(data->unpledging) + " DOV");
  });
  Load();
}

void PopupDsaPledging::Load() {
  Query(
      lstDsaPledging->node(), [] { return APIService::DsaPledgingInfo(); },
      &PopupDsaPledging::OnInfo, data ? 1.f : 0.f);
}

void PopupDsaPledging::OnInfo(const JSONObject& json) {
  if (auto info = Read<PledgingInfo>(json["pledgingInfo"])) data = info;
  Render();
}

void PopupDsaPledging::Render() {
  ShowTokensInBag();
  if (!data) return;
  auto levels = Table::dsaVipBonus();
  if (!levels.empty()) levels.RemoveAt(0);  // the first level needs no pledge
  lstDsaPledging->Set(levels);
  SetText(txtPledgedDsa, data->pledged);
  HighlightOwnLevelAndScrollIfNew();
}

// Marks the player's level, and scrolls to it if it is new.
void PopupDsaPledging::HighlightOwnLevelAndScrollIfNew() {
  const int level = data->level, last = lstDsaPledging->items.Count();
  if (level <= 0 || level > last) return;
  dynamic_cast<NodeDsaVipLevel&>(*lstDsaPledging->items[level - 1]).SetSelect();
  if (std::exchange(shownLevel, level) == level) return;
  lstDsaPledging->ScrollToTop();
  if (auto scroll = lstDsaPledging->GetScrollRect())
    scroll->SetVertical(1 - float(level - 1) / float(std::max(1, last - 1)));
}

void PopupDsaPledging::ShowTokensInBag() { SetText(txtDsa, Data()->GetNumItem(kDov)); }

// DOV that were being returned may have arrived.
void PopupDsaPledging::ShowTokensAndRefetchUnpledging() {
  ShowTokensInBag();
  if (data && data->unpledging > 0) Load();
}

void PopupDsaPledging::StoreTypedAmount(int64_t typed) {
  amount = int(std::clamp<int64_t>(typed, 0, INT32_MAX));
  SetText(inputAmount, std::to_string(amount));
}

void PopupDsaPledging::AskToChangePledge(int sign) {
  if (amount <= 0) return Core::ui()->AddToast(Common::GetI2Text("dsa_input_amount"));
  auto popup = Core::ui()->Popup<PopupDsaPledgingProceed>();
  if (!popup) return;
  const int64_t change = int64_t(sign) * amount;
  auto send = [this, change] {
    Mutate([change] { return APIService::DsaPledging(change); },
           &PopupDsaPledging::OnPledgeChanged);
  };
  popup->SetData(ToUpperCase(Common::GetI2Text(sign > 0 ? "dsa_pledging" : "dsa_unpledging")),
                 amount, Handler(this, send));
}

// The reply doesn't say how many DOV are being returned: fetches the level, which does.
void PopupDsaPledging::OnPledgeChanged(const JSONObject& json) {
  if (data) {
    data->balance = json["dsa"]["amount"].Long();
    data->level = json["dsaVip"]["level"].Int();
    data->pledged = json["dsaVip"]["pledging"].Long();
    Render();
  }
  Load();
}

void PopupDsaPledging::Hide() {
  BackPopup::Hide();
  APIService::DsaVIPInfo();
}

void PopupDsaPledgingProceed::Start() {
  BackPopup::Start();
  AddClick(btnProceed, [this] {
    std::exchange(handler, {})();
    Hide();
  });
}

void PopupDsaPledgingProceed::SetData(const std::string& title, int amount, Handler yes) {
  handler = std::move(yes);
  SetText(txtTitle, title);
  auto item = Make<ItemData>();
  item->code = kDov;
  item->amount = amount;
  nodeItem->SetData(item);
  nodeItem->StopUpdate();
}

void NodeDsaVipLevel::SetData(const Ref<Record>& record) {
  dsaVipBonusData = record.As<JDDsaVipBonus>();
  SetText(txtLv, std::to_string(dsaVipBonusData->level));
  SetText(txtPledging, std::to_string(dsaVipBonusData->pledging));
}

void NodeDsaVipLevel::SetSelect() {
  for (auto& ground : {imgBgLv, imgBgPledging}) SetImage(ground, "Image/bg/bg_color_gray");
  SetImage(imgLine, "Image/bg/bg_line_02");
  for (auto& text : {txtLv, txtPledging}) SetTextColor(text, 0x000000);
}

}  // namespace ostravel
