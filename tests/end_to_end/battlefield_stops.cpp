// The tour's stops at battlefields and sites of the war.
#include "contest/popup_battle_field_dashboard.h"
#include "contest/popup_battle_field_enter.h"
#include "contest/popup_bf_alliance_building_info.h"
#include "contest/popup_cvc_shrine_info.h"
#include "end_to_end/tour.h"
#include "net/api_worlds.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr int kField = 10101, kWar = 100001;

Ref<FieldObject> At(int code, int world, int x, int y) {
  auto site = Make<FieldObject>();
  site->code = code;
  site->loc = {world, x, y};
  site->_id = "fo-" + std::to_string(world) + "-" + std::to_string(x) + "-" + std::to_string(y);
  return site;
}

const Stop days{"PopupBattleFieldDashboard",
                [] { Core::ui()->Popup<PopupBattleFieldDashboard>(); }};
const Stop score{"PopupBattleFieldEnter",
                 [] { Core::ui()->Popup<PopupBattleFieldEnter>()->SetBFworldId(kField); }};
const Stop rules{"PopupBattleFieldInfo", [] { Core::ui()->Popup<PopupBattleFieldInfo>(); }};
const Stop building{"PopupBFAllianceBuildingInfo", [] {
                      // the server creates the map on first use
                      APIService::WorldmapObjects(kField);
                      Core::ui()->Popup<PopupBFAllianceBuildingInfo>()->SetInfo(
                          At(Consts::FoCode::bf_shrine_1, kField, 512, 512));
                    }};
const Stop temple{"PopupCVCShrineInfo", [] {
                    Core::ui()->Popup<PopupCVCShrineInfo>()->SetInfo(
                        At(Consts::FoCode::cvc_ancient_temple, kWar, 1000, 1010));
                  }};

}  // namespace
}  // namespace ostravel
