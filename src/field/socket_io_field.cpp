#include "field/socket_io_field.h"

#include <algorithm>
#include <array>

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/ui_field.h"
#include "net/socket_io_kingdom.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/payload_util.h"
#include "state/city_records.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"
#include "state/social_records.h"
#include "state/worlds.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

std::string Key(bool global) { return Data()->cryptoXORInfo->GetXorKeyString(global); }

// Zone numbers are sent as text.
std::string ToJsonText(const List<int>& zones) { return Write(zones).Serialize(); }

Json WorldMember() {
  auto data = Data();
  int world = data->isVisitWorld ? data->visitWorldId : data->GetWorldId();
  return Json::Object().Set("world", world);
}

// Checks for world, x and y within the range of any map.
bool IsPlace(const List<int>& loc) {
  constexpr int kFarthest = 1 << 15;
  auto fits = [](int cell) { return -kFarthest < cell && cell < kFarthest; };
  return loc.Count() >= 3 && fits(loc[1]) && fits(loc[2]);
}

Vec2 Cell(const List<int>& loc) { return {float(loc.Get(1)), float(loc.Get(2))}; }

constexpr size_t kMostZones = 500;  // waiting to be read; others are requested again
const std::array<const char*, 2> kZones{"/field/objects/v3", "/field/objects/v4"};

// Skips objects that can't be read.
Ref<ZoneData> ReadZone(const Json& json, const std::set<std::string>& pushed) {
  auto zone = Make<ZoneData>();
  zone->zone = json["zone"].Int();
  json["objects"].Each([&](const std::string&, const Json& one) {
    if (pushed.contains(one["_id"].Str())) return;
    Guarded("map object", [&] {
      if (auto fo = Read<FieldObject>(one)) zone->objects.Add(fo);
    });
  });
  return zone;
}

// Removes objects that a zone's new reply lacks. When the view leaves a zone and returns before an
// older reply is drawn, no push reports what vanished in between.
void RemoveVanished(const Json& zone, const std::set<std::string>& pushed) {
  std::set<std::string> present = pushed;
  zone["objects"].Each(
      [&](const std::string&, const Json& one) { present.insert(one["_id"].Str()); });
  const int number = zone["zone"].Int();
  const auto known = Grid::foIdMap;
  for (const auto& [id, fo] : known) {
    const bool isOfTutorial = fo->loc.Get(0) == 0;  // the server doesn't know it
    const bool isHere = Grid::GetZoneFromLoc(fo->x(), fo->y()) == number;
    if (isHere && !isOfTutorial && !present.contains(id)) Grid::RemoveMap(fo);
  }
}

// Whether an object is outside the subscribed zones, though the view was there a moment ago. Its
// removal wouldn't be pushed, so it would stay for ever. Not for the player's own castle and
// monsters that he has summoned, which the view follows.
bool IsOutsideSubscribedZones(const FieldObject& fo) {
  const auto& me = *Data()->kingdom;
  const bool isFollowed = (fo.teleport && fo._id == me.fieldObjectId) ||
                          (fo.summon && fo.param["caller"]["kingdomId"].Str() == me._id);
  return IsPlace(fo.loc) && !isFollowed &&
         !Grid::zones.Contains(Grid::GetZoneFromLoc(fo.x(), fo.y()));
}

void ShowAtSavedZoom(Vec2 cell) {
  auto map = FieldControl::instance;
  const float zoom = std::clamp(settings::GetFloat("zoom", 1), map->ZOOM_MIN, map->ZOOM_MAX);
  map->SetZoom({}, 1, zoom, false);
  Grid::SetZoom(zoom);
  map->SetGrid(cell);  // last, so that zones on the way there aren't requested
}

// The server has moved the player to another world without a request from him.
void CloseWindowsAndCoverMap(int newHome) {
  auto* screen = Find<UIField>();
  if (screen && Data()->isVisitWorld) {
    screen->OnReturn();
  } else {
    if (UIApp::instance) UIApp::instance->FadeInCloud();
    if (screen) screen->RestartEmptyMapTimeout();
  }
  Core::ui()->ClearPopups();  // the open windows are about the old world
  Core::ui()->AddToast(Common::GetI2Text("world_change_finished", std::to_string(newHome)));
}

// A window may have opened with the map, such as that of the lands: then the map is locked.
void UnlockMapUnlessCovered(FieldControl& map) {
  if (Core::ui()->fronted) map.OnFront();
}

}  // namespace

FIELDS(SocketIOField, Root)

