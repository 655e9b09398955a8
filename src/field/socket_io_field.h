// The world map's channel: zones with their objects, marches, visits to other worlds.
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
  static Ptr<SocketIOField> instance();  // made on first use, and kept
  static bool AllConnected() { return instance()->IsConnected(); }
  int home = 0;                                 // the world in which this map has the castle
  bool Shows() const { return zoneCount > 0; }  // something of the world in view
  // More of the land in view is on its way.
  bool Fills() const { return !Shows() || (!missing.empty() && tries == 0); }
  // Also true while the map isn't needed.
  bool IsConnected() const override { return !Exists() || IsOpen(); }

  void Connect();
  void Disconnect() override;
  void VisitWorld(int worldId);
  std::optional<Vec2> place;  // the cell to look at in the world that opens next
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
  void Listen() override;
  void OnServerConnect() override;
  void OnServerDisconnect() override;
  void OnReconnect() override;
  void OnPacket(Packet packet) override;
  void Drain() override;
  Json Content(const Packet& packet) const override;

 private:
  void Forget();  // everything of the world that is left
  void Enter();   // asks for the world that the kingdom is in
  void EmitScrambled(const std::string& event, const Json& data, bool globalKey);
  // The cell to show first: `place` if that is set, else that of `loc`.
  Vec2 Place(const List<int>& loc);
  void OnFieldEnter(const Json& data);
  void OnWorldVisit(const Json& data);
  void OnFieldObjectUpdate(const Json& data);
  void AskForMissing();
  void AwaitZones();
  void Told(const std::string& id);  // newer than what the waiting zones say
  struct Zone {
    Json coded;
    std::set<std::string> told;  // objects that were heard of since
  };
  std::deque<Zone> zones;
  List<int> missing;  // zones that were asked for, and have not come yet
  int tries = 0;      // how often the missing zones were asked for again
  double askedAt = 0;
  List<Ref<MarchObject>> marches;
  int zoneCount = 0;
  bool stays = false;  // the player looks on where he did when the line was lost
};

}  // namespace ostravel
