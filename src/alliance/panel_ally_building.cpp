#include "alliance/panel_ally_building.h"

#include "alliance/popup_alliance.h"
#include "alliance/popup_build_alliance_building.h"
#include "cards/node_alliance_flag.h"
#include "engine/data/mapper.h"
#include "field/world_change.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyBuilding, UI, txtTitle, nodeFlag, btnNotice, lstBuilding, txtRes)
FIELDS(NodeAllianceBuilding, Item, txtName, btnTip, panelInfo, btnDestory, imgInfoBuilding,
       txtLocation, txtStatus, panelBuild, imgBuildBuilding, panelResources, imgResources,
       txtResources, btnBuild, objSpineBuild, barTime, txtTime)

using Status = Consts::AllianceBuildingStatus;

namespace {

std::string TextForCode(const char* keyPrefix, int code) {
  return Common::GetI2Text(keyPrefix + std::to_string(code));
}

List<std::pair<int, int>> Price(const AllianceBuildingData_Info& info) {
  return {{info.need_code_1, info.need_value_1},
          {info.need_code_2, info.need_value_2},
          {info.need_code_3, info.need_value_3},
          {info.need_code_4, info.need_value_4}};
}

}  // namespace

List<Ref<Abilities>> AllianceSite::Bonuses(const AllianceBuildingData_Info& info) {
  List<Ref<Abilities>> list;
  auto add = [&](int code, int type, float value) {
    if (code <= 0) return;
    list.Add(Make<Abilities>());
    list.back()->code = code;
    list.back()->type = type;
    list.back()->value = value;
  };
  add(info.buff_1, info.buff_type_1, info.buff_value_1);
  add(info.buff_2, info.buff_type_2, info.buff_value_2);
  add(info.buff_3, info.buff_type_3, info.buff_value_3);
  return list;
}

void AllianceSite::ShowBonusTooltip(const Ptr<Node>& beside, const Ref<AllianceBuildingData>& data,
                                    const std::string& icon) {
  if (!data || !data->info) return;
  List<std::string> lines{TextForCode("alliance_building_desc_", data->code)};
  for (auto& bonus : Bonuses(*data->info))
    lines.Add(Core::res()->GetAbilityName(bonus->code) +
              Core::res()->GetAbilityDesc(bonus->type, bonus->value, bonus->code));
  Core::ui()->Tooltip(beside, TextForCode("fo_", data->code), icon, lines);
}

void PanelAllyBuilding::Start() {
  // the player's rank may have changed
  ListenSuccess("/alliance/info/my", &PanelAllyBuilding::Render);
  SetText(txtTitle, Common::GetI2Text("alliance_resources"));
  AddClick(btnNotice, [this] {
    Core::ui()->TooltipDesc(btnNotice, Common::GetI2Text("alliance_building_resource"));
  });
  WatchQuery(node(), [] { return APIService::AllianceBuildingList(); }, &PanelAllyBuilding::OnList,
             {"s/alliance/building/update", "s/alliance/build/destroyed"});
}

void PanelAllyBuilding::OnList(const JSONObject& json) {
  data = ReadList<Ref<AllianceBuildingData>>(json["buildings"]);
  resources = ReadList<int>(json["alliance_resources"]);
  Render();
}

void PanelAllyBuilding::Render() {
  if (auto own = SessionState<AllianceState>()->myAllianceInfo) nodeFlag->Set(own);
  lstBuilding->Renew(data);
  for (int i = 0; i < txtRes.Count(); i++)
    SetText(txtRes[i], Common::ConvertResourceToString(resources.Get(i)));
}

// --- one building

void NodeAllianceBuilding::Start() {
  AddClick(btnTip, [this] {
    AllianceSite::ShowBonusTooltip(btnTip, data, "Image/icon/icon100_alliance_buillding");
  });
  AddClick(btnBuild, &NodeAllianceBuilding::OnClickBuild);
  AddClick(btnDestory, &NodeAllianceBuilding::OnClickDestory);
  AddClick(Ptr<Node>(txtLocation->node()->parent()), &NodeAllianceBuilding::OnClickLocation);
  AddClick(imgInfoBuilding->node(), &NodeAllianceBuilding::OnClickLocation);
  EveryFixedFrame(Handler(this, &NodeAllianceBuilding::UpdateProgress));
}

void NodeAllianceBuilding::SetData(const Ref<Record>& record) {
  data = record.As<AllianceBuildingData>();
  const bool builds = data->building && data->building->buildTask;
  if (builds) totalTime = float(data->building->buildTask->time);
  SetVisible(barTime, builds);
  Render();
}

