// A march on the world map. The server sends places and times; its position at any moment follows
// from these and the server's clock. march/march_object_view.cpp computes the way on the map and
// draws the march.
#pragma once

#include "state/forward.h"

namespace ostravel {

class MarchView;

struct MarchObject : Record {
  static constexpr float SPY_SIZE = 50, NORMAL_SIZE = 120, RALLY_SIZE = 150, SHRINE_SIZE = 200,
                         KINGDOM_SIZE = 120, FO_SIZE = 80;
  static constexpr int MARCH_STATUS = 0, RETURN_STATUS = 1, ATTACK_STATUS = 2;

  std::string _id, kingdomId, allianceId;
  List<int> fromLoc{0, 0, 0}, toLoc{0, 0, 0};  // world, x, y
  int marchType = 0;
  int time = 0;  // seconds from startTime to the end of this stage
  int distance = 0;
  List<Ref<TroopsData>> troops;
  Ref<KingdomData> kingdom;
  std::string targetShrineId, targetMonsterId, targetKingdomId, targetBuildingId;
  bool isRally = false, useBoost = false;
  List<int> zoneList;  // the zones that the way crosses
  bool isBF = false;
  int worldId = 0, state = 0;
  int attackTime = 0;  // seconds from startTime to the end of the fight
  Time startTime, endTime;
  Json param;
  Ref<DragoData> drago;

  Ptr<MarchView> view;

  // The way on the map, valid after Compute.
  bool computed = false;
  // Start, end, their difference, and its direction (of length 1).
  Vec2 ps, pe, diff, direct;
  float rot = 0;   // of the figures, in degrees anticlockwise
  int rotfix = 0;  // direction of the figures: 0 up, 45, ..., 315 clockwise
  // start and end of the figures' movement, and their difference
  Vec2 ms, me, range;
  std::string mover = "MarchBattle";  // the template of the figures

  float flow() const;  // seconds since startTime

  void Update(const Ref<MarchObject>& mo);  // takes over newer data of the same march
  void Compute();
  const std::string& GetMover();
  Vec2 GetEndOffset() const;
  int GetStatus() const;
  Vec3 GetPos() const;
  int GetAllianceType() const;  // 0 own, 1 allied, 2 hostile, 3 others

  bool HasAttackType() const;  // it fights at the end of its way
  bool IsAttack() const;
  bool IsTimeout() const;
  // The troops are inside their target, or at the meeting place of a rally.
  bool IsEntered() const;
  bool IsRemoved() const;
  bool IsVisible() const;
  bool HasLine() const;
  bool IsLineIn() const;  // part of the way is in view
  bool IsLeaveZone();     // no part of the way is in the loaded zones

  // --- on the map
  void Render();
  Ptr<MarchView> GetView();
  Ptr<Node> GetOrAddFigures();  // null while no map is shown
  bool AreFiguresShown() const;
  bool IsUnder(Vec2 finger) const;  // `finger` is a position on the map
  void RemoveView();
  void Remove();
  void Leave();  // removes the march from the map, unless it is the player's own
};

}  // namespace ostravel
