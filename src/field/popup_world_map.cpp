#include "field/popup_world_map.h"

#include <algorithm>
#include <cmath>

#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/lands.h"
#include "field/popup_server_list.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/worlds.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupWorldMap, MapPopup, txtLabels, btnOverlays, goSelects, goPanels, goOverlays, goMinimaps,
       btnServer, minimap, viewport, txtServer)
FIELDS(MapLayer, UI, minimap)
FIELDS(OverlayObject, MapLayer, tiles, imgShrine, container)

PopupWorldMap::PopupWorldMap()
    : MapPopup(CELL, Vec2{float(Grid::MAP_SIZE), float(Grid::MAP_SIZE)} * (CELL / 2),
               std::pow(InputManager::ZOOM_LEVEL, -18.f), std::pow(InputManager::ZOOM_LEVEL, 5.f)) {
}

void PopupWorldMap::Wake() {
  for (int i = 0; i < goOverlays.Count(); ++i)
    for (auto& overlay : goOverlays[i]->AllHereOrBelow<MapLayer>(true))
      overlay->minimap = goMinimaps[i]->Get<Image>();
}

void PopupWorldMap::Start() {
  MapPopup::Start();
  for (int i = 0; i < btnOverlays.Count(); ++i) AddClick(btnOverlays[i], [this, i] { Toggle(i); });
  AddClick(btnServer, &PopupWorldMap::OnClickServer);
  AddClick(minimap, Handler(this, &PopupWorldMap::OnMinimapClick), false);
  AddClick(container, Handler(this, &PopupWorldMap::PassTapToLayersOrGoThere), false, false);
  viewport->SetSize(Screen::Units() / MINI);
  SetPos(CENTER - Grid::center * SCALE);
  Render();
}

void PopupWorldMap::OnViewChanged() {
  viewport->SetPosition(container->position().xy() * (-1 / MINI / zoom));
  viewport->SetScale({1 / zoom, 1 / zoom, 1});
  viewport->Get<Image>()->slice_scale = {zoom, zoom};  // keeps its border sharp
}

// Passes a tap to the active layer. If that ignores it, shows the tapped place on the map.
void PopupWorldMap::PassTapToLayersOrGoThere() {
  auto input = Core::input();
  if (input->IsDraggingOrZooming()) return;
  const Vec2 place = (input->GetTouchPosition() - container->position().xy()) / zoom + CENTER;
  for (auto& layer : container->AllHereOrBelow<MapLayer>())
    if (layer->HandleTap(place)) return;
  OnMapClick();
}

std::vector<Node*> PopupWorldMap::TappableMarks() const {
  auto places = container->AllHereOrBelow<OverlayObject>();
  return places.empty() ? std::vector<Node*>() : places[0]->container->children();
}

void PopupWorldMap::OnMinimapClick() {
  SetPos((minimap->WorldPosition().xy() - Core::input()->GetTouchPosition()) * (zoom * MINI));
}

// --- what the map shows

// For a world that the player visits, places are known, but no lands.
bool PopupWorldMap::IsLayerAvailable(int index) const {
  return index == kPlaces || Lands::IsHomeWorldInView();
}

void PopupWorldMap::Toggle(int index) {
  shows[index] = !shows[index];
  Render();
}

void PopupWorldMap::Render() {
  for (int i = 0; i < btnOverlays.Count(); ++i) {
    SetVisible(btnOverlays[i], IsLayerAvailable(i));
    for (auto* parts : {&goPanels, &goOverlays, &goSelects, &goMinimaps})
      SetVisible((*parts)[i], shows[i] && IsLayerAvailable(i));
  }
  SetText(txtServer, Common::GetI2Text("world_name", Data()->kingdom->worldId));
}

void PopupWorldMap::OnTab(int index) {
  for (int i = 0; i < txtLabels.Count(); ++i) {
    SetTextColor(txtLabels[i], i == index ? 0xFFFFFF : 0xC9BCD6);
    SetVisible(goSelects[i], i == index);
    SetVisible(goPanels[i], i == index);
    if (i > 0) SetVisible(goOverlays[i], i == index);
  }
  if (index == 0) Render();
}

void PopupWorldMap::OnClickServer() { Core::ui()->Open<PopupServerList>(); }

