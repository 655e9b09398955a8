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

std::string Key(bool global) {
  return DataManager::instance->cryptoXORInfo->GetXorKeyString(global);
}

// Zone numbers travel as a text.
std::string ListText(const List<int>& zones) { return Write(zones).Text(); }

Json InWorld() {
  auto data = DataManager::instance;
  int world = data->isVisitWorld ? data->visitWorldId : data->GetWorldId();
  return Json::Object().Set("world", world);
}

// World, x and y, on any map that there can be
bool IsPlace(const List<int>& loc) {
  constexpr int kFarthest = 1 << 15;
  auto fits = [](int cell) { return -kFarthest < cell && cell < kFarthest; };
  return loc.Count() >= 3 && fits(loc[1]) && fits(loc[2]);
}

Vec2 Cell(const List<int>& loc) { return {float(loc.Get(1)), float(loc.Get(2))}; }

constexpr size_t kMostZones = 500;  // that wait to be read; others are asked for again
const std::array<const char*, 2> kZones{"/field/objects/v3", "/field/objects/v4"};

// An object that can't be read is left out; the rest of its zone stays.
Ref<ZoneData> ReadZone(const Json& json, const std::set<std::string>& told) {
  auto zone = Make<ZoneData>();
  zone->zone = json["zone"].Int();
  json["objects"].Each([&](const std::string&, const Json& one) {
    if (told.contains(one["_id"].Str())) return;
    Guarded("map object", [&] {
      if (auto fo = Read<FieldObject>(one)) zone->objects.Add(fo);
    });
  });
  return zone;
}

// Whether an object stands where the view was a moment ago. When it goes, nobody tells, and it
// would never go away again. But the view follows the player's own castle, and what he has called.
bool IsBehind(const FieldObject& fo) {
  const auto& me = *DataManager::instance->kingdom;
  const bool isFollowed = (fo.teleport && fo._id == me.fieldObjectId) ||
                          (fo.summon && fo.param["caller"]["kingdomId"].Str() == me._id);
  return IsPlace(fo.loc) && !isFollowed &&
         !Grid::zones.Contains(Grid::GetZoneFromLoc(fo.x(), fo.y()));
}

void ShowFrom(Vec2 cell) {
  auto map = FieldControl::instance;
  const float zoom = std::clamp(settings::GetFloat("zoom", 1), map->ZOOM_MIN, map->ZOOM_MAX);
  map->SetZoom({}, 1, zoom, false);
  Grid::SetZoom(zoom);
  map->SetGrid(cell);  // only now: zones on the way there would be asked for, too
}

// The server has brought the player to another world, and he hasn't asked for that just now.
void Surprise(int world) {
  auto* screen = Find<UIField>();
  if (screen && DataManager::instance->isVisitWorld) {
    screen->OnReturn();
  } else {
    if (UIApp::instance) UIApp::instance->FadeInCloud();
    if (screen) screen->Expect();
  }
  Core::ui()->ClearPopups();  // they tell of the old world
  Core::ui()->AddToast(Common::GetI2Text("world_change_finished", std::to_string(world)));
}

// A window may have come with the map, as the lands do: below it, no finger moves the map.
void BringToFront(FieldControl& map) {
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
    Forget();  // marches that have come home since would be heard until the server answers
    return SocketChannel::Connect();
  }
  if (auto map = FieldControl::instance) {
    BringToFront(*map);
    ShowFrom(Cell(DataManager::instance->kingdom->loc));
  }
  if (UIApp::instance) UIApp::instance->FadeCloud();
  Grid::OnCenterChanged();
}

void SocketIOField::Forget() {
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
  if (Exists()) {
    Emit("/field/leave", Token());
    DataManager::instance->LeaveWorld();
  }
  SocketChannel::Disconnect();
}

void SocketIOField::OnServerConnect() {
  // The line is slow, but it lives: the first zone has as much time again.
  if (auto* screen = tried ? nullptr : Find<UIField>()) screen->Expect();
  stays = stays || Shows();  // the line may be lost again before the answer comes
  Forget();
  auto data = DataManager::instance;
  if (!data->isVisitWorld) return Enter();
  // The connection came back during a visit: without asking again the map would stay empty.
  EmitScrambled("/world/visit/v3", Token().Set("worldId", data->visitWorldId), true);
}

