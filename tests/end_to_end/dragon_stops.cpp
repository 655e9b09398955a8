// The tour's stops at dragons.
#include "chain/drago_soul.h"
#include "chain/popup_drago_enchant_info.h"
#include "chain/popup_drago_info.h"
#include "chain/popup_drago_manage.h"
#include "chain/popup_drago_nest.h"
#include "chain/popup_drago_resource_mint.h"
#include "end_to_end/tour.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// A dragon with the longest possible texts.
Ref<DragoData> Grown() {
  auto drago = Make<DragoData>();
  drago->_id = "dragon";
  drago->tokenId = 10009;
  drago->level = 30;
  drago->fusion = 10;
  drago->grade = 7;
  for (int code : {67, 57, 65, 66, 68, 56, 58}) {
    auto part = Make<DragoPartsData>();
    part->code = 3;
    part->attr = 4;
    part->grade = Consts::DragoPartsGrade::legendery;
    part->legendsBonus = 0.123f;
    part->ability = Make<Abilities>();
    part->ability->code = code;
    part->ability->type = Consts::AbilityType::multi;
    part->ability->value = 0.234f;
    drago->parts.Add(part);
  }
  drago->bonus.Add(drago->parts[0]->ability);
  return drago;
}

const Stop card{"PopupDragoInfo",
                [] { Core::ui()->Popup<PopupDragoInfo>()->SetNestDragoInfo(Grown()); }};
const Stop lost{"PopupDragoInfo", [] {
                  auto dov = Make<ItemData>();
                  dov->amount = 100000;
                  Core::ui()->Popup<PopupDragoInfo>()->SetDragoFusionResult(Grown(), false, {dov});
                }};
const Stop gains{"PopupDragoEnchantInfo",
                 [] { Core::ui()->Popup<PopupDragoEnchantInfo>()->SetData(Grown()); }};
const Stop booster{"PopupDragoBooster", [] { Core::ui()->Popup<PopupDragoBooster>(); }};
const Stop soul{"PopupExtraction", [] { Core::ui()->Popup<PopupExtraction>()->SetData(Grown()); }};
const Stop manage{"PopupDragoManage", [] { Core::ui()->Popup<PopupDragoManage>()->SetInfo(10); }};
const Stop nest{"PopupDragoNest", [] { Core::ui()->Popup<PopupDragoNest>()->SetInfo(10); }};
const Stop fusion{"PopupDragoNest", [] { Core::ui()->Popup<PopupDragoNest>()->SetInfo(10, 1); }};
const Stop work{"PopupDragoResourceMint",
                [] { Core::ui()->Popup<PopupDragoResourceMint>()->SetInfo(10); }};

}  // namespace
}  // namespace ostravel
