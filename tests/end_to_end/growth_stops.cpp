// The tour's stops at treasures and mastery.
#include "end_to_end/tour.h"
#include "kingdom/obj_building.h"
#include "profile/popup_mastery.h"
#include "profile/popup_treasure.h"
#include "profile/popup_treasure_exchange.h"
#include "profile/popup_treasure_info.h"
#include "profile/popup_treasure_other.h"
#include "profile/popup_treasure_spec.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

Ref<ItemData> Crown() {
  auto crown = Make<ItemData>();
  crown->code = 10505001;
  crown->amount = 1;
  crown->level = 2;
  crown->skillLevel = {5, 5, 3, 1, 0};
  crown->piece = 120;
  return crown;
}

PopupMastery* Mastery() {
  auto mastery = Core::ui()->Popup<PopupMastery>();
  mastery->SetMastery(Data()->kingdom->_id);
  return mastery.get();
}

const Stop treasures{"PopupTreasure", [] { Core::ui()->Popup<PopupTreasure>(); }};
const Stop house{"PopupTreasureHouse", [] { CityWindow::Open("PopupTreasureHouse", 4); }};
const Stop card{"PopupTreasureInfo",
                [] { Core::ui()->Popup<PopupTreasureInfo>()->SetInfo(Crown()); }};
const Stop whole{"PopupTreasureSpec",
                 [] { Core::ui()->Popup<PopupTreasureSpec>()->SetInfo(Crown()); }};
const Stop exchange{"PopupTreasureExchange",
                    [] { Core::ui()->Popup<PopupTreasureExchange>()->SetInfo(Crown()); }};
const Stop other{
    "PopupTreasureOther",
    [] { Core::ui()->Popup<PopupTreasureOther>()->SetKingdomId("neighbour000000000001001"); }};
const Stop mastery{"PopupMastery", [] { Mastery(); }};
const Stop tree{"PanelMastery_12", [] {
                  Core::time()->Invoke(
                      Handler(Mastery(), [] { Core::ui()->Get<PopupMastery>()->OpenMastery(12); }),
                      0.5f);
                }};

}  // namespace
}  // namespace ostravel