void SocketIOField::OnServerDisconnect() { Core::ui()->ShowServerReconnect(); }

void SocketIOField::OnReconnect() {
  const bool hidden = UIApp::instance && UIApp::instance->clouding;  // it is awaited already
  if (auto* screen = hidden ? nullptr : Find<UIField>()) screen->Expect();
}

void SocketIOField::Enter() { EmitScrambled("/field/enter/v3", Token(), true); }

void SocketIOField::EmitScrambled(const std::string& event, const Json& data, bool globalKey) {
  Emit(event, PayloadUtil::encrypt(data, Key(globalKey)));
}

void SocketIOField::VisitWorld(int worldId) {
  auto data = DataManager::instance;
  if (worldId == data->kingdom->loc.Get(0)) return;
  data->VisitWorld(worldId);
  stays = false;
  Forget();
  packets.clear();
  Emit("/field/leave", Token());
  EmitScrambled("/world/visit/v3", Token().Set("worldId", worldId), true);
}

void SocketIOField::LeaveWorld() {
  DataManager::instance->LeaveWorld();
  stays = false;
  Forget();
  Enter();
}

void SocketIOField::EnterBF() {
  stays = false;
  Forget();
  packets.clear();
  Enter();
  if (auto* screen = Find<UIField>()) screen->Expect();
}

Vec2 SocketIOField::Place(const List<int>& loc) {
  return std::exchange(place, {}).value_or(Cell(loc));
}

void SocketIOField::OnFieldEnter(const Json& data) {
  auto enter = ReadRequired<FieldEnter>(data);
  auto store = DataManager::instance;
  // A war may have ended meanwhile, or the answer that led the player into a war got lost.
  const bool visits = store->isVisitWorld;
  const int before = store->kingdom->loc.Get(0);
  if (enter->kingdom)
    ContestState::PlaceKingdom(data["kingdom"], enter->loc.Get(0) >= Worlds::kFirstBattlefield);
  const bool moved = home != store->kingdom->loc.Get(0);
  home = store->kingdom->loc.Get(0);
  if (home != before) Surprise(home);
  if (visits) return;
  store->bfWorlds = enter->bfWorlds;
  if (enter->map) Grid::InitMapSize(enter->map->width);
  Forget();  // pushes of the world that was left may have come until now
  if (auto map = FieldControl::instance) {
    map->PrepareTiles();
    if (std::exchange(stays, false) && !moved)
      Grid::SetPos(Grid::pos);  // the page may be zoomed at what a window is about
    else
      ShowFrom(Place(enter->loc));
  } else {
    Grid::SetCenter(store->kingdom->loc.Get(1), store->kingdom->loc.Get(2));
    EnterZones(Grid::enterZones);
  }
  if (!enter->dbTime.empty()) store->InitServerTime(enter->dbTime);
}

void SocketIOField::OnWorldVisit(const Json& data) {
  auto enter = ReadRequired<FieldEnter>(data);
  Forget();  // pushes of the world that was left may have come until now
  DataManager::instance->bfWorlds = enter->bfWorlds;
  if (enter->map) Grid::InitMapSize(enter->map->width);
  if (auto map = FieldControl::instance) {
    if (std::exchange(stays, false))
      Grid::SetPos(Grid::pos);
    else
      map->SetGrid(Place(enter->loc));
  }
  zoneCount = 0;
}

// --- zones

void SocketIOField::EnterZones(const List<int>& list) {
  missing = list;
  tries = 0;
  AskForMissing();
}

void SocketIOField::AskForMissing() {
  askedAt = clock::RealNow();
  Json ask = InWorld().Set("zones", ListText(missing)).Set("compType", CompType::xorCompress);
  EmitScrambled("/zone/enter/list/v4", ask, false);
}

