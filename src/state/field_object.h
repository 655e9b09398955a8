// What stands on the world map: kingdoms, fields, monsters, shrines and buildings. Each object has
// one record, which the map, the object's menu and the windows about the object share.
// field/field_object_view.cpp draws the object on the map.
#pragma once

#include "state/forward.h"

namespace ostravel {

class LabelTile;

// Who holds an object.
struct Occupied : Record {
  std::string id, name, allianceId, allianceTag;
  Ref<AllianceFlagData> allianceFlag;
  std::string moId;  // the id of the march that holds the object
  Time started, ended;
  int shield = 0, targetValue = 0, skin = 0, skinGrade = 0, titleCode = 0, worldId = 0;
  bool isWorking = false;
  int skinEnchantLevel = 0;

  std::string GetAllianceTag() const { return allianceTag.empty() ? "" : "[" + allianceTag + "] "; }
  std::string GetName() const { return GetAllianceTag() + name; }
};

struct OpenTime : Record {
  Time started, ended;
};

struct FieldObject : Record {
  std::string _id;
  int code = 0, level = 0;  // code 0: an empty cell
  List<int> loc;            // world, x, y of the anchor cell
  int state = 0;
  Ref<Occupied> occupied;
  Json param;  // what only this kind of object has
  int fireType = 0, distance = 0;
  bool teleport = false, summon = false;  // the effect with which the object comes or leaves
  bool overlap = false;                   // another object hides it
  int debuff = 0;
  Ptr<LabelTile> tile;  // the tile that draws the object now
  Time expired;
  List<int> cells;  // the cells that the object takes: kept by Grid

  FieldObject() = default;
  FieldObject(int x, int y);                // an empty cell
  void Update(const Ref<FieldObject>& fo);  // takes over newer data, and keeps the tile
  Ref<FieldObject> FromMap();               // the map's record with this id, else this one

  // --- kind
  bool IsKingdom() const;
  bool IsResource() const;
  bool IsAllianceResource() const;
  bool IsMonster() const;
  bool IsMagdar() const;
  bool IsRareMonster() const;
  bool IsCharm() const;
  bool IsParliament() const;  // on a battlefield the parliament is also a shrine
  bool IsShrine() const;
  bool IsShrine1() const;
  bool IsShrine2() const;
  bool IsShrine3() const;
  bool IsBFShrine() const;
  bool IsCVCGate() const;
  bool IsCVCFortress() const;
  bool IsCVCAncientTemple() const;
  bool IsCVCBuilding() const;
  bool IsAllianceBuilding() const;
  bool IsAllianceBuilding1() const;
  bool IsAllianceBuilding2() const;
  bool IsAllianceBuilding3() const;
  bool IsBFBuilding() const;
  bool IsBFBuilding1() const;
  bool IsBFBuilding2() const;
  bool IsMonsterFortress() const;
  bool IsHidable() const;  // any other object on the same cell hides this one

  // --- state
  bool IsOccupied() const;
  bool IsOpened() const;    // the server told from when on the object can be attacked
  bool IsInShield() const;  // the object can't be attacked now
  int GetSiegeWorld() const;
  std::string name() const;
  std::string axis() const;  // "(C:12 X:800 Y:1024)"
  std::string pos() const;   // "X:800 Y:1024"
  int x() const { return loc[1]; }
  int y() const { return loc[2]; }
  int index() const;  // the index of the anchor cell
  int size() const;   // cells a side
  bool Covers(int x, int y) const;
  bool IsVisible();

  // --- tile. All of it does nothing while there is no map to see.
  void Update();  // draws the object, on a new tile when it has come into view
  void UpdateTile();
  void AttachTile();
  void Show();
  void Hide();
  void Render();
  void RemoveTile();

  // --- view: goes to the object while a window is about it, and back
  void Focus();
  void Unfocus();
  void ZoomFocus();

  // --- effects that show once, on tiles that have them
  void Teleport();
  void Summon();
  void Debuff(int which);
  void ActiveSkill(int skillCode, int skillLv);
};

}  // namespace ostravel
