#include "contest/cvc_overlay_object.h"

#include <algorithm>
#include <cmath>

#include "engine/data/mapper.h"
#include "engine/ui/template.h"
#include "net/api_worlds.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/onlookers.h"

namespace ostravel {

FIELDS(CVCOverlayObject, UI, tiles, imgAllyArea, container, traZone, imgGateArea)
FIELDS(NodeCVCGate, UI, imgLv, imgObj, objContinent, txtContinent)

namespace {

using Type = Consts::ObjectType;

bool IsSite(int type) { return type >= Type::cvc_ancient_temple && type <= Type::cvc_gate_5; }
bool IsGate(int type) { return type >= Type::cvc_gate_1 && type <= Type::cvc_gate_5; }

}  // namespace

void CVCOverlayObject::Start() {
  WatchQuery(
      nullptr, [] { return APIService::WorldmapObjects(Worlds::IdInView()); },
      &CVCOverlayObject::OnObjects);
  PollForChanges(this, &CVCOverlayObject::Refetch);
}

// Sorts the marks: later ones are in front. The player's kingdom comes last, and before it the
// lower types.
void CVCOverlayObject::OnObjects(const JSONObject& json) {
  ClearChildren(container);
  ClearChildren(traZone);
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& object) { return !object || object->loc.Count() < 3; });
  std::stable_sort(objects.begin(), objects.end(), [](const auto& a, const auto& b) {
    return a->type != Type::my && (b->type == Type::my || a->type > b->type);
  });
  for (auto& object : objects) AddMarker(*object);
}

void CVCOverlayObject::AddMarker(const WorldObjectData& object) {
  const Vec2 cells = (object.GetLoc() - CENTER) * SCALE,
             place{std::trunc(cells.x), std::trunc(cells.y)};
  if (IsSite(object.type)) {
    auto mark = Core::res()->Instant("NodeCVCGate", container);
    SetScale(mark, 0.5f);
    mark->SetPosition(place);
    mark->Get<NodeCVCGate>()->SetData(Make<WorldObjectData>(object));
    if (IsGate(object.type) && object.worldId) AddGateArrows(object, place);
    return;
  }
  constexpr int kDrawn[] = {0, 1, 2, 5, 6};
  const bool drawn =
      std::find(std::begin(kDrawn), std::end(kDrawn), object.type) != std::end(kDrawn);
  if (!drawn || object.type >= tiles.Count()) return;
  auto* copy = tiles[object.type]->Clone(container.get());
  copy->SetPosition(place);
  copy->SetActive(true);
}

// Draws arrows from a gate to the sites that its holder can reach, except at the edge and in the
// middle of the world.
void CVCOverlayObject::AddGateArrows(const WorldObjectData& gate, Vec2 place) {
  const int continent = Data()->GetBfWorldIdx(gate.worldId) + 1;
  if (continent < 1) return;
  const int x = gate.loc[1], y = gate.loc[2];
  const bool first = gate.type == Type::cvc_gate_1;
  auto outer = [](int cell) { return cell == 200 || cell == 1800; };
  auto inner = [first](int cell) { return first && (cell == 400 || cell == 1600); };
  auto row = Table::GetCVCObject(x, y);
  const float angle = row ? float(row->d + 90) : 0;
  auto point = [&](float turn) {
    auto* arrow = imgGateArea->node()->Clone(traZone.get());
    SetImage(arrow->Get<Image>(),
             "Image/img/battlemap/bg_c0" + std::to_string(continent) + "_arrow");
    arrow->SetPivot({0.5f, 0.12f});  // the gate hides the arrow's start
    arrow->SetPosition(place);
    arrow->SetScale({1, 1, 1});
    arrow->SetRotation(turn);
    arrow->SetActive(true);
  };
  if (!outer(y) && !inner(x)) point(angle);
  if (!outer(x) && !inner(y)) point(angle + 180);
}

// --- site

void NodeCVCGate::SetData(const Ref<WorldObjectData>& site) {
  data = site;
  Render();
}

void NodeCVCGate::Render() {
  const std::string pictures = "Image/img/battlemap/";
  const int type = data->type;
  SetText(txtContinent, data->worldId ? "C" + std::to_string(data->worldId) : "-");
  SetVisible(objContinent, true);
  if (!IsSite(type)) return;
  SetVisible(imgLv, IsGate(type));
  if (IsGate(type)) {
    SetImage(imgLv, pictures + "num_" + std::to_string(type - Type::cvc_fortress_b));
    return SetImage(
        imgObj, pictures + (data->worldId ? "icon60_battlemap_gate" : "icon60_battlemap_gate_off"));
  }
  SetImage(imgObj, pictures + (type == Type::cvc_ancient_temple ? "icon60_battlemap_osva"
                               : type == Type::cvc_fortress_a   ? "icon60_battlemap_fortress_a"
                                                                : "icon60_battlemap_fortress_b"));
}

}  // namespace ostravel
