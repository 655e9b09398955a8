#include "alliance/panel_ally_shrine.h"

#include "alliance/node_defense_bonus_info.h"
#include "alliance/popup_alliance.h"
#include "engine/data/mapper.h"
#include "field/shield_status.h"
#include "field/world_change.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyShrine, UI, lstShrine)
FIELDS(NodeAllianceShrine, Item, imgShrine, txtName, txtLocation, txtStatus, lstSiegeBonus,
       lstTerritoryBonus)

void PanelAllyShrine::Start() {
  EveryFixedFrame(Handler(this, &PanelAllyShrine::RefetchIfShieldChanged));
  // The alliance may win or lose a shrine
  WatchQuery(lstShrine->node(), [] { return APIService::AllianceShrineList(); },
             &PanelAllyShrine::OnList,
             {"s/shrine/siege", "s/shrine/siege/first", "s/shrine/siege/final"});
}

void PanelAllyShrine::RefetchIfShieldChanged() {
  for (auto& shrine : data)
    if (ShieldStatus::ConsumeChange(*shrine, ending)) return Refetch();
}

void PanelAllyShrine::OnList(const JSONObject& json) {
  data = ReadList<Ref<ShrineData>>(json["shrines"]);
  ending.IgnorePastEnds();
  lstShrine->Renew(data);
}

void NodeAllianceShrine::Start() {
  AddClick(node(), [this] {
    if (data->fo && WorldChange::Show(data->fo->loc)) Core::ui()->ClosePopup<PopupAlliance>();
  });
  EveryFixedFrame(Handler(this, &NodeAllianceShrine::ShowWhetherShielded));
}

// The protection may end while the page is open.
void NodeAllianceShrine::ShowWhetherShielded() {
  if (!data || !data->shield) return;
  auto clock = Data();
  const bool open = clock->GetRemainSec(data->shield->started) < 0 &&
                    clock->GetRemainSec(data->shield->ended) > 0;
  SetText(txtStatus, Common::GetI2Text(open ? "not in protect" : "in protect"));
  SetTextColor(txtStatus, open ? 0x951F19 : 0x1D4383);
}

void NodeAllianceShrine::Render() {
  if (!data) return;
  SetText(txtName, Common::GetI2Text("shrine_" + std::to_string(data->code)));
  if (data->fo) {
    SetImage(imgShrine, "Image/icon/icon_build/icon_" + std::to_string(data->fo->code));
    SetText(txtLocation, StringUtil::Loc2XY(data->fo->loc));
  }
  ShowWhetherShielded();
  lstSiegeBonus->Set(NodeDefenseBonusInfo::ToAbilities(data->siegeBonus));
  lstTerritoryBonus->Set(NodeDefenseBonusInfo::ToAbilities(data->territoryBonus));
}

}  // namespace ostravel
