// The tour's stops at lands.
#include "chain/land_actions.h"
#include "chain/popup_dev_point.h"
#include "chain/popup_land_info.h"
#include "chain/popup_land_mode.h"
#include "chain/popup_pick_color.h"
#include "end_to_end/tour.h"
#include "field/popup_world_map.h"
#include "profile/popup_kingdom_profile.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// A land with the longest possible texts.
Ref<LandInfoData> Large() {
  auto land = Make<LandInfoData>();
  land->landId = 132897;
  land->landName = "Willowhollow";
  auto& known = *land->attributes;
  known.devRank = 9;
  known.devPoint = 123456;
  known.profile->comment = "WWWWWWWWWWWWWWW";
  known.profile->color = 0xF93822;
  for (auto& stats : {known.stats, known.storage}) {
    stats->token = 123.4567f;
    stats->osva = 12345.67f;
    stats->resources = 999999999999;
    stats->resource = {888888888, 888888888, 888888888, 888888888};
  }
  return land;
}

const Stop card{"PopupLandInfo", [] { Core::ui()->Popup<PopupLandInfo>()->SetData(Large()); }};
const Stop deeds{"PopupDevPoint", [] { Core::ui()->Popup<PopupDevPoint>()->SetData(Large()); }};
const Stop flag{"PopupPickColor",
                [] { Core::ui()->Popup<PopupPickColor>()->SetData(Large(), {}); }};
const Stop main{"PopupSetMainLand",
                [] { Core::ui()->Popup<PopupSetMainLand>()->SetMainLand(100000); }},
    no_main{"PopupSetMainLand", [] { Core::ui()->Popup<PopupSetMainLand>()->CancelMainLand(); }};
const Stop alone{"PopupLandMode", [] { Core::ui()->Popup<PopupLandMode>()->SetInfo(129, 128); }};
const Stop own{"PopupKingdomProfile",
               [] { Core::ui()->Popup<PopupKingdomProfile>()->SetFirstTabToUseDeeds(); }};
const Stop world{"PopupWorldMap", [] {
                   auto map = Core::ui()->Popup<PopupWorldMap>();
                   map->shows = {1, 1, 1, 1};
                 }};

}  // namespace
}  // namespace ostravel
