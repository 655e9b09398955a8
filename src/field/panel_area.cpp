#include "field/panel_area.h"

#include <cmath>
#include <numbers>

#include "chain/popup_land_mode.h"
#include "contest/popup_battle_field_world_map.h"
#include "contest/popup_cvc_world_map.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/lands.h"
#include "field/popup_bookmark.h"
#include "field/popup_find_kingdom.h"
#include "field/popup_world_map.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "social/popup_location_share.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "state/worlds.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelArea, UI, btnFind, btnWorldMap, btnField, btnLand, btnReturn, btnBookmark, direct,
       txtLocation, txtDistance, txtServer, objServer)
FIELDS(PanelLocationInfo, UI, txtName, txtLocation, imgRibbon, goBookmark, btnBookmark, btnShare,
       panelLocation)

// --- current position

void PanelArea::Start() {
  AddClick(btnWorldMap, &PanelArea::OnClickWorldMap);
  AddClick(btnFind, &PanelArea::Find);
  AddClick(btnReturn, &PanelArea::Return);
  AddPopup<PopupBookmark>(btnBookmark);
  AddClick(btnLand, &PanelArea::OnClickLandMode);
  AddClick(btnField, &PanelArea::OnClickFieldMode);
  // The castle may have moved, also if the reply was lost.
  for (const char* path : {"/field/teleport", "/kingdom/enter"})
    ListenSuccess(path, &PanelArea::Render);
  Grid::OnCenterChanged.Add(Handler(static_cast<UI*>(this), &UI::Render));
  SetVisible(objServer, false);
  Render();
}

void PanelArea::VisitMode() {
  SetVisible(objServer, true);
  SetText(txtServer, "");
  Render();
}

void PanelArea::NormalMode() {
  SetVisible(objServer, false);
  Render();
}

void PanelArea::Render() {
  constexpr int kNear = 5;  // cells from which the castle is still in view
  auto data = Data();
  const Vec2 here = Grid::center, home = data->kingdom->GetLoc();
  const int distance = int(std::ceil((home - here).Length()));
  const int world = Worlds::IdInView();
  const bool isOwn = world == data->kingdom->loc.Get(0);  // other worlds have no direction home
  SetVisible(btnLand, Lands::IsHomeWorldInView());
  if (here.x < 0) return;  // the map is still loading
  SetText(txtLocation, "C:" + std::to_string(world) + "  X:" + std::to_string(int(here.x)) +
                           "  Y:" + std::to_string(int(here.y)));
  SetText(txtDistance, ColoredDistance(distance));
  SetVisible(txtDistance, isOwn);
  SetVisible(direct, isOwn);
  const Vec2 way = Grid::GetPos(home) - Grid::GetPos(here);
  direct->SetRotation(float(std::atan2(way.y, way.x) * 180 / std::numbers::pi) - 90);
  SetVisible(btnReturn, distance > kNear && !data->isVisitWorld);
}

int PanelArea::DistanceRgb(int cells) {
  static constexpr std::pair<int, int> kBands[] = {
      {10, 0xFFFFFF}, {100, 0x54FF00}, {200, 0xF6FF00}, {500, 0xFF7800}};
  for (auto [below, color] : kBands)
    if (cells < below) return color;
  return 0xFF7A7A;
}

std::string PanelArea::ColoredDistance(int cells, const char* textKey) {
  char color[8];
  std::snprintf(color, sizeof color, "%06X", unsigned(DistanceRgb(cells)) & 0xFFFFFF);
  const std::string way = Common::ConvertCommaNumber(cells);
  return std::string("<color=#") + color + ">" + (textKey ? Common::GetI2Text(textKey, way) : way) +
         "</color>";
}

// --- navigation

void PanelArea::Find() { Core::ui()->Open<PopupFindKingdom>(); }

void PanelArea::OnClickWorldMap() {
  if (Worlds::IsWarInView())
    Core::ui()->Open<PopupCVCWorldMap>();
  else if (Worlds::IsBattlefieldInView())
    Core::ui()->Open<PopupBattleFieldWorldMap>();
  else
    Core::ui()->Open<PopupWorldMap>();
}

