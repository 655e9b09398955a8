#include "field/popup_move_kingdom.h"

#include <cmath>
#include <utility>

#include "engine/data/mapper.h"
#include "engine/draw/ahead.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/layers.h"
#include "field/typed_place.h"
#include "net/api_alliance_work.h"
#include "net/api_kingdom.h"
#include "net/api_shrines.h"
#include "net/api_war.h"
#include "net/api_worlds.h"
#include "profile/popup_skill_info.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/spine_object.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelMove, UI, imgTiles)
FIELDS(PopupMoveKingdom, Over, goArea, btnBack, btnGo, btnTeleport, goHint, txtPosX, txtPosY,
       spineTile)

namespace {

constexpr Color kAllowed{0, 1, 0, 0.4f}, kRefused{1, 0, 0, 0.4f};

}  // namespace

// --- free places

void PanelMove::Start() {
  Grid::OnCenterChanged.Add(Handler(this, &PanelMove::OnCenterChanged));
  EveryFixedFrame(Handler(this, &PanelMove::OnCenterChanged));
  // The alliance's land may change while the player looks for a place.
  for (const char* news : {"s/shrine/siege", "s/shrine/siege/first", "s/alliance/building/update",
                           "s/alliance/build/destroyed"})
    Listen(news, &PanelMove::RefetchAllianceTerritory);
  opened = Grid::center;
  awaitsShrines = !Worlds::IsCastleOut();
  FetchAllianceTerritory(waits);
}

void PanelMove::FetchAllianceTerritory(const Ptr<Node>& spinnerArea) {
  auto data = Data();
  if (Worlds::IsCastleOut())
    return Query(spinnerArea, APIService::BFBuildingList, &PanelMove::OnTerritoryBuildings, 1);
  if (data->kingdom->allianceId.empty()) return;
  Query(spinnerArea, APIService::AllianceShrineList, &PanelMove::OnTerritoryShrines, 1);
  Query(spinnerArea, APIService::AllianceBuildingList, &PanelMove::OnTerritoryBuildings, 1);
}

void PanelMove::OnTerritoryShrines(const JSONObject& json) {
  shrineDatas = ReadList<Ref<ShrineData>>(json["shrines"]);
  awaitsShrines = false;
  ShowTerritory();
}

void PanelMove::OnTerritoryBuildings(const JSONObject& json) {
  buildingDatas = ReadList<Ref<AllianceBuildingData>>(json["buildings"]);
  awaitsBuildings = false;
  ShowTerritory();
}

void PanelMove::OnCenterChanged() {
  last = Grid::center;
  node()->SetPosition(Grid::GetPos(last));
  const int x = int(last.x), y = int(last.y);
  for (int i = 0; i < imgTiles.Count(); ++i) Check(imgTiles[i], x + i % 2, y + i / 2);
}

void PanelMove::Check(const Ptr<Image>& image, int x, int y) {
  SetColor(image, IsAllowed(x, y) ? kAllowed : kRefused);
}

bool PanelMove::IsAllowed(int x, int y) const {
  if (!Grid::IsOnMap(x, y) || Grid::GetMap(x, y)->code != 0) return false;
  return !IsOutOfRange() && (!IsAllianceTeleport || IsInTerritory(x, y));
}

bool PanelMove::IsOutOfRange() const {
  const Vec2 way = Data()->kingdom->GetLoc() - Grid::center;
  return limitDistance > 0 && std::ceil(way.Length()) > float(limitDistance);
}

std::vector<PanelMove::Land> PanelMove::AllianceTerritory() const {
  constexpr int kShrine = 24;
  std::vector<Land> all;
  for (auto& shrine : shrineDatas) {
    if (!shrine->fo) continue;
    const int x = shrine->fo->loc.Get(1), y = shrine->fo->loc.Get(2);
    all.push_back({x - kShrine, y - kShrine, 2 * kShrine});
  }
  using Fo = Consts::FoCode;
  for (auto& each : buildingDatas) {
    if (!each->building || !each->info) continue;
    const auto& building = *each->building;
    const bool stands = Fo::IsAllianceBuilding(building.code) &&
                        building.status != Consts::AllianceBuildingStatus::building;
    if (!stands && !Fo::IsBFBuilding1(building.code)) continue;
    if (building.loc.Get(0) != Data()->kingdom->loc.Get(0)) continue;
    const int half = each->info->territory / 2;
    all.push_back({building.loc.Get(1) - half + 1, building.loc.Get(2) - half + 1, 2 * half});
  }
  return all;
}

bool PanelMove::IsInTerritory(int x, int y) const {
  const auto all = AllianceTerritory();
  return std::any_of(all.begin(), all.end(), [&](const Land& land) { return land.Has(x, y); });
}

