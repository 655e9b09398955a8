// The world map's grid of cells and zones, and what stands on it.
#pragma once

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

class Grid {
 public:
  static int MAP_SIZE;    // cells a side
  static int ZW, ZH, ZN;  // a zone's width and height in cells; zones a row

  static std::map<int, Ref<FieldObject>> foIndexMap;  // by GetIndex, every covered cell
  static std::map<std::string, Ref<FieldObject>> foIdMap;
  static std::map<std::string, Ref<MarchObject>> marchIdMap;
  static List<int> enterZones, leaveZones;  // around the centre now; no longer
  static Event<> OnCenterChanged, OnZoneChanged;

  static void Reset();
  static void Clear();
  static void InitMapSize(int size);
  static void SetCenter(int x, int y);
  static Vec2 Center() { return center; }
  static int GetIndex(int x, int y) { return x + y * MAP_SIZE; }

  static void SetMap(const Ref<FieldObject>& fo);
  static void RemoveMap(const Ref<FieldObject>& fo);
  static Ref<FieldObject> GetObject(const std::string& id);
  static int CodeAt(int x, int y);  // 0 where the map knows nothing
  static int SizeOf(int code);      // in cells a side
  static void SetMarch(const Ref<MarchObject>& mo);
  static void RenderTiles();

 private:
  static Vec2 center, zone;
};

}  // namespace ostravel
