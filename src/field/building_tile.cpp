#include "field/building_tile.h"

#include "cards/node_alliance_flag.h"
#include "engine/data/mapper.h"
#include "field/popup_move_kingdom.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/worlds.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(BuildingTile, LabelTile, panel, labels, txtName, spineBuilding, imgTerritory)
FIELDS(AllyBuildingTile, BuildingTile, nodeFlag, imgWallFront, imgTimer, txtTime, barTime,
       objSpineBuild, objSpineDust, objServerImg, imgServerImg, txtServer)
FIELDS(BFBuildingTile, BuildingTile, imgWorldMark, txtWorld)
OPTIONAL(BuildingTile, spineTile)

// --- buildings of alliances and of battlefields

void BuildingTile::SetTile(const Ref<FieldObject>& fo) {
  LabelTile::SetTile(fo);
  data = Read<AllianceBuildingData>(fo->param);
}

bool BuildingTile::HasBuildingData() const { return data && (data->building || data->info); }

void BuildingTile::ShowPartsForBuildingSize() {
  idx = IsLarge() ? 0 : 1;
  for (int i = 0; i < panel.Count(); i++) {
    SetVisible(panel[i], i == idx);
    SetVisible(labels[i], i == idx);
    SetVisible(spineBuilding[i], i == idx);
  }
  imgTerritory->node()->SetPosition(IsLarge() ? Vec2{71, 71} : Vec2());
}

void BuildingTile::RenderTag() { ScaleTag(labels[idx], 1); }

void BuildingTile::ShowArea(const std::string& picture, Color color) {
  constexpr float kCell = 140.20834f;
  const float side = data && data->info ? float(data->info->territory) * kCell : 0;
  imgTerritory->SetSprite(Core::res()->Get<Sprite>("Image/img/" + picture));
  imgTerritory->SetColor(color);
  imgTerritory->draw_size = {side, side};
  showsArea = side > 0;
  SetVisible(imgTerritory, showsArea);
}

// The land of a small building is shown only while its menu is open.
void BuildingTile::ShowTerritoryIfLargeOrSelected() {
  IsLarge() || showsArea ? ShowTerritory() : HideTerritory();
}

void BuildingTile::HideTerritory() {
  if (!obj || !IsLarge()) SetVisible(imgTerritory, showsArea = false);
}

Ptr<SpineObject> BuildingTile::ShowBuildingState(const Ptr<SpineObject>& current,
                                                 const std::string& asset, bool flag) {
  return ShowState(current, asset, flag, IsLarge() ? Vec2{73.3f, -31} : Vec2{-0.8f, -91.2f});
}

// --- an alliance's

bool AllyBuildingTile::IsLarge() const { return obj->IsAllianceBuilding1(); }

bool AllyBuildingTile::IsOwn() const {
  const std::string& mine = Data()->kingdom->allianceId;
  return !mine.empty() && obj->occupied && obj->occupied->allianceId == mine;
}

void AllyBuildingTile::Render() {
  if (!HasBuildingData()) return;
  ShowPartsForBuildingSize();
  if (auto& building = data->building; building && building->alliance) {
    nodeFlag[idx]->Set(building->alliance);
    SetText(txtName[idx], building->alliance->tag);
    FitText(txtName[idx]);
  }
  SetSpineAnim();
  SetFX();
  RenderTag();
  ShowTerritoryIfLargeOrSelected();
  const bool war = Data()->IsInBF() && obj->occupied;
  SetVisible(objServerImg, war);
  if (!war) return;
  const int world = obj->occupied->worldId;
  const bool own = world == Data()->kingdom->worldId;
  SetImage(imgServerImg, own ? "icon30_battlemap_blue" : "icon30_battlemap_red");
  SetText(txtServer, std::to_string(world));
}