void NodeAllianceBuilding::Render() {
  if (!data) return;
  SetText(txtName, TextForCode("fo_", data->code));
  SetVisible(panelInfo, bool(data->building));
  SetVisible(panelBuild, !data->building);
  data->building ? ShowBuilding() : ShowPictureAndPrice();
  UpdateProgress();
}

void NodeAllianceBuilding::ShowBuilding() {
  auto& building = *data->building;
  const bool builds = building.status == Status::building;
  SetText(txtLocation,
          "X:" + std::to_string(building.loc.Get(1)) + " Y:" + std::to_string(building.loc.Get(2)));
  SetText(txtStatus, TextForCode("alliance_building_status_", building.status));
  SetTextColor(txtStatus, builds                               ? 0x2B5F18
                          : building.status == Status::in_fire ? 0x951F19
                                                               : 0x1D4383);
  auto own = SessionState<AllianceState>()->myAllianceInfo;
  SetVisible(btnDestory, own && own->my && own->my->rank == Consts::MemberRank::rank_leader);
  SetVisible(objSpineBuild, builds);
  if (builds) objSpineBuild->PlayAnimation("work", true);
  SetImage(imgInfoBuilding, "Image/Icon/icon_build/icon_" + std::to_string(building.code) + "_1" +
                                (builds ? "_build" : ""));
}

void NodeAllianceBuilding::ShowPictureAndPrice() {
  if (!data->info) return;
  SetImage(imgBuildBuilding, Core::res()->GetUIBuildingSpr(data->info->code, -1));
  const auto needs = Price(*data->info);
  for (int i = 0; i < needs.Count() && i < panelResources.Count(); i++) {
    const auto [code, amount] = needs[i];
    if (amount <= 0) continue;
    SetVisible(panelResources[i], true);
    SetImage(imgResources[i], Core::res()->GetResourceSpr(code));
    SetText(txtResources[i], Common::ConvertResourceToString(amount));
  }
}

void NodeAllianceBuilding::UpdateProgress() {
  if (!data || !data->building || !data->building->buildTask) return;
  const auto left = Data()->GetRemainSec(data->building->buildTask->expectedEnded);
  if (left < 0) return;
  barTime->SetValue(totalTime > 0 ? (totalTime - float(left)) / totalTime : 0);
  SetText(txtTime, Common::ConvertSecToTimeString(left));
}

void NodeAllianceBuilding::OnClickBuild() {
  if (!SessionState<AllianceState>()->AllowsOrRankUnknown(Consts::MemberRank::rank_4))
    return Core::ui()->AddErrorToast("no_alliance_auth");
  if (Worlds::IsCastleOut()) return Core::ui()->AddErrorToast("at_war");
  if (GameSceneManager::GetCurrentScene() != GameSceneManager::SCENE_IDX::field)
    return TellPlayer("", Common::GetI2Text("alert_alliance_building"));
  auto* page = node()->HereOrAbove<PanelAllyBuilding>();
  if (!page || !data->info) return;
  const auto needs = Price(*data->info);
  for (int i = 0; i < needs.Count(); i++)
    if (page->AllyResources().Get(i) < needs[i].second)
      return TellPlayer("", Common::GetI2Text("alert_insufficient_alliance_resources"));
  const auto site = data;  // the row may be reused
  Core::ui()->HidePopup<PopupAlliance>();
  GameSceneManager::Go("Field", Handler::Detached([site] {
                         if (auto overlay = Core::ui()->Over<PopupBuildAllianceBuilding>())
                           overlay->SetInfo(site);
                       }),
                       {});
}

void NodeAllianceBuilding::OnClickDestory() {
  if (!data->building) return;
  auto destroy = [this, id = data->building->_id] {
    Mutate([id] { return APIService::AllianceBuildingDestroy(id); },
           &NodeAllianceBuilding::CloseAllianceWindow, &NodeAllianceBuilding::CloseAllianceWindow);
  };
  AskPlayer("", Common::GetI2Text("demolish_msg"), Handler(this, destroy));
}

void NodeAllianceBuilding::CloseAllianceWindow() { Core::ui()->HidePopup<PopupAlliance>(); }

void NodeAllianceBuilding::OnClickLocation() {
  if (data->building && WorldChange::Show(data->building->loc))
    Core::ui()->ClosePopup<PopupAlliance>();
}

}  // namespace ostravel
