// The world map's cells and zones: the visible part, the objects, and the zones to fetch. x goes
// right, y goes up; a cell has 140 units.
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
  // The current zoom, and the one before the view moved to an object.
  static float zoom, beforeZoom;
  static int MAP_SIZE;  // cells on each side
  static Event<> OnCenterChanged, OnZoneChanged;
  static constexpr float GW = 140, GH = 140;  // a cell
  static constexpr int ZW = 32, ZH = 32;      // cells of a zone
  static constexpr int LW = 8, LH = 8;        // cells of a plot of land
  // Offsets from an object's anchor to its menu, and to the end of marches.
  static constexpr Vec2 KINGDOM_MENU_OFFSET{70, 0}, SHRINE_MENU_OFFSET{-70, -70},
      KINGDOM_MOVE_OFFSET{70, 50}, SHRINE_MOVE_OFFSET{-70, -70}, BUILDING_MOVE_OFFSET{70, 50};

  static int ZN;                  // zones in a row
  static int zone, zoneX, zoneY;  // in the middle of the view
  static List<int> zones;         // the zones around the view
  // Zones to subscribe to, and to unsubscribe from, since the view has moved.
  static List<int> enterZones, leaveZones;
  static int centerZone;
  static Vec2 center;          // the cell in the middle of the view
  static Vec3 pos;             // the middle of the view in map units
  static Bound bound, gbound;  // the visible area in map units and in cells

  static std::unordered_map<int, Ref<FieldObject>> foIndexMap;  // by occupied cell
  static std::map<std::string, Ref<FieldObject>> foIdMap;
  static std::map<std::string, Ref<MarchObject>> marchIdMap;

  // --- geometry
  static int GetIndex(int x, int y) { return x + y * MAP_SIZE; }
  static bool IsOnMap(int x, int y) { return x >= 0 && y >= 0 && x < MAP_SIZE && y < MAP_SIZE; }
  static Vec2 GetPos(int x, int y) { return {float(x) * GW, float(y) * GH}; }
  static Vec2 GetPos(Vec2 grid) { return GetPos(int(grid.x), int(grid.y)); }
  static Vec2 GetGrid(Vec2 pos);   // the nearest cell
  static Vec2 ClampToMap(Vec2 cell);  // limited to the map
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

  // --- objects on cells
  static void SetMap(const Ref<FieldObject>& obj);
  static void SetIndexMap(const Ref<FieldObject>& obj, bool isCreate);
  static void SetFieldObjectMap(const Ref<FieldObject>& obj);
  static bool HasMap(const Ref<FieldObject>& obj);
  static void RemoveMap(const Ref<FieldObject>& obj);
  static Ref<FieldObject> GetMap(const std::string& foId);
  static Ref<FieldObject> GetMap(int x, int y);  // never null: an empty cell has code 0
  static Ref<FieldObject> FindAt(int x, int y);  // may be null
  static Ptr<LabelTile> GetTileByIndex(int index);
  static Ptr<LabelTile> GetTileById(const std::string& id);
  static Ptr<LabelTile> GetTileByGrid(int x, int y);

  static void Reset();       // resets the view
  static void ClearTiles();  // keeps the records
  static void Clear();
};

}  // namespace ostravel