Ptr<SocketIOField> SocketIOField::instance() { return Singleton<SocketIOField>(); }

List<std::string> SocketIOField::Addresses() const { return Consts::Connect::URL->fields; }

// --- worlds

void SocketIOField::Connect() {
  Grid::Reset();
  if (!IsOpen()) {
    ClearMap();  // the map would show marches that have ended since
    return SocketChannel::Connect();
  }
  if (auto map = FieldControl::instance) {
    UnlockMapUnlessCovered(*map);
    ShowAtSavedZoom(Cell(Data()->kingdom->loc));
  }
  if (UIApp::instance) UIApp::instance->FadeCloud();
  Grid::OnCenterChanged();
}

void SocketIOField::ClearMap() {
  Grid::Clear();
  zoneCount = 0;
  missing.clear();
  zones.clear();
  marches.clear();
}

void SocketIOField::Disconnect() {
  place.reset();
  stays = false;
  zoneCount = 0;
  missing.clear();
  zones.clear();
  marches.clear();
  if (HasSocket()) {
    Emit("/field/leave", Token());
    Data()->LeaveWorld();
  }
  SocketChannel::Disconnect();
}

void SocketIOField::OnServerConnect() {
  // Connected, maybe late: restarts the timeout for the first zone.
  if (auto* screen = tried ? nullptr : Find<UIField>()) screen->RestartEmptyMapTimeout();
  stays = stays || HasShownZone();  // the connection may be lost again before the reply
  ClearMap();
  auto data = Data();
  if (!data->isVisitWorld) return Enter();
  // Reconnected during a visit: enters that world again.
  EmitScrambled("/world/visit/v3", Token().Set("worldId", data->visitWorldId), true);
}

void SocketIOField::OnServerDisconnect() { Core::ui()->ShowServerReconnect(); }

void SocketIOField::OnReconnect() {
  const bool hidden = UIApp::instance && UIApp::instance->clouding;  // the timeout runs already
  if (auto* screen = hidden ? nullptr : Find<UIField>()) screen->RestartEmptyMapTimeout();
}

void SocketIOField::Enter() { EmitScrambled("/field/enter/v3", Token(), true); }

void SocketIOField::EmitScrambled(const std::string& event, const Json& data, bool globalKey) {
  Emit(event, PayloadUtil::encrypt(data, Key(globalKey)));
}

void SocketIOField::VisitWorld(int worldId) {
  auto data = Data();
  if (worldId == data->kingdom->loc.Get(0)) return;
  data->VisitWorld(worldId);
  stays = false;
  ClearMap();
  packets.clear();
  Emit("/field/leave", Token());
  EmitScrambled("/world/visit/v3", Token().Set("worldId", worldId), true);
}

void SocketIOField::LeaveWorld() {
  Data()->LeaveWorld();
  stays = false;
  ClearMap();
  Enter();
}

void SocketIOField::EnterBF() {
  stays = false;
  ClearMap();
  packets.clear();
  Enter();
  if (auto* screen = Find<UIField>()) screen->RestartEmptyMapTimeout();
}

Vec2 SocketIOField::TakeStartCell(const List<int>& loc) {
  return std::exchange(place, {}).value_or(Cell(loc));
}

void SocketIOField::OnFieldEnter(const Json& data) {
  auto enter = ReadRequired<FieldEnter>(data);
  auto store = Data();
  // A war may have ended meanwhile, or the reply that moved the player into one was lost.
  const bool visits = store->isVisitWorld;
  const int before = store->kingdom->loc.Get(0);
  if (enter->kingdom)
    ContestState::MoveKingdom(data["kingdom"], enter->loc.Get(0) >= Worlds::kFirstBattlefield);
  const bool moved = home != store->kingdom->loc.Get(0);
  home = store->kingdom->loc.Get(0);
  if (home != before) CloseWindowsAndCoverMap(home);
  if (visits) return;
  store->bfWorlds = enter->bfWorlds;
  if (enter->map) Grid::InitMapSize(enter->map->width);
  ClearMap();  // pushes of the world that was left may have come until now
  if (auto map = FieldControl::instance) {
    map->PrepareTiles();
    if (std::exchange(stays, false) && !moved)
      Grid::SetPos(Grid::pos);  // the page may be zoomed at the target of a window
    else
      ShowAtSavedZoom(TakeStartCell(enter->loc));
  } else {
    Grid::SetCenter(store->kingdom->loc.Get(1), store->kingdom->loc.Get(2));
    EnterZones(Grid::enterZones);
  }
  if (!enter->dbTime.empty()) store->InitServerTime(enter->dbTime);
}

