#include "field/popup_world_map.h"

#include <algorithm>
#include <cmath>

#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/popup_server_list.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupWorldMap, Popup, container, map, txtLabels, btnOverlays, goSelects, goPanels,
       goOverlays, goMinimaps, btnClose, objHudMap, btnServer, minimap, viewport, txtServer)
FIELDS(OverlayObject, UI, tiles, imgShrine, container, minimap)

float PopupWorldMap::zoom = 1;

PopupWorldMap::PopupWorldMap()
    : ZOOM_MIN(std::pow(InputManager::ZOOM_LEVEL, -18.f)),
      ZOOM_MAX(std::pow(InputManager::ZOOM_LEVEL, 5.f)),
      CENTER(Vec2{float(Grid::MAP_SIZE), float(Grid::MAP_SIZE)} * (SCALE / 2)) {}

void PopupWorldMap::Wake() {
  for (int i = 0; i < goOverlays.Count(); ++i)
    for (auto& overlay : goOverlays[i]->All<OverlayObject>(true))
      overlay->minimap = goMinimaps[i]->Get<Image>();
}

void PopupWorldMap::Start() {
  zoom = 1;
  Core::input()->OnDrag.Add(Handler(this, &PopupWorldMap::OnDrag));
  Core::input()->OnZoom.Add(Handler(this, &PopupWorldMap::OnZoom));
  for (int i = 0; i < btnOverlays.Count(); ++i) AddClick(btnOverlays[i], [this, i] { Toggle(i); });
  AddClick(btnClose, [this] { Close(); });
  AddClick(btnServer, &PopupWorldMap::OnClickServer);
  AddClick(minimap, Handler(this, &PopupWorldMap::OnMinimapClick), false);
  AddClick(container, Handler(this, &PopupWorldMap::OnMapClick), false, false);
  viewport->SetSize(Screen::Units() / MINI);
  SetPos(CENTER - Grid::center * SCALE);
  objHudMap->SetPosition(Grid::center * SCALE - CENTER);
  Render();
}

void PopupWorldMap::OnDestroy() {
  Popup::OnDestroy();
  auto input = Core::input();
  if (!input) return;
  input->OnDrag.Remove(Handler(this, &PopupWorldMap::OnDrag));
  input->OnZoom.Remove(Handler(this, &PopupWorldMap::OnZoom));
}

// --- moving

void PopupWorldMap::SetPos(Vec2 pos) {
  const Vec2 most = CENTER * zoom;
  pos = {std::clamp(pos.x, -most.x, most.x), std::clamp(pos.y, -most.y, most.y)};
  container->SetPosition(pos);
  viewport->SetPosition(pos * (-1 / MINI / zoom));
}

void PopupWorldMap::SetZoom(Vec3 point, float next) {
  if (next == zoom) return;
  container->SetScale({next, next, 1});
  // What lies under the fingers stays there.
  const Vec2 fingers = point.xy(),
             pos = (container->position().xy() - fingers) * (next / zoom) + fingers;
  container->SetPosition(pos);
  zoom = next;
  viewport->SetPosition(pos * (-1 / MINI / next));
  viewport->SetScale({1 / next, 1 / next, 1});
}

void PopupWorldMap::OnDrag() { SetPos(container->position().xy() + Core::input()->direct.xy()); }

void PopupWorldMap::OnZoom() {
  const float change = Core::input()->GetZoom();
  if (change != 0)
    SetZoom(Core::input()->GetZoomPosition(), std::clamp(change * zoom, ZOOM_MIN, ZOOM_MAX));
}

void PopupWorldMap::OnMapClick() {
  auto input = Core::input();
  if (input->moving || input->zooming) return;
  const Vec2 place = (input->GetTouchPosition() - container->position().xy()) / zoom;
  Hide();
  if (auto field = FieldControl::instance) field->SetGrid((CENTER + place) / SCALE);
}

void PopupWorldMap::OnMinimapClick() {
  SetPos((minimap->WorldPosition().xy() - Core::input()->GetTouchPosition()) * (zoom * MINI));
}

// --- what it shows

void PopupWorldMap::Toggle(int index) {
  if (goOverlays[index]->ChildCount() == 0)
    return Core::ui()->AddToast(Common::GetI2Text("COMING SOON"));
  shows[index] = !shows[index];
  Render();
}

void PopupWorldMap::Render() {
  for (int i = 0; i < btnOverlays.Count(); ++i)
    for (auto* parts : {&goPanels, &goOverlays, &goSelects, &goMinimaps})
      SetVisible((*parts)[i], shows[i]);
  SetText(txtServer, Common::GetI2Text("WORLD") + " " +
                         std::to_string(DataManager::instance->kingdom->worldId));
}

void PopupWorldMap::OnTab(int index) {
  for (int i = 0; i < txtLabels.Count(); ++i) {
    SetTextColor(txtLabels[i], i == index ? 0xFFFFFF : 0x959595);
    SetVisible(goSelects[i], i == index);
    SetVisible(goPanels[i], i == index);
    if (i > 0) SetVisible(goOverlays[i], i == index);
  }
  if (index == 0) Render();
}

void PopupWorldMap::OnClickServer() { Core::ui()->Open<PopupServerList>(); }

// --- what stands in the world

namespace {

using Type = Consts::ObjectType;
constexpr int kCells = 8;  // a dot's place on the small map
constexpr int kDot = 4;

bool HasDot(int type) { return type != Type::monster_gargantua && type != Type::alliance_resource; }

Color ColorOf(int type) {
  if (type <= Type::alliance_members) return {0, 1, 1, 1};
  const bool centre = type == Type::alliance_center_my || type == Type::alliance_center_enemy;
  return centre ? Color{1, 1, 0, 1} : Color{1, 0, 0, 1};
}

// Later ones lie above: the own kingdom last, before it the odd kinds, the shrines among them.
int Rank(int type) {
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
  Draw(Dots());
  auto data = DataManager::instance;
  const int world = data->isVisitWorld ? data->visitWorldId : 0;
  Ask(
      nullptr, [world] { APIService::WorldmapObjects(world); }, &OverlayObject::OnObjects);
}

void OverlayObject::OnObjects(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  ClearChildren(container);
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& object) { return !object; });
  std::stable_sort(objects.begin(), objects.end(),
                   [](const auto& a, const auto& b) { return Rank(a->type) < Rank(b->type); });
  Dots dots;
  dots.Fill(0, 0, dots.size, dots.size, Color{50 / 255.f, 66 / 255.f, 104 / 255.f, 1});
  for (auto& object : objects) {
    if (HasDot(object->type)) dots.Add(*object);
    if (object->type == Type::shrine) Place(imgShrine, *object);
    if (object->type >= 0 && object->type < tiles.Count()) Place(tiles[object->type], *object);
  }
  Draw(dots);
}

void OverlayObject::Draw(const Dots& dots) {
  minitexture = Texture::FromPixels(dots.size, dots.size, dots.pixels.data());
  SetImage(minimap, Sprite::Whole(minitexture));
  if (minimap) minimap->node()->SetSize({float(dots.size), float(dots.size)});
}

void OverlayObject::Place(const Ptr<Node>& mark, const WorldObjectData& object) {
  if (!mark) return;
  const float half = float(Grid::MAP_SIZE) * PopupWorldMap::SCALE / 2;
  auto* copy = mark->Clone(container.get());
  copy->SetPosition(object.GetLoc() * PopupWorldMap::SCALE - Vec2{half, half});
  copy->SetActive(true);
}

}  // namespace ostravel
