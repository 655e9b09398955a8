// An object on the world map: a kingdom, field, monster, shrine or building. Each has one record,
// which the map, its menu and the windows about it share. field/field_object_view.cpp draws it.
#pragma once

#include "state/forward.h"

namespace ostravel {

class LabelTile;

// The holder of an object.
struct Occupied : Record {
  std::string id, name, allianceId, allianceTag;
  Ref<AllianceFlagData> allianceFlag;
  std::string moId;  // id of the march that holds it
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
  Json param;  // data that only this kind of object has
  int fireType = 0, distance = 0;
  // how it appears: a castle that was moved, or a monster that was summoned
  bool teleport = false, summon = false;
  bool overlap = false;  // hidden by another object
  int debuff = 0;
  Ptr<LabelTile> tile;  // draws the object while it is in view
  Time expired;
  List<int> cells;  // the cells that it takes, set by Grid

  FieldObject() = default;
  FieldObject(int x, int y);                // an empty cell
  void Update(const Ref<FieldObject>& fo);  // takes over newer data, and keeps the tile
  Ref<FieldObject> FromMap();               // the map's record with this id, or else this one

  // --- kind
  bool IsKingdom() const;
  bool IsResource() const;
  bool IsAllianceResource() const;
  bool IsMonster() const;
  bool IsMagdar() const;
  bool IsRareMonster() const;
  bool IsCharm() const;
  bool IsParliament() const;  // on a battlefield, the parliament is also a shrine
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
  bool IsHidable() const;  // hidden by any other object on the same cell

  // --- state
  bool IsOccupied() const;
  bool IsOpened() const;    // it can be attacked now: the time that the server named has come
  bool IsInShield() const;  // it can't be attacked now
  int GetSiegeWorld() const;
  std::string name() const;
  std::string axis() const;  // "(C:12 X:800 Y:1024)"
  std::string pos() const;   // "X:800 Y:1024"
  int x() const { return loc[1]; }
  int y() const { return loc[2]; }
  int index() const;  // the index of the anchor cell
  int size() const;   // width and height in cells
  bool Covers(int x, int y) const;
  bool IsVisible();

  // --- tile. These functions do nothing while no map is shown.
  void Update();  // draws the object, on a new tile if it has just come into view
  void UpdateTile();
  void AttachTile();
  void Show();
  void Hide();
  void Render();
  void RemoveTile();

  // --- view: moves to the object while a window is about it, and back
  void Focus();
  void Unfocus();
  void ZoomFocus();

  // --- effects that are shown once
  void Teleport();
  void Summon();
  void Debuff(int which);
  void ActiveSkill(int skillCode, int skillLv);
};

}  // namespace ostravel
