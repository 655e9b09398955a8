// Troops on their way over the world map. The server tells where and when; the way, the place at
// any moment and what becomes of the march follow from that and the server's clock. The way on the
// map, and how the march shows there, is the business of march/march_object_view.cpp.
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
  int time = 0;  // seconds from startTime to the end of this leg
  int distance = 0;
  List<Ref<TroopsData>> troops;
  Ref<KingdomData> kingdom;
  std::string targetShrineId, targetMonsterId, targetKingdomId, targetBuildingId;
  bool isRally = false, useBoost = false;
  List<int> zoneList;  // that the way crosses
  bool isBF = false;
  int worldId = 0, state = 0;
  int attackTime = 0;  // seconds from startTime until the fight is over
  Time startTime, endTime;
  Json param;
  Ref<DragoData> drago;

  Ptr<MarchView> view;

  // The way, on the map: known once `computed`.
  bool computed = false;
  Vec2 ps, pe, diff, direct;          // start, end, from one to the other, and that of length 1
  float rot = 0;                      // of the figures, in degrees anticlockwise
  int rotfix = 0;                     // which way they look: 0 up, 45, ..., 315 clockwise
  Vec2 ms, me, range;                 // where they set out and stop
  std::string mover = "MarchBattle";  // the template of the figures

  float flow() const;  // seconds since startTime

  void Update(const Ref<MarchObject>& mo);  // the same march, told anew
  void Compute();
  const std::string& GetMover();
  Vec2 GetEndOffset() const;
  int GetStatus() const;
  Vec3 GetPos() const;
  int GetAllianceType() const;  // 0 own, 1 allied, 2 hostile, 3 others

  bool Strikes() const;  // at the end of its way
  bool IsAttack() const;
  bool IsTimeout() const;
  bool IsEntered() const;  // into its target, or the place where others gather
  bool IsRemoved() const;
  bool IsVisible() const;
  bool HasLine() const;
  bool IsLineIn() const;  // some of the way is in view
  bool IsLeaveZone();     // none of the way is in the zones around the view

  // --- on the map
  void Render();
  Ptr<MarchView> GetView();
  void RemoveView();
  void Remove();
  void Leave();  // the player's own marches stay
};

}  // namespace ostravel