// --- objects of the world

namespace {

using Type = Consts::ObjectType;
constexpr int kCells = 8;  // size of a dot on the small map
constexpr int kDot = 4;

bool HasDot(int type) { return type != Type::monster_gargantua && type != Type::alliance_resource; }

Color ColorOf(int type) {
  if (type <= Type::alliance_members) return {0, 1, 1, 1};
  const bool centre = type == Type::alliance_center_my || type == Type::alliance_center_enemy;
  return centre ? Color{1, 1, 0, 1} : Color{1, 0, 0, 1};
}

// Marks with a higher rank are in front: the player's kingdom, then rare kinds such as shrines.
int DrawOrder(int type) {
  if (type == Type::my) return 2000;
  return type % 2 == 0 ? type : 1000 - type;
}

}  // namespace

// The small map, from the top row down.
struct OverlayObject::Dots {
  const int size = Grid::MAP_SIZE / kCells;
  std::vector<uint8_t> pixels = std::vector<uint8_t>(size_t(size) * size_t(size) * 4);

  void Fill(int x, int y, int w, int h, Color color) {
    for (int row = y; row < y + h; ++row)
      for (int column = x; column < x + w; ++column) {
        uint8_t* at = &pixels[size_t((size - 1 - row) * size + column) * 4];
        for (float part : {color.r, color.g, color.b, color.a})
          *at++ = uint8_t(std::lround(part * 255));
      }
  }
  void Add(const WorldObjectData& object) {
    auto place = [&](int cell) {
      const int dot = cell / kCells;
      return std::max(0, dot > size - kDot ? size - kDot - 1 : dot);
    };
    Fill(place(object.loc.Get(1)), place(object.loc.Get(2)), kDot, kDot, ColorOf(object.type));
  }
};

void OverlayObject::Start() {
  DrawMinimap(Dots());
  WatchQuery(nullptr, [] { return APIService::WorldmapObjects(Worlds::IdInView()); },
             &OverlayObject::OnObjects,
             {"s/alliance/own", "s/alliance/member/new", "s/alliance/member/leave",
              "s/alliance/member/move", "s/alliance/rank/leader", "s/alliance/building/update",
              "s/alliance/build/destroyed"});
}

void OverlayObject::OnObjects(const JSONObject& json) {
  ClearChildren(container);
  if (home) home->Destroy();
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& object) { return !object; });
  std::stable_sort(objects.begin(), objects.end(), [](const auto& a, const auto& b) {
    return DrawOrder(a->type) < DrawOrder(b->type);
  });
  Dots dots;
  dots.Fill(0, 0, dots.size, dots.size, Color{50 / 255.f, 66 / 255.f, 104 / 255.f, 1});
  for (auto& object : objects) {
    if (HasDot(object->type)) dots.Add(*object);
    if (object->type == Type::shrine) AddMark(imgShrine, *object);
    if (object->type >= 0 && object->type < tiles.Count()) AddMark(tiles[object->type], *object);
  }
  DrawMinimap(dots);
}

void OverlayObject::DrawMinimap(const Dots& dots) {
  minitexture = Texture::FromPixels(dots.size, dots.size, dots.pixels.data());
  SetImage(minimap, Sprite::Whole(minitexture));
  if (minimap) minimap->node()->SetSize({float(dots.size), float(dots.size)});
}

// The player's castle is above the signs of shrines, which cover many cells.
void OverlayObject::AddMark(const Ptr<Node>& markTemplate, const WorldObjectData& object) {
  if (!markTemplate) return;
  const float half = float(Grid::MAP_SIZE) * PopupWorldMap::CELL / 2;
  const bool own = object.type == Type::my;
  auto* copy = markTemplate->Clone(own ? node()->parent() : container.get());
  copy->SetPosition(object.GetLoc() * PopupWorldMap::CELL - Vec2{half, half});
  copy->SetActive(true);
  if (own) home = copy;
}

// Handles taps on the castle's mark, which is above the signs of shrines. The other marks are below
// these signs, so the window handles them last.
bool OverlayObject::HandleTap(Vec2) {
  return home && Core::ui()->Get<PopupWorldMap>()->CloseAndGoToTappedMark({home.get()});
}

}  // namespace ostravel
