#include "alliance/popup_alliance_building_info.h"

#include <algorithm>

#include "alliance/pages.h"
#include "alliance/panel_ally_building.h"
#include "contest/node_defense_bonus_info.h"
#include "engine/data/mapper.h"
#include "march/node_ally_troop.h"
#include "net/api_service.h"
#include "profile/node_profile_img.h"
#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "state/alliance_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupAllianceBuildingInfo, BackPopup, popupBase, objTapLine, panels, txtTitle, imgBuilding,
       txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit, lstTroops, lstTerritoryBonus,
       txtTroops, barTroops, imgLeader, btnTip)

using Status = Consts::AllianceBuildingStatus;

namespace {

constexpr int kInfo = 0, kGarrison = 1;
constexpr int kHolds = 1, kHoldsToo = 4;  // troops that stand there; others are on their way

}  // namespace

void PopupAllianceBuildingInfo::Start() {
  // Also when it was refused, or nobody knows: who stands there tells.
  for (const char* path : {"/alliance/shrine/support/setleader", "/alliance/shrine/support/return"})
    Listen(path, &PopupAllianceBuildingInfo::OnChanged);
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupAllianceBuildingInfo::ChangeTab));
  SetVisible(objTapLine, false);
  SetVisible(popupBase->objTab[kGarrison], false);
  AddClick(btnTip, [this] {
    AllianceSite::Explain(btnTip, data,
                          data ? "Image/icon/icon_build/icon_" + std::to_string(data->code) : "");
  });
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  OnTab(kInfo);
  EveryFixedFrame(Handler(this, [this] {
    if (data && popupBase->GetSelectTabIdx() == kInfo) RenderStatus();
  }));
}

void PopupAllianceBuildingInfo::ChangeTab() { OnTab(popupBase->GetSelectTabIdx()); }

void PopupAllianceBuildingInfo::OnTab(int tab) {
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  if (tab == kGarrison) return AskForTroops(panels[tab]);
  Ask(
      panels[tab], [this] { APIService::FieldBuildingInfo(fo->_id); },
      &PopupAllianceBuildingInfo::OnInfo);
}

void PopupAllianceBuildingInfo::AskForTroops(const Ptr<Node>& area) {
  Ask(
      area, [this] { APIService::FieldBuildingSupports(fo->_id); },
      &PopupAllianceBuildingInfo::OnTroops);
}

void PopupAllianceBuildingInfo::OnInfo(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  data = Read<AllianceBuildingData>(json["building"]);
  Render();
}

void PopupAllianceBuildingInfo::OnTroops(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  memberLevel = json["memberLevel"].Int();
  troopsData = ReadList<Ref<RallyTroopsData>>(json["troops"]);
  maxTroops = json["maxTroops"].Int();
  Render();
}

void PopupAllianceBuildingInfo::Render() {
  popupBase->GetSelectTabIdx() == kGarrison ? RenderTroops() : RenderInfo();
}

bool PopupAllianceBuildingInfo::IsOurs() const {
  const std::string& mine = DataManager::instance->kingdom->allianceId;
  return !mine.empty() && fo->occupied && fo->occupied->allianceId == mine;
}

// --- the building

void PopupAllianceBuildingInfo::RenderInfo() {
  if (!data) return;
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  SetText(txtLocation,
          "X:" + std::to_string(fo->loc.Get(1)) + "\tY:" + std::to_string(fo->loc.Get(2)));
  if (data->info) {
    SetText(txtTroopsLimit, Common::ConvertCommaNumber(data->info->troops));
    lstTerritoryBonus->Set(AllianceSite::Bonuses(*data->info));
  }
  const bool ours = IsOurs();
  SetVisible(popupBase->objTab[kGarrison], ours);
  if (data->building && data->building->alliance)
    SetText(txtSiegeAlliance, data->building->alliance->tag);
  const bool builds = data->building && data->building->status == Status::building;
  SetImage(imgBuilding, "Image/Icon/icon_build/icon_" + std::to_string(fo->code) +
                            (ours ? "_1" : "_2") + (builds ? "_build" : ""));
  RenderStatus();
}

// While it is repaired, it gains a point a second.
void PopupAllianceBuildingInfo::RenderStatus() {
  if (!data->building) return;
  auto& building = *data->building;
  if (building.status == Status::building)
    return SetText(txtStatus, Common::GetI2Text("alliance_building_construction"));
  int64_t durability = building.durability;
  if (building.status == Status::repair) {
    durability += DataManager::instance->GetElapseSec(building.lastRepaired);
    if (durability >= building.maxDurability) {
      durability = building.durability = building.maxDurability;
      building.status = Status::normal;
    }
  }
  SetText(txtStatus,
          Common::GetI2Text("alliance_building_status_" + std::to_string(building.status)) + " [" +
              Common::ConvertCommaNumber(durability) + "/" +
              Common::ConvertCommaNumber(building.maxDurability) + "]");
}

// --- who holds it

void PopupAllianceBuildingInfo::RenderTroops() {
  imgLeader->node()->SetParent(panels[kGarrison].get());  // the row that it marked may go
  SetVisible(imgLeader, false);
  lstTroops->Set(troopsData);
  const bool leads = memberLevel >= Consts::MemberRank::rank_4;
  int64_t total = 0;
  for (int i = 0; i < troopsData.Count(); i++) {
    auto& one = troopsData[i];
    auto row = lstTroops->Get<NodeAllyTroop>(i);
    row->SetFoId(fo->_id);
    row->SetWithdraw(leads || DataManager::instance->IsMyKingdom(one->kingdomId));
    row->SetLeader(i > 0 && leads && one->status == kHolds);
    if (one->status != kHolds && one->status != kHoldsToo) continue;
    for (auto& troop : one->troops) total += troop->amount;
  }
  if (!troopsData.empty()) {
    imgLeader->node()->SetParent(lstTroops->Get<NodeAllyTroop>(0)->nodeProfileImg->node());
    imgLeader->node()->SetPosition(Vec2{18.5f, 36});
    SetVisible(imgLeader, true);
  }
  SetText(txtTroops, "<color=#60E3FF>" + Common::ConvertCommaNumber(total) + "</color> / " +
                         Common::ConvertCommaNumber(maxTroops));
  barTroops->SetValue(maxTroops > 0 ? std::clamp(float(total) / float(maxTroops), 0.f, 1.f) : 0);
}

}  // namespace ostravel