void SocketIOField::OnWorldVisit(const Json& data) {
  auto enter = ReadRequired<FieldEnter>(data);
  ClearMap();  // pushes of the world that was left may have come until now
  Data()->bfWorlds = enter->bfWorlds;
  if (enter->map) Grid::InitMapSize(enter->map->width);
  if (auto map = FieldControl::instance) {
    if (std::exchange(stays, false))
      Grid::SetPos(Grid::pos);
    else
      map->SetGrid(TakeStartCell(enter->loc));
  }
}

// --- zones

void SocketIOField::EnterZones(const List<int>& list) {
  missing = list;
  tries = 0;
  RequestMissingZones();
}

void SocketIOField::RequestMissingZones() {
  askedAt = clock::RealNow();
  Json ask = WorldMember().Set("zones", ToJsonText(missing)).Set("compType", CompType::xorCompress);
  EmitScrambled("/zone/enter/list/v4", ask, false);
}

// Requests zones again that don't arrive, with growing pauses. Some servers may not reply for empty
// zones.
void SocketIOField::RequestLateZones() {
  constexpr double kPause = 6;  // seconds without another zone; a satellite connection needs five
  constexpr int kMost = 4;
  const bool reads = !zones.empty() || !packets.empty();
  if (missing.empty() || reads || tries >= kMost || !IsOpen()) return;
  if (clock::RealNow() - askedAt < kPause * double(1 << tries)) return;
  tries++;
  RequestMissingZones();
}

void SocketIOField::LeaveZones(const List<int>& list) {
  Emit("/zone/leave/list/v2", WorldMember().Set("zones", ToJsonText(list)));
}
void SocketIOField::EnterZone(int zone) { Emit("/zone/enter", WorldMember().Set("zone", zone)); }
void SocketIOField::LeaveZone(int zone) { Emit("/zone/leave", WorldMember().Set("zone", zone)); }

// --- pushes

void SocketIOField::AddHandlers() {
  auto keep = [this]<class T>(const char* path, void (DataManager::*take)(const Ref<T>&)) {
    AddCallback(path, [take](const Json& json) { ((*Data()).*take)(Read<T>(json)); });
  };
  keep("/resource/update", &DataManager::ResourceUpdate);
  keep("/crystal/update", &DataManager::CrystalUpdate);
  keep("/power/update", &DataManager::PowerUpdate);
  AddCallback("/building/update", &SocketIOKingdom::UpdateBuilding);
  AddCallback("/building/update/v2", &SocketIOKingdom::UpdateBuilding);
  AddCallback("/field/enter/v3", [this](const Json& json) { OnFieldEnter(json); });
  AddCallback("/world/visit/v3", [this](const Json& json) { OnWorldVisit(json); });
  for (const char* path : kZones)
    AddCallback(path, [this](const Json& json) {
      if (zones.size() < kMostZones) zones.push_back({json, {}});
    });
  AddCallback("/field/object/remove", [this](const Json& json) {
    SkipInQueuedZones(json["_id"].Str());
    auto fo = Grid::GetMap(json["_id"].Str());
    if (!fo || fo->IsMonsterFortress()) return;  // fortresses are permanent
    // Monsters and teleported castles vanish with an animation.
    fo->teleport = json["teleport"].Bool() || fo->IsMonster();
    Grid::RemoveMap(fo);
    Grid::RenderTiles();
  });
  AddCallback("/field/object/update", [this](const Json& json) { OnFieldObjectUpdate(json); });
  AddCallback("/march/objects", [this](const Json& json) {
    for (const auto& mo : ReadList<Ref<MarchObject>>(json["objects"])) marches.Add(mo);
  });
  AddCallback("/march/object/update",
              [this](const Json& json) { marches.Add(Read<MarchObject>(json["mo"])); });
  AddPushHandlers(PushChannel::map);
}

void SocketIOField::OnPacket(Packet packet) {
  // Several servers may send the same push. Keeps the last one, since another push may have come in
  // between.
  std::erase_if(packets, [&](const Packet& waiting) {
    return waiting.event == packet.event && waiting.data == packet.data;
  });
  packets.push_back(std::move(packet));
}

// Nine zones arrive at once, during a drag: each is decoded when its turn comes.
Json SocketIOField::DataForHandlers(const Packet& packet) const {
  const bool zone = std::find(kZones.begin(), kZones.end(), packet.event) != kZones.end();
  return zone ? packet.data : DecodePayload(packet.data);
}

