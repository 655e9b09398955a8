#include "chain/drago_soul.h"

#include <cmath>

#include "cards/node_drago.h"
#include "cards/node_item.h"
#include "chain/popup_drago_enchant_info.h"
#include "chain/popup_drago_info.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "engine/ui/double_tap.h"
#include "net/api_dragons.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(CircleTab, NestTab, nodeDrago, btnSelect, btnCancel)
FIELDS(PanelDragoFusion, CircleTab, txtHaveDs, txtHaveDsa, nodeItemDs, nodeItemDsa, btnEnchantInfo,
       panelDs, txtDsValue, txtDsaValue, txtPercentage, panelSelect, panelWarning, btnFusion)
FIELDS(PanelDragoExtraction, CircleTab, panelGetDs, nodeItem, txtHaveDs, txtGetDs, txtNone,
       btnExtraction)
FIELDS(PopupExtraction, BackPopup, nodeItem, btnOK)

using Thing = Consts::ItemCode;

namespace {

bool IsRentedFrom(const DragoData& drago) {
  return drago.rent && drago.rent->status != Consts::DragoRentStatus::none;
}

// The next fusion, or null for a dragon at its limit.
Ref<JDDragoFusion> NextFusion(const Ref<DragoData>& drago) {
  auto& rows = Table::dragoFusion();
  const int next = drago ? drago->fusion + 1 : 0;
  return next > 0 && next < rows.Count() ? rows[next] : nullptr;
}

int OwnedItemCount(int code) { return Data()->GetNumItem(code); }

}  // namespace

// --- selection

void CircleTab::Start() {
  NestTab::Start();
  lstDrago->SetHandler({});
  lstDrago->selectMode = 1;  // a tap selects a dragon, the button puts it into the circle
  AddClick(btnSelect, &CircleTab::PutDragoIntoCircle);
  AddClick(btnCancel, &CircleTab::RemoveDragoFromCircle);
  Listen("s/item/update", &CircleTab::Render);
  Render();
}

void CircleTab::PutDragoIntoCircle() {
  auto drago = Chosen();
  if (!drago || !CheckUsable(*drago)) return;
  selectDrago = drago;
  Render();
}

void CircleTab::RemoveDragoFromCircle() {
  selectDrago = nullptr;
  Render();
}

// Updates the selected dragon from the new list, or deselects it if it has left the nest.
void CircleTab::Render() {
  if (selectDrago) {
    const std::string id = selectDrago->_id;
    selectDrago = nullptr;
    for (auto& drago : dragos)
      if (drago->_id == id) selectDrago = drago;
  }
  const bool chosen = bool(selectDrago);
  // another button is in the same place now
  if (btnSelect->active() == chosen) pointer::MarkViewChanged();
  SetVisible(nodeDrago, chosen);
  SetVisible(btnSelect, !chosen);
  SetVisible(btnCancel, chosen);
  if (chosen) {
    nodeDrago->SetData(selectDrago);
    nodeDrago->SetCancelCallback(
        Callback<Ref<DragoData>>(this, [this](Ref<DragoData>) { RemoveDragoFromCircle(); }));
  }
  RenderSoulsAndButtons();
}

// --- fusion

void PanelDragoFusion::Start() {
  nodeItemDs->ShowWithoutAmount(Thing::ds);
  nodeItemDsa->ShowWithoutAmount(Thing::dsa);
  AddClick(btnFusion, &PanelDragoFusion::FuseSelectedDrago);
  AddClick(btnEnchantInfo, [this] {
    auto info = selectDrago ? Core::ui()->Open<PopupDragoEnchantInfo>() : nullptr;
    if (info) info->SetData(selectDrago);
  });
  CircleTab::Start();
}

void PanelDragoFusion::RenderSoulsAndButtons() {
  auto next = NextFusion(selectDrago);
  if (next) {
    SetText(txtDsValue, "X " + Common::ConvertCommaNumber(next->soul));
    SetText(txtDsaValue, "X " + Common::ConvertCommaNumber(next->need_dsa));
    constexpr int kEnough = 0xfff4dc, kMissing = 0xff9a80;
    SetTextColor(txtDsValue, OwnedItemCount(Thing::ds) < next->soul ? kMissing : kEnough);
    SetTextColor(txtDsaValue, OwnedItemCount(Thing::dsa) < next->need_dsa ? kMissing : kEnough);
    SetText(txtPercentage,
            Common::GetI2Text("drago_fusion_percentage", std::round(next->prob * 1000) / 10));
  }
  SetText(txtHaveDs, OwnedItemCount(Thing::ds));
  SetText(txtHaveDsa, OwnedItemCount(Thing::dsa));
  SetVisible(btnEnchantInfo, bool(selectDrago));
  SetVisible(panelDs, bool(next));
  SetVisible(panelWarning, bool(next));
  SetVisible(panelSelect, !selectDrago);
  SetButtonInteractive(btnFusion, bool(next));
}

