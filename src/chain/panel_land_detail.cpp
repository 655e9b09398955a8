#include "chain/panel_land_detail.h"

#include "chain/outside_pages.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "net/api_land.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"

namespace ostravel {

FIELDS(PanelLandDetail, UI, btnLeft, btnRight, btnUp, btnDown, panelLandInfo, panelArea)
FIELDS(PanelLandOwnerInfo, UI, imgLand, txtDevPoint, txtLandLevel, txtLandId, lstAttributes,
       txtUnclaimedResource, txtUnclaimedOsva, txtUnclaimedDai, txtClaimedOsva, txtClaimedDai,
       nodeUnclaimedOsva, nodeUnclaimedDai, txtUnclaimedNone, nodeClaimedOsva, nodeClaimedDai,
       txtClaimedNone, goKnown, btnGoLandPortal)

// --- on the map

void PanelLandDetail::Start() {
  if (auto menu = FieldMenu::instance) menu->Hide();
  page = Find<UIPage>();
  if (page) page->SetVisible(false);
  AddClick(btnLeft, [this] { Move(-1, 0); });
  AddClick(btnRight, [this] { Move(1, 0); });
  AddClick(btnUp, [this] { Move(0, 1); });
  AddClick(btnDown, [this] { Move(0, -1); });
}

void PanelLandDetail::OnDestroy() {
  UI::OnDestroy();
  if (page) page->SetVisible(true);
}

void PanelLandDetail::Show(int x, int y) {
  gx = x, gy = y;
  zoom = Grid::zoom, from = Grid::pos;
  Move(0, 0);
}

bool PanelLandDetail::IsStillAtFirstPlot() const {
  const Vec2 start = Grid::GetGrid(from.xy()) / float(Grid::LW);
  return int(start.x) == gx && int(start.y) == gy &&
         Grid::center == Grid::GetGrid(PlotCenter().xy());
}

void PanelLandDetail::RestoreZoom(bool alsoView) {
  auto field = FieldControl::instance;
  if (!field || zoom == 0) return;
  const Vec3 place = alsoView ? from : Grid::pos;
  field->SetZoom({}, Grid::zoom, zoom, true);
  field->LookAt(place);
  Grid::RenderTiles();
}

Vec3 PanelLandDetail::PlotCenter() const {
  const Vec2 middle = Grid::GetPos(gx * Grid::LW + Grid::LW / 2, gy * Grid::LH + Grid::LH / 2);
  return Vec3(middle - Vec2{Grid::GW, Grid::GH} / 2);
}

void PanelLandDetail::Move(int dx, int dy) {
  const int x = gx + dx, y = gy + dy;
  if (!Lands::IsValid(x, y)) return;
  gx = x, gy = y;
  panelLandInfo->Show(x, y);
  if (auto field = FieldControl::instance) {
    field->SetZoom({}, Grid::zoom, ZOOM, true);
    field->LookAt(PlotCenter());
    Grid::RenderTiles();  // the plot was in the middle already, but at another zoom
  }
  panelArea->Render();
}

// --- the card of the land's owner

void PanelLandOwnerInfo::Start() {
  AddClick(btnGoLandPortal,
           [this] { OutsidePages::Open("land_page", std::to_string(Lands::IdOf(gx, gy))); });
  SetVisible(btnGoLandPortal, OutsidePages::Has("land_page"));
}

void PanelLandOwnerInfo::Show(int x, int y) {
  constexpr float kOfAnother = 0.25f;
  gx = x, gy = y;
  SetText(txtLandId, Lands::Number(Lands::IdOf(x, y)));
  if (land && land->landId != Lands::IdOf(x, y)) goKnown->Get<Group>()->SetAlpha(kOfAnother);
  Load();
}

void PanelLandOwnerInfo::Load() {
  Query(
      nullptr, [id = Lands::IdOf(gx, gy)] { return APIService::LandInfo(id); },
      &PanelLandOwnerInfo::ShowOwnerAndRefetchLater);
}

void PanelLandOwnerInfo::ShowOwnerAndRefetchLater(const JSONObject& json) {
  land = Read<LandInfoData>(json["land"]);
  Render();
  goKnown->Get<Group>()->SetAlpha(1);
  // Polls, since the owner may change the plot meanwhile.
  constexpr float kAgain = 4;
  const Handler again(this, &PanelLandOwnerInfo::Load);
  Core::time()->ClearInvoke(again);
  Core::time()->Invoke(again, kAgain);
}

void PanelLandOwnerInfo::Render() {
  if (!land) return;
  auto& known = *land->attributes;
  SetImage(imgLand, Lands::Picture(known.devRank));
  SetText(txtDevPoint, std::to_string(known.devPoint));
  SetText(txtLandLevel, std::to_string(known.devRank));
  SetText(txtLandId, Lands::Number(land->landId));
  lstAttributes->Renew(Values(List<std::string>{
      Lands::OwnerLine(*land), Lands::Line("land_attr_comment", known.profile->comment)}));
  SetText(txtUnclaimedResource, Common::ConvertResourceToString(int64_t(known.storage->resources)));
  auto show = [](const LandStats& stats, const Ptr<Node>& osva, const Ptr<Text>& osvaText,
                 const Ptr<Node>& dai, const Ptr<Text>& daiText, const Ptr<Node>& none) {
    SetVisible(osva, stats.osva > 0);
    SetText(osvaText, Lands::OsvaText(stats.osva, false));
    SetVisible(dai, stats.token > 0);
    SetText(daiText, FormatValue(stats.token, "0.0000"));
    SetVisible(none, stats.osva <= 0 && stats.token <= 0);
  };
  show(*known.storage, nodeUnclaimedOsva, txtUnclaimedOsva, nodeUnclaimedDai, txtUnclaimedDai,
       txtUnclaimedNone);
  show(*known.stats, nodeClaimedOsva, txtClaimedOsva, nodeClaimedDai, txtClaimedDai,
       txtClaimedNone);
}

}  // namespace ostravel