// With the item for alliance land, moves the view to the nearest such land. Once, when all of it is
// known, and only if the player hasn't moved the map. Without any land, no place is green.
void PanelMove::ShowTerritory() {
  const Vec2 here = Grid::center;
  if (awaitsShrines || awaitsBuildings || !IsAllianceTeleport) return;
  const auto all = AllianceTerritory();
  if (all.empty()) {
    Core::ui()->AddErrorToast("no_alliance_land");
    return Core::ui()->HidePopup<PopupMoveKingdom>();
  }
  const bool again = std::exchange(isLed, true);
  if (again || here != opened || IsInTerritory(int(here.x), int(here.y))) return;
  auto way = [&](const Land& land) { return (land.Middle() - here).Length(); };
  const auto nearest = std::min_element(
      all.begin(), all.end(), [&](auto& one, auto& other) { return way(one) < way(other); });
  auto map = FieldControl::instance;
  if (map) map->SetGrid(nearest->Middle());
}

bool PanelMove::IsMovable() const {
  return std::none_of(imgTiles.begin(), imgTiles.end(),
                      [](const auto& tile) { return tile->color().r > 0.5f; });
}

// --- the overlay

void PopupMoveKingdom::SetTeleportType(int level) {
  teleportLevel = level;
  if (level <= 0) return;
  goArea->IsAllianceTeleport = false;
  if (auto skill = Table::GetASkillInfo(Consts::A_SkillCode::teleport, level))
    goArea->SetLimitDistance(int(skill->ability_value_1));
}

void PopupMoveKingdom::SetAllianceTeleport() {
  teleportLevel = ALLIANCE;
  goArea->IsAllianceTeleport = true;
  goArea->SetLimitDistance(0);
  // a player who was removed from the alliance has no land there
  Listen("s/alliance/own", &PopupMoveKingdom::Hide);
}

void PopupMoveKingdom::Start() {
  if (auto menu = FieldMenu::instance) menu->Hide();
  ahead::PinVisiblePictures();  // keeps the main screen's pictures
  page = Find<UIPage>();
  if (page) page->SetVisible(false);
  if (auto map = FieldControl::instance) goArea->node()->SetParent(map->node());
  goArea->node()->SetScale(1);
  goArea->waits = goHint;
  auto* place = node()->GetOrAdd<TypedPlace>();
  place->Init(txtPosX, txtPosY);
  AddClick(btnGo, Handler(place, &TypedPlace::Go));
  AddClick(btnBack, [this] { Hide(); });
  AddClick(btnTeleport, &PopupMoveKingdom::Teleport);
  auto* ghost = spineTile->node()->GetOrAdd<WorldFigure>();
  ghost->sorting_layer = layers::kMenu;
  ghost->sorting_order = 1;
  ghost->SetColor({1, 1, 1, 0.75f});
  const int level = Data()->kingdom->level;
  spineTile->Load("building", Core::res()->GetKingdomAniName(level), 1, "default");
  spineTile->Play("action");
}

void PopupMoveKingdom::OnDestroy() {
  Over::OnDestroy();
  if (goArea) goArea->node()->Destroy();
  if (page) page->SetVisible(true);
}

void PopupMoveKingdom::Teleport() {
  if (IsTapStale()) return;
  const bool banned = Data()->HaveBuff(Consts::AbilityCode::ban_teleport);
  if (teleportLevel == 0 && banned) return Core::ui()->AddErrorToast("teleport_in_banteleport");
  // Marching troops couldn't return to another world, so the player must wait for them.
  if (!Data()->fieldTasks.empty()) return Core::ui()->AddErrorToast("teleport_in_march");
  if (goArea->IsOutOfRange())
    return Core::ui()->AddError(Common::GetI2Text(
        "teleport_reach",
        Common::GetI2Text("distance", Common::ConvertCommaNumber(goArea->limitDistance))));
  if (!goArea->IsMovable()) return Core::ui()->AddErrorToast("cant_move");
  AskPlayer(Common::GetI2Text("TELEPORT"), Common::GetI2Text("confirm_teleport"),
            Handler(this, &PopupMoveKingdom::Send));
}

// The place may have been taken while the dialog was open.
void PopupMoveKingdom::Send() {
  goArea->OnCenterChanged();
  if (!goArea->IsMovable()) return Core::ui()->AddErrorToast("cant_move");
  const int x = int(Grid::center.x), y = int(Grid::center.y);
  Mutate([&] { return APIService::Teleport(x, y, teleportLevel); }, &PopupMoveKingdom::OnTeleport,
         &PopupMoveKingdom::Hide);
}

void PopupMoveKingdom::OnTeleport() {
  if (teleportLevel > 0 && teleportLevel < ALLIANCE)
    if (auto words = Core::ui()->Over<PopupSkillCutIn>())
      words->SetInfo(Consts::A_SkillCode::teleport, teleportLevel);
  Core::sound()->Effect("osv_effect_teleport");
  Hide();
}

}  // namespace ostravel