void PanelArea::Return() {
  // The view follows a march while its menu is open.
  if (auto menu = FieldMenu::instance; menu && menu->node()->ActiveInTree() && menu->mo) return;
  if (auto map = FieldControl::instance) map->SetGrid(Data()->kingdom->GetLoc());
}

void PanelArea::OnClickLandMode() {
  const Vec2 land = Grid::center / float(Grid::LW);
  if (auto popup = Core::ui()->Open<PopupLandMode>())
    popup->SetInfo(int(std::floor(land.x)), int(std::floor(land.y)));
}

void PanelArea::OnClickFieldMode() {
  if (!Core::ui()->Get<PopupLandMode>()) return;
  // The map of the world would stay behind the window of plots.
  Core::ui()->ClosePopup<PopupWorldMap>();
  Core::ui()->ClosePopup<PopupLandMode>();
}

// --- name of a place

void PanelLocationInfo::Start() {
  AddClick(btnBookmark, &PanelLocationInfo::Bookmark);
  AddClick(btnShare, &PanelLocationInfo::Share);
  // A bookmark may also change in the list of all, or with a lost reply.
  for (const char* change : {"/kingdom/bookmark/add", "/kingdom/bookmark/remove", "/kingdom/enter"})
    Listen(change, &PanelLocationInfo::Render);
  Listen("s/field/object/update", &PanelLocationInfo::Render);  // the owner may have a new name
}

void PanelLocationInfo::Set(const Ref<FieldObject>& o) {
  fo = o;
  mo = nullptr;
  Render();
}

void PanelLocationInfo::Set(const Ref<MarchObject>& o) {
  mo = o;
  fo = nullptr;
  Render();
}

void PanelLocationInfo::Render() {
  if (!fo && !mo) return;
  SetVisible(panelLocation, bool(fo));
  SetVisible(goBookmark, IsBookmark());
  // A march can't be bookmarked or shared.
  SetVisible(btnBookmark, bool(fo));
  SetVisible(btnShare, bool(fo));
  if (fo) {
    SetText(txtLocation, fo->pos());
    SetText(txtName,
            fo->IsAllianceBuilding() ? Core::res()->GetFieldObjectName(fo->code, -1) : fo->name());
    // width of the ribbon; longer texts shrink a little, and are then cut off
    constexpr float kRoom = 370;
    if (fo->IsKingdom() && txtName->PreferredWidth() > kRoom) SetText(txtName, fo->occupied->name);
    return SetImage(imgRibbon, Core::res()->GetFieldObjectRibbon(fo));
  }
  using Type = Consts::MarchType;
  static const std::map<int, const char*> kinds = {
      {Type::gather, "GATHERING"}, {Type::battle, "ATTACK"},
      {Type::spy, "Spy"},          {Type::attack_monster, "MONSTER_ATTACK"},
      {Type::support, "Support"},  {Type::rally_join, "RALLY"}};
  auto kind = kinds.find(mo->marchType);
  SetText(txtLocation, "");
  SetText(txtName, kind == kinds.end()
                       ? Common::GetI2Text("MARCH")
                       : Common::GetI2Text("march_to", Common::GetI2Text(kind->second)));
  SetImage(imgRibbon, "Image/bg/bg_ribbon_build");
}

Ref<BookmarkData> PanelLocationInfo::GetBookmark() const {
  if (!fo) return nullptr;
  for (auto& mark : Data()->kingdom->bookmarks)
    if (mark->loc == fo->loc) return mark;
  return nullptr;
}

void PanelLocationInfo::Bookmark() {
  if (!fo) return;
  if (!IsBookmark()) {
    if (auto popup = Core::ui()->Open<PopupBookmarkAdd>())
      popup->Set(fo, Handler(static_cast<UI*>(this), &UI::Render));
    return;
  }
  auto remove = [this, loc = fo->loc] {
    Mutate(
        btnBookmark, [&] { return APIService::BookmarkRemove(loc); }, &PanelLocationInfo::Render);
  };
  AskPlayer("", Common::GetI2Text("alert_delete_bookmark"), Handler(this, remove));
}

void PanelLocationInfo::Share() {
  if (!fo) return;
  auto place = fo;
  if (auto popup = Core::ui()->Open<PopupLocationShare>()) popup->SetInfo(place);
}

}  // namespace ostravel
