// The push channel of the world map: zones with their objects, marches, visits to other worlds.
#pragma once

#include <optional>
#include <set>

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOField : public SocketChannel {
 public:
  struct CompType {
    static constexpr int none = 0, xor_ = 1, compress = 2, xorCompress = 3;
  };
  static Ptr<SocketIOField> instance();         // created on first use
  int home = 0;                                 // the world of the castle when the map was entered
  bool HasShownZone() const { return zoneCount > 0; }  // at least one zone is shown
  // Some of the visible zones are still being loaded.
  bool IsLoadingZones() const { return !HasShownZone() || (!missing.empty() && tries == 0); }
  // Also true while the map isn't needed.
  bool IsConnected() const override { return !HasSocket() || IsOpen(); }

  void Connect();
  void Disconnect() override;
  void VisitWorld(int worldId);
  std::optional<Vec2> place;  // the cell to show when the next world opens
  void LeaveWorld();
  void EnterBF();
  void EnterZones(const List<int>& zones);
  void LeaveZones(const List<int>& zones);
  void EnterZone(int zone);
  void LeaveZone(int zone);
  Ref<FieldObject> UpdateFieldObject(const Ref<FieldObject>& fo);
  void RenderFieldObjects(const Ref<ZoneData>& zone);
  void ProcessMarchObject(const Ref<MarchObject>& mo);

 protected:
  List<std::string> Addresses() const override;
  void AddHandlers() override;
  void OnServerConnect() override;
  void OnServerDisconnect() override;
  void OnReconnect() override;
  void OnPacket(Packet packet) override;
  void DispatchDuePushes() override;
  Json DataForHandlers(const Packet& packet) const override;

 private:
  void ClearMap();  // drops everything about the current world
  void Enter();     // requests the kingdom's current world
  void EmitScrambled(const std::string& event, const Json& data, bool globalKey);
  // The cell to show first: `place` if set, or else that of `loc`.
  Vec2 TakeStartCell(const List<int>& loc);
  void OnFieldEnter(const Json& data);
  void OnWorldVisit(const Json& data);
  void OnFieldObjectUpdate(const Json& data);
  void RequestMissingZones();
  void RequestLateZones();
  bool RenderNextVisibleZone();  // false if none is waiting
  // there was a push about this object, so the waiting zones are outdated for it
  void SkipInQueuedZones(const std::string& id);
  struct Zone {
    Json coded;
    std::set<std::string> pushed;  // objects with a push since the zone arrived
  };
  std::deque<Zone> zones;
  List<int> missing;  // requested zones that haven't arrived
  int tries = 0;      // how often they were requested again
  double askedAt = 0;
  List<Ref<MarchObject>> marches;
  int zoneCount = 0;
  bool stays = false;  // after a reconnect, keeps the player's view
};

}  // namespace ostravel
