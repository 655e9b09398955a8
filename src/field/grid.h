// The world map's cells and zones: what is in view, what stands there, and which zones the server
// must tell about. x runs right and y up, 140 units a cell.
#pragma once

#include <unordered_map>

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

class LabelTile;

struct Bound {
  float l = 0, r = 0, t = 0, b = 0;
  bool IsIn(float x, float y, float ex) const;  // up to `ex` beyond each side
  bool IsIn(Vec2 v) const { return IsIn(v.x, v.y, 0); }
  Rect rect() const { return {l, b, r - l, t - b}; }
};

class Grid {
 public:
  static float zoom, beforeZoom;  // now, and before the view went to an object
  static int MAP_SIZE;            // cells a side
  static Event<> OnCenterChanged, OnZoneChanged;
  static constexpr float GW = 140, GH = 140;  // a cell
  static constexpr int ZW = 32, ZH = 32;      // cells of a zone
  static constexpr int LW = 8, LH = 8;        // cells of a land
  // From an object's anchor to its menu, and to where marches end.
  static constexpr Vec2 KINGDOM_MENU_OFFSET{70, 0}, SHRINE_MENU_OFFSET{-70, -70},
      KINGDOM_MOVE_OFFSET{70, 50}, SHRINE_MOVE_OFFSET{-70, -70}, BUILDING_MOVE_OFFSET{70, 50};

  static int ZN;                  // zones a row
  static int zone, zoneX, zoneY;  // in the middle of the view
  static List<int> zones;         // the zones around it
  // Zones to ask for, and to give up, since the view has moved.
  static List<int> enterZones, leaveZones;
  static int centerZone;
  static Vec2 center;          // cell in the middle of the view
  static Vec3 pos;             // the middle of the view, as a place on the map
  static Bound bound, gbound;  // what is in view, on the map and in cells

  static std::unordered_map<int, Ref<FieldObject>> foIndexMap;  // by covered cell
  static std::map<std::string, Ref<FieldObject>> foIdMap;
  static std::map<std::string, Ref<MarchObject>> marchIdMap;

  // --- measures
  static int GetIndex(int x, int y) { return x + y * MAP_SIZE; }
  static bool IsOnMap(int x, int y) { return x >= 0 && y >= 0 && x < MAP_SIZE && y < MAP_SIZE; }
  static Vec2 GetPos(int x, int y) { return {float(x) * GW, float(y) * GH}; }
  static Vec2 GetPos(Vec2 grid) { return GetPos(int(grid.x), int(grid.y)); }
  static Vec2 GetGrid(Vec2 pos);   // the nearest cell
  static Vec2 Nearest(Vec2 cell);  // on the map
  static Vec2 GetDiffGrid(Vec2 pos);
  // Places are world, x, y.
  static float GetDistance(const List<int>& fromLoc, const List<int>& toLoc);
  static int GetZoneFromLoc(int x, int y);
  static List<int> GetZoneListInRoute(const List<int>& fromLoc, const List<int>& toLoc);

  // --- view
  static Vec2 GetCenter() { return center; }
  static void SetZoom(float z) { zoom = z; }
  static void InitMapSize(int mapSize);
  static void SetPos(Vec3 p);
  static void UpdateBound();
  static void SetCenter(int x, int y);
  static void ComputeZone();
  static void RenderTiles();

  // --- what stands on the cells
  static void SetMap(const Ref<FieldObject>& obj);
  static void SetIndexMap(const Ref<FieldObject>& obj, bool isCreate);
  static void SetFieldObjectMap(const Ref<FieldObject>& obj);
  static bool HasMap(const Ref<FieldObject>& obj);
  static void RemoveMap(const Ref<FieldObject>& obj);
  static Ref<FieldObject> GetMap(const std::string& foId);
  static Ref<FieldObject> GetMap(int x, int y);  // never none: an empty cell has code 0
  static Ref<FieldObject> FindAt(int x, int y);  // may be none
  static Ptr<LabelTile> GetTileByIndex(int index);
  static Ptr<LabelTile> GetTileById(const std::string& id);
  static Ptr<LabelTile> GetTileByGrid(int x, int y);

  static void Reset();       // the view
  static void ClearTiles();  // the records stay
  static void Clear();
};

}  // namespace ostravel