void PanelDragoFusion::FuseSelectedDrago() {
  auto next = NextFusion(selectDrago);
  if (!next) return;
  if (IsRentedFrom(*selectDrago)) return Core::ui()->AddErrorToast("no_drago_owner");
  if (OwnedItemCount(Thing::ds) < next->soul) return Core::ui()->AddErrorToast("drago_soul");
  if (OwnedItemCount(Thing::dsa) < next->need_dsa)
    return Core::ui()->AddErrorToast("not_enough_dsa");
  Mutate([id = selectDrago->_id] { return APIService::DragoFusion(id); },
         &PanelDragoFusion::OnFusionResult, &PanelDragoFusion::Load);
  lstDrago->Unselect();
  RemoveDragoFromCircle();
}

void PanelDragoFusion::OnFusionResult(const JSONObject& json) {
  const bool won = json["fusionSucceeded"].Bool();
  auto drago = Read<DragoData>(json[won ? "newDrago" : "beforeDrago"]);
  if (auto card = Core::ui()->Open<PopupDragoInfo>())
    card->SetDragoFusionResult(drago, won, ReadList<Ref<ItemData>>(json["items"]));
  Load();
}

// --- extraction

void PanelDragoExtraction::Start() {
  nodeItem->ShowWithoutAmount(Thing::ds);
  AddClick(btnExtraction, &PanelDragoExtraction::OpenExtractionPopup);
  // Refetches after the extraction, or when the player returns from the wallet without having
  // signed it.
  ListenSuccess("/nft/drago/extract", &PanelDragoExtraction::Load);
  Listen("s/item/update", &PanelDragoExtraction::Load);
  CircleTab::Start();
}

bool PanelDragoExtraction::IsListed(const DragoData& drago) const {
  return drago.network == Consts::DragoNetwork::polygon;
}

bool PanelDragoExtraction::CheckUsable(const DragoData& drago) const {
  const bool rests = drago.lair && drago.lair->status == Consts::DragoLairStatus::joined;
  if (!rests) Core::ui()->AddErrorToast("invalid_drago_extraction");
  return rests;
}

void PanelDragoExtraction::RenderSoulsAndButtons() {
  auto& rows = Table::dragoSoulExtract();
  const int grade = selectDrago ? selectDrago->grade : -1;
  const bool known = grade >= 0 && grade < rows.Count();
  if (known)
    SetText(txtGetDs,
            std::to_string(rows[grade]->soul_min) + " ~ " + std::to_string(rows[grade]->soul_max));
  SetText(txtHaveDs,
          punctuation::Labeled("DS", Common::ConvertCommaNumber(OwnedItemCount(Thing::ds))));
  SetText(txtNone, Common::GetI2Text(empty ? "drago_nest_empty" : "drago_extract_polygon"));
  SetVisible(panelGetDs, known);
  SetButtonInteractive(btnExtraction, bool(selectDrago));
}

void PanelDragoExtraction::OpenExtractionPopup() {
  if (!selectDrago) return;
  if (IsRentedFrom(*selectDrago)) return Core::ui()->AddErrorToast("no_drago_owner");
  if (auto popup = Core::ui()->Open<PopupExtraction>()) popup->SetData(selectDrago);
}

void PopupExtraction::Start() {
  BackPopup::Start();
  nodeItem->ShowWithoutAmount(Thing::ds);
  AddClick(btnOK, &PopupExtraction::Confirm);
}

void PopupExtraction::Confirm() {
  auto send = [this, token = dragoData->tokenId](const std::string& id) {
    wallet = id;
    Mutate([id, token] { return APIService::NftDragoExtract(id, token); },
           &PopupExtraction::StoreTransactionAndClose);
  };
  Core::wallet()->Select(Callback<std::string>(this, send));
}

void PopupExtraction::StoreTransactionAndClose(const JSONObject& json) {
  txCode = json["txCode"].Str();
  Close();
}

}  // namespace ostravel