void SocketIOField::SkipInQueuedZones(const std::string& id) {
  for (Zone& zone : zones) zone.pushed.insert(id);
}

// Renders one zone in each step, so that the map stays smooth. Zones that are out of view are
// skipped, but must be decoded to know their number.
bool SocketIOField::RenderNextVisibleZone() {
  constexpr int kMostRead = 8;
  bool drawn = false;
  for (int read = 0; read < kMostRead && !zones.empty() && !drawn; read++) {
    const Zone next = std::move(zones.front());
    zones.pop_front();
    Guarded("zone", [&] {
      const Json zone = DecodePayload(next.coded);
      missing.Remove(zone["zone"].Int());
      askedAt = clock::RealNow();  // zones are arriving, so there is no need to ask again yet
      // Objects outside the subscribed zones would never be removed.
      if (!Grid::zones.Contains(zone["zone"].Int())) return;
      drawn = true;
      RemoveVanished(zone, next.pushed);
      RenderFieldObjects(ReadZone(zone, next.pushed));
    });
  }
  return drawn;
}

void SocketIOField::DispatchDuePushes() {
  SocketChannel::DispatchDuePushes();
  if (RenderNextVisibleZone() && FieldControl::instance && ++zoneCount == 1) {
    if (UIApp::instance) UIApp::instance->FadeCloud();
    UnlockMapUnlessCovered(*FieldControl::instance);
  }
  RequestLateZones();
  for (const auto& march : std::exchange(marches, {}))
    Guarded("march", [&] { ProcessMarchObject(march); });
}

void SocketIOField::RenderFieldObjects(const Ref<ZoneData>& zone) {
  for (const auto& fo : zone->objects) Guarded("map object", [&] { UpdateFieldObject(fo); });
  Grid::RenderTiles();
}

void SocketIOField::OnFieldObjectUpdate(const Json& data) {
  auto fo = Read<FieldObject>(data["fo"]);
  if (!fo || fo->code == 20000000) return;
  fo->teleport = data["teleport"].Bool();
  fo->summon = data["summon"].Bool();
  if (data["debuff_1"])
    fo->debuff = data["debuff_1"].Bool() ? 1 : 0;
  else
    fo->debuff = data["debuff_2"].Bool() ? 2 : 0;
  const auto known = Grid::GetMap(fo->_id);
  if (!IsOutsideSubscribedZones(*fo)) {
    if (!UpdateFieldObject(fo)) return;
  } else if (known) {
    Grid::RemoveMap(known);  // the object has moved out of view
  }
  SkipInQueuedZones(fo->_id);
  Grid::RenderTiles();
}

// Ignores an object without a valid place.
Ref<FieldObject> SocketIOField::UpdateFieldObject(const Ref<FieldObject>& fo) {
  if (!IsPlace(fo->loc)) {
    log::Warning("a map object without a place");
    return nullptr;
  }
  // The animation of an arrival is shown only once.
  const bool teleport = std::exchange(fo->teleport, false);
  const bool summon = std::exchange(fo->summon, false);
  Ref<FieldObject> kept = fo;
  if (auto known = teleport ? nullptr : Grid::GetMap(fo->_id)) {
    known->Update(fo);
    kept = known;
  }
  Grid::SetMap(kept);
  kept->Update();
  if (fo->debuff) kept->Debuff(fo->debuff);
  auto map = FieldControl::instance;
  if (!map || !fo->tile) return kept;
  auto kingdom = Data()->kingdom;
  if (teleport) {
    if (fo->_id == kingdom->fieldObjectId) {
      kingdom->loc = fo->loc;
      map->SetGrid(Cell(fo->loc));
    }
    fo->Teleport();
  }
  if (summon) {
    if (fo->param["caller"]["kingdomId"].Str() == kingdom->_id) map->SetGrid(Cell(fo->loc));
    fo->Summon();
  }
  return kept;
}

void SocketIOField::ProcessMarchObject(const Ref<MarchObject>& mo) {
  if (!mo) return;
  auto known = Grid::marchIdMap.find(mo->_id);
  if (known != Grid::marchIdMap.end()) return known->second->Update(mo);
  const bool placed = IsPlace(mo->fromLoc) && IsPlace(mo->toLoc);
  if (placed && !mo->IsTimeout()) Grid::marchIdMap[mo->_id] = mo;
}

}  // namespace ostravel
