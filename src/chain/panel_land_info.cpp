#include "chain/panel_land_info.h"

#include <algorithm>
#include <cmath>

#include "chain/popup_land_mode.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "field/popup_world_map.h"
#include "net/api_land.h"
#include "services/common.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeLandAttribute, Item, txtName)
FIELDS(PanelLandInfo, UI, goSee, txtName, lstAttributes)

void PanelLandInfo::Start() {
  AddClick(goSee, &PanelLandInfo::HideWorldMapAndShowPlot);
  for (const char* news : {"s/land/buy/complete", "s/wallet/link"})
    Listen(news, &PanelLandInfo::RefetchIfShown);
}

// The plot may have another owner now.
void PanelLandInfo::RefetchIfShown() {
  if (node()->active()) Load(nullptr);
}

void PanelLandInfo::Show(int x, int y) {
  if (!Lands::IsValid(x, y)) return;
  const bool again = node()->active() && x == gx && y == gy;
  if (again) return SetActive(false);
  // above the other layers
  if (auto* map = node()->HereOrAbove<MapPopup>()) node()->SetParent(map->container.get());
  gx = x, gy = y;
  land = nullptr;
  SetActive(true);
  lstAttributes->Clear();
  SetText(txtName, Lands::Number(Lands::IdOf(x, y)));
  PositionBesidePlot();
  Load(lstAttributes->node());
}

void PanelLandInfo::Load(const Ptr<Node>& area) {
  Query(
      area, [id = Lands::IdOf(gx, gy)] { return APIService::LandInfo(id); },
      &PanelLandInfo::OnLand);
}

void PanelLandInfo::OnLand(const JSONObject& json) {
  land = Read<LandInfoData>(json["land"]);
  Render();
}

static std::string RgbAsHexNumber(uint32_t rgb) {
  char code[9];
  std::snprintf(code, sizeof code, "0x%06X", rgb & 0xFFFFFF);
  return code;
}

void PanelLandInfo::Render() {
  if (!land) return;
  auto& known = *land->attributes;
  SetText(txtName, land->landName);
  lstAttributes->Set(Values(List<std::string>{
      Lands::Line("land_attr_devrank", std::to_string(known.devRank)),
      Lands::Line("land_attr_devpoint", known.devPoint),
      Lands::OwnerLine(*land),
      Lands::Line("land_attr_comment", known.profile->comment),
      Lands::Line("land_attr_unclaimed_token", Lands::DaiText(known.storage->token, 4)),
      Lands::Line("land_attr_unclaimed_osva", Lands::OsvaText(known.storage->osva)),
      Lands::Line("land_attr_unclaimed_resource",
                  Common::ConvertResourceToString(int64_t(known.storage->resources))),
      Lands::Line("land_attr_total_token", Lands::DaiText(known.stats->token, 4)),
      Lands::Line("land_attr_total_osva", Lands::OsvaText(known.stats->osva)),
      Lands::Line("land_attr_color", RgbAsHexNumber(known.profile->color)),
  }));
  constexpr float kEdges = 70;
  float widest = 0;
  for (auto& row : lstAttributes->items)
    widest = std::max(widest, GetTextWidth(row->Get<Text>("txtName")));
  node()->SetSize({widest + kEdges, node()->size().y});
  PositionBesidePlot();
}

// --- placed beside the plot, in the same size at any zoom, and always completely in view

void PanelLandInfo::LateFrame() {
  auto* map = node()->HereOrAbove<MapPopup>();
  if (map && map->zoom != shown) PositionBesidePlot();
}

void PanelLandInfo::PositionBesidePlot() {
  constexpr float kGap = 11, kEdge = 12;
  // sizes of the window's parts at the right and upper edges
  constexpr float kButtons = 370, kHead = 100;
  auto* map = node()->HereOrAbove<MapPopup>();
  if (!map) return;
  shown = map->zoom;
  const Vec2 corner = Vec2{float(gx + 1), float(gy + 1)} * Lands::ON_MAP - map->CENTER;
  const Vec2 origin = map->container->position().xy(), size = node()->size(),
             half = Screen::Units() / 2;
  Vec2 place = origin + corner * shown + Vec2{kGap * shown, 0};
  if (place.x + size.x > half.x - kButtons) place.x -= (Lands::ON_MAP + 2 * kGap) * shown + size.x;
  place.x = std::max(place.x, kEdge - half.x);
  const float lowest = kEdge - half.y;
  place.y = std::clamp(place.y, lowest, std::max(lowest, half.y - kHead - size.y));
  node()->SetScale(1 / shown);
  node()->SetPosition((place - origin) / shown);
}

// The map stays open behind the plot, for when the player returns.
void PanelLandInfo::HideWorldMapAndShowPlot() {
  auto* map = node()->HereOrAbove<MapPopup>();
  auto lands = Core::ui()->Open<PopupLandMode>();
  if (!lands) return;
  lands->SetInfo(gx, gy, map ? map->node() : nullptr);
  if (map) map->SetActive(false);
}

}  // namespace ostravel