void AllyBuildingTile::SetSpineAnim() {
  const bool finished = !data->building || data->building->status != 0;
  spineBuilding[idx]->Load("building", "fo_" + std::to_string(obj->code) + (IsOwn() ? "_1" : "_2"),
                           1, "default");
  spineBuilding[idx]->Play(finished ? "building_fin" : "building");
}

void AllyBuildingTile::SetFX() {
  const bool builds = data->building && data->building->status == 0;
  for (auto* shown : {&imgWallFront, &imgTimer, &objSpineDust}) SetVisible((*shown)[idx], builds);
  SetVisible(objSpineBuild[idx], builds);
  if (builds) {
    totalTime = data->building->buildTask ? float(data->building->buildTask->time) : 0;
    objSpineBuild[idx]->PlayAnimation("animation", true);
    UpdateTime();
  }
  spineFire = ShowBuildingState(spineFire, "fire", obj->fireType > 1);
}

void AllyBuildingTile::Start() {
  EveryFixedFrame(Handler(this, [this] {
    if (data && node()->ActiveInTree()) UpdateTime();
  }));
}

void AllyBuildingTile::UpdateTime() {
  if (!data->building || data->building->status != 0 || !data->building->buildTask) return;
  const int64_t left = Data()->GetRemainSec(data->building->buildTask->expectedEnded);
  if (left < 0) return;
  for (auto& bar : barTime)
    bar->SetValue(totalTime > 0 ? (totalTime - float(left)) / totalTime : 0);
  for (auto& time : txtTime) SetText(time, Common::ConvertSecToTimeString(left));
}

void AllyBuildingTile::ShowTerritory() {
  ShowArea(IsOwn() ? "img_alliance_zone" : "img_alliance_enemy_zone", {});
}

// --- a battlefield's

bool BFBuildingTile::IsLarge() const { return obj->IsBFBuilding1(); }

// While the player looks for a new place, all occupied land is shown.
void BFBuildingTile::SetTile(const Ref<FieldObject>& fo) {
  BuildingTile::SetTile(fo);
  if (auto move = Core::ui()->Get<PopupMoveKingdom>()) move->goArea->RefetchAllianceTerritory();
}

BFBuildingTile::Holder BFBuildingTile::GetHolder() const {
  const int world = obj->GetSiegeWorld();
  if (!world) return Holder::kNobody;
  return world == Data()->kingdom->worldId ? Holder::kOwn : Holder::kOther;
}

void BFBuildingTile::Render() {
  if (!HasBuildingData()) return;
  ShowPartsForBuildingSize();
  const Holder holder = GetHolder();
  const bool own = holder == Holder::kOwn, held = holder != Holder::kNobody;
  SetText(txtName[idx], obj->name());
  SetTextColor(txtName[idx], !held ? 0xFFFFFF : own ? 0x00B2FC : 0xF55C26);
  FitText(txtName[idx]);
  SetVisible(imgWorldMark[idx], held);
  if (held) {
    SetImage(imgWorldMark[idx], Worlds::OwnOrForeignEmblem(obj->GetSiegeWorld()));
    SetText(txtWorld[idx], std::to_string(obj->GetSiegeWorld()));
  }
  SetSpineAnim();
  RenderTag();
  ShowTerritoryIfLargeOrSelected();
}

void BFBuildingTile::SetSpineAnim() {
  static const char* looks[2][3] = {{"empty", "center_continent_1", "center_continent_2"},
                                    {"empty", "building_alliance", "building_enemy"}};
  spineBuilding[idx]->Load("building", "fo_" + std::to_string(obj->code), 1, "default");
  spineBuilding[idx]->Play(looks[idx][int(GetHolder())]);
}

void BFBuildingTile::ShowTerritory() {
  const Holder holder = GetHolder();
  if (holder == Holder::kNobody) return ShowArea("img_shrine_zone", {});
  ShowArea("img_shrine_protect", Color::Rgb(holder == Holder::kOwn ? 0x001EFF : 0xED1C24));
}

}  // namespace ostravel
