#include "contest/popup_battle_field_world_map.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "field/grid.h"
#include "net/api_war.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/worlds.h"
#include "ui/onlookers.h"

namespace ostravel {

FIELDS(PopupBattleFieldWorldMap, MapPopup, lstObjectList, overlay, slShrineTime, txtShrineTime,
       slCongressTime, txtCongressTime)
FIELDS(PanelBFWorldmapObjectList, UI, txtTitle, txtPoint, panelAlly, imgMedal, imgObject, txtValue)
FIELDS(BFOverlayObject, UI, tiles, imgAllyArea, container)

namespace {

using Type = Consts::ObjectType;

}  // namespace

PopupBattleFieldWorldMap::PopupBattleFieldWorldMap()
    : MapPopup(4, Vec2{float(Grid::MAP_SIZE), float(Grid::MAP_SIZE)} * 2, 0.35f, 0.6125f) {}

void PopupBattleFieldWorldMap::Start() {
  MapPopup::Start();
  zoom = container->scale().x;  // shows the whole width
  AddClick(container, Handler(static_cast<MapPopup*>(this), &MapPopup::OnMapClick), false, false);
  FetchObjects();
  PollForChanges(this, &PopupBattleFieldWorldMap::FetchObjects);
  FetchContinentPoints();
  PollForChanges(this, &PopupBattleFieldWorldMap::FetchContinentPoints, kNewPoints);
  EveryFixedFrame(Handler(this, &PopupBattleFieldWorldMap::RenderShrineAndCouncilTimes));
}

void PopupBattleFieldWorldMap::FetchObjects() {
  Query(
      nullptr, [] { return APIService::WorldmapObjects(Worlds::IdInView()); },
      &PopupBattleFieldWorldMap::OnObjects);
}

void PopupBattleFieldWorldMap::FetchContinentPoints() {
  Query(
      nullptr, [] { return APIService::GetBFRanking(Worlds::IdInView()); },
      &PopupBattleFieldWorldMap::OnContinentPoints);
}

void PopupBattleFieldWorldMap::OnContinentPoints(const JSONObject& json) {
  for (auto& row : rankingData = ReadList<Ref<BFRankingData>>(json["ranking"]))
    if (row && row->side >= 0 && row->side < lstObjectList.Count())
      lstObjectList[row->side]->SetRanking(row->total);
}

void PopupBattleFieldWorldMap::OnObjects(const JSONObject& json) {
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& object) { return !object; });
  overlay->Draw(objects);
  auto& worlds = Data()->bfWorlds;
  for (int side = 0; side < std::min(lstObjectList.Count(), worlds.Count()); ++side) {
    List<Ref<WorldObjectData>> held;
    for (auto& object : objects)
      if (object->worldId == worlds[side]) held.Add(object);
    lstObjectList[side]->SetData(worlds[side], held);
  }
  RenderShrineAndCouncilTimes();
}

// --- opening times

void PopupBattleFieldWorldMap::RenderShrineAndCouncilTimes() {
  ShowTimeToOpenOrClose(Type::bf_shrine, txtShrineTime, slShrineTime);
  ShowTimeToOpenOrClose(Type::bf_council, txtCongressTime, slCongressTime);
}

// Shows the time until the last open site of this type closes, or until the next one opens.
void PopupBattleFieldWorldMap::ShowTimeToOpenOrClose(int siteType, const Ptr<Text>& text,
                                                     const Ptr<Slider>& bar) {
  int64_t closes = 0, opens = INT64_MAX;
  double length = 1;
  for (auto& site : objects) {
    if (site->type != siteType || !site->open) continue;
    auto& open = *site->open;
    const int64_t toStart = Data()->GetRemainSec(open.started),
                  toEnd = Data()->GetRemainSec(open.ended);
    if (toStart > 0)
      opens = std::min(opens, toStart);
    else if (toEnd > closes)
      closes = toEnd, length = open.ended - open.started;
  }
  const int64_t left = closes > 0 ? closes : opens;
  SetText(text, left == INT64_MAX ? "--" : Common::ConvertSecToTimeString(left));
  bar->SetValue(std::min(1.f, float(double(closes) / length)));
}

// --- one side

void PanelBFWorldmapObjectList::Start() { SetVisible(imgMedal, false); }

void PanelBFWorldmapObjectList::SetData(int world, const List<Ref<WorldObjectData>>& objects) {
  worldId = world;
  value.clear();
  for (int type : {Type::bf_council, Type::bf_shrine, Type::bf_citadel, Type::bf_tower})
    value.Add(int(std::count_if(objects.begin(), objects.end(),
                                [type](const auto& object) { return object->type == type; })));
  Render();
}

void PanelBFWorldmapObjectList::Render() {
  SetText(txtTitle, Common::GetI2Text("world_name", worldId));
  SetVisible(panelAlly, worldId == Data()->kingdom->worldId);
  for (int i = 0; i < std::min(value.Count(), txtValue.Count()); ++i)
    SetText(txtValue[i], std::to_string(value[i]));
}

void PanelBFWorldmapObjectList::SetRanking(int64_t point) {
  SetText(txtPoint,
          punctuation::Labeled(Common::GetI2Text("Point"), Common::ConvertCommaNumber(point)));
}

// --- the marks

namespace {

// Marks with a higher rank are in front: the player's kingdom, then rare kinds.
int DrawOrder(int type) {
  if (type == Type::my) return 2000;
  return type % 2 == 0 ? type : 1000 - type;
}

bool IsFirstSide(int world) { return Data()->bfWorlds.IndexOf(world) == 0; }

std::string PictureOf(const WorldObjectData& object) {
  static const std::map<int, std::string> kNames{
      {Type::bf_council, "council"}, {Type::bf_shrine, "shrine"}, {Type::bf_citadel, "center"}};
  auto name = kNames.find(object.type);
  if (name == kNames.end()) return "";
  const char* holder = !object.worldId ? "_off" : IsFirstSide(object.worldId) ? "_01" : "_02";
  return "Image/img/battlemap/icon60_battlemap_" + name->second + holder;
}

}  // namespace

void BFOverlayObject::Draw(List<Ref<WorldObjectData>> objects) {
  constexpr float kArea = 12.75f;  // land around a citadel
  ClearChildren(container);
  std::stable_sort(objects.begin(), objects.end(), [](const auto& a, const auto& b) {
    return DrawOrder(a->type) < DrawOrder(b->type);
  });
  areas = 0;
  for (auto& object : objects) {
    if (object->type != Type::bf_citadel || !object->worldId) continue;
    AddMark(imgAllyArea, *object,
            IsFirstSide(object->worldId) ? "Image/img/battlemap/img_continent_01"
                                         : "Image/img/battlemap/img_continent_02",
            kArea);
    areas++;
  }
  for (auto& object : objects) AddMark(tiles.Get(object->type), *object, PictureOf(*object), 1);
}

std::vector<Node*> BFOverlayObject::TappableMarks() const {
  const auto& all = container->children();
  return {all.begin() + std::min(areas, container->ChildCount()), all.end()};
}

void BFOverlayObject::AddMark(const Ptr<Node>& mark, const WorldObjectData& object,
                              const std::string& picture, float scale) {
  constexpr float kCell = 6;
  if (!mark) return;
  const float half = float(Grid::MAP_SIZE) * kCell / 2;
  Ptr<Node> copy(mark->Clone(container.get()));
  copy->SetPosition(object.GetLoc() * kCell - Vec2{half, half});
  if (scale != 1) copy->SetScale(scale);
  if (!picture.empty()) SetImage(copy, picture);
  copy->SetActive(true);
}

}  // namespace ostravel