// New land would stay empty until the line is found to be broken: what doesn't come is asked for
// again, after longer and longer pauses. Some servers may say nothing of land where nothing stands.
void SocketIOField::AwaitZones() {
  constexpr double kPause = 6;  // seconds without another zone; over satellites one takes five
  constexpr int kMost = 4;
  const bool reads = !zones.empty() || !packets.empty();
  if (missing.empty() || reads || tries >= kMost || !IsOpen()) return;
  if (clock::RealNow() - askedAt < kPause * double(1 << tries)) return;
  tries++;
  AskForMissing();
}

void SocketIOField::LeaveZones(const List<int>& list) {
  Emit("/zone/leave/list/v2", InWorld().Set("zones", ListText(list)));
}
void SocketIOField::EnterZone(int zone) { Emit("/zone/enter", InWorld().Set("zone", zone)); }
void SocketIOField::LeaveZone(int zone) { Emit("/zone/leave", InWorld().Set("zone", zone)); }

// --- pushes

void SocketIOField::Listen() {
  auto keep = [this]<class T>(const char* path, void (DataManager::*take)(const Ref<T>&)) {
    AddCallback(path,
                [take](const Json& json) { (DataManager::instance.get()->*take)(Read<T>(json)); });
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
    Told(json["_id"].Str());
    auto fo = Grid::GetMap(json["_id"].Str());
    if (!fo) return;
    fo->teleport = json["teleport"].Bool() || fo->IsMonster();  // each leaves in its own way
    Grid::RemoveMap(fo);
    Grid::RenderTiles();
  });
  AddCallback("/field/object/update", [this](const Json& json) { OnFieldObjectUpdate(json); });
  AddCallback("/march/objects", [this](const Json& json) {
    for (const auto& mo : ReadList<Ref<MarchObject>>(json["objects"])) marches.Add(mo);
  });
  AddCallback("/march/object/update",
              [this](const Json& json) { marches.Add(Read<MarchObject>(json["mo"])); });
  AddCallbacks(PushChannel::map);
}

void SocketIOField::OnPacket(Packet packet) {
  // Several servers may push the same thing. The last push counts: between two equal pushes there
  // may be a different one.
  std::erase_if(packets, [&](const Packet& waiting) {
    return waiting.event == packet.event && waiting.data == packet.data;
  });
  packets.push_back(std::move(packet));
}

// Nine zones arrive at once, in the middle of a drag: each is read when its turn comes.
Json SocketIOField::Content(const Packet& packet) const {
  const bool zone = std::find(kZones.begin(), kZones.end(), packet.event) != kZones.end();
  return zone ? packet.data : Decoded(packet.data);
}

void SocketIOField::Told(const std::string& id) {
  for (Zone& zone : zones) zone.told.insert(id);
}

void SocketIOField::Drain() {
  SocketChannel::Drain();
  // One zone a step keeps the map moving while it fills. A fast finger leaves many zones behind,
  // and each packet must be read to know its zone.
  constexpr int kMostRead = 8;
  bool drawn = false;
  for (int read = 0; read < kMostRead && !zones.empty() && !drawn; read++) {
    const Zone next = std::move(zones.front());
    zones.pop_front();
    Guarded("zone", [&] {
      const Json zone = Decoded(next.coded);
      missing.Remove(zone["zone"].Int());
      askedAt = clock::RealNow();  // the rest is on its way
      // What the view left behind in the meantime would never go away again.
      if (!Grid::zones.Contains(zone["zone"].Int())) return;
      drawn = true;
      RenderFieldObjects(ReadZone(zone, next.told));
    });
  }
  if (drawn) {
    if (FieldControl::instance && ++zoneCount == 1) {
      if (UIApp::instance) UIApp::instance->FadeCloud();
      BringToFront(*FieldControl::instance);
    }
  }
  AwaitZones();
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
  if (!IsBehind(*fo)) {
    if (!UpdateFieldObject(fo)) return;
  } else if (known) {
    Grid::RemoveMap(known);  // it has moved out of view
  }
  Told(fo->_id);
  Grid::RenderTiles();
}

// An object without a place changes nothing.
Ref<FieldObject> SocketIOField::UpdateFieldObject(const Ref<FieldObject>& fo) {
  if (!IsPlace(fo->loc)) {
    log::Warning("a map object without a place");
    return nullptr;
  }
  // The effect of arriving shows only once.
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
  auto kingdom = DataManager::instance->kingdom;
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
