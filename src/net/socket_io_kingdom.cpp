#include "net/socket_io_kingdom.h"

#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "net/api_treasures.h"
#include "net/common_reply.h"
#include "net/core_state.h"
#include "net/network.h"
#include "services/connect.h"
#include "services/on.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/shop_records.h"

namespace ostravel {

FIELDS(SocketIOKingdom, Root)

Ptr<SocketIOKingdom> SocketIOKingdom::instance() { return Singleton<SocketIOKingdom>(); }

List<std::string> SocketIOKingdom::Addresses() const { return Consts::Connect::URL->kingdoms; }

void SocketIOKingdom::OnServerDisconnect() { On<ConnectionLost>::Publish({}); }

void SocketIOKingdom::Disconnect() {
  stale = false;
  SocketChannel::Disconnect();
}

void SocketIOKingdom::DispatchDuePushes() {
  SocketChannel::DispatchDuePushes();
  if (stale) ResyncOnceInGame();
}

void SocketIOKingdom::ResyncOnceInGame() {
  const std::string scene = Scenes::Active();
  stale = scene == "Title" || scene == "App";
  if (stale || scene == "TutorialActing") return;
  Network::RefetchLostAndPendingQueries();
  FetchCoreState();
}

void SocketIOKingdom::UpdateBuilding(const Json& frame) {
  auto building = ReadRequired<Buildings>(DecodePayload(frame));
  Data()->BuildUpdate(building);
  if (building->code == Consts::BuildingCode::treasurehouse) APIService::TreasureList();
}

void SocketIOKingdom::AddHandlers() {
  AddStateHandlers();
  AddPushHandlers(PushChannel::kingdom);
}

// Pushes that change the core of the kingdom.
void SocketIOKingdom::AddStateHandlers() {
  Ptr<DataManager> data = Data();
  // The usual form: reads a record and passes it to a method of DataManager.
  auto keep = [this, &data]<class T>(const char* path, void (DataManager::*take)(const Ref<T>&)) {
    AddCallback(path, [data, take](const Json& json) { ((*data).*take)(ReadRequired<T>(json)); });
  };
  keep("/task/new", &DataManager::TaskNew);
  keep("/task/update", &DataManager::TaskUpdate);
  keep("/research/update", &DataManager::ResearchUpdate);
  keep("/troop/update", &DataManager::TroopUpdate);
  keep("/wall/update", &DataManager::WallUpdate);
  keep("/crystal/update", &DataManager::CrystalUpdate);
  keep("/power/update", &DataManager::PowerUpdate);
  keep("/item/update", &DataManager::ItemUpdate);
  keep("/reddot/update", &DataManager::ReddotUpdate);
  keep("/alarm/update", &DataManager::AlarmUpdate);
  keep("/ap/update", &DataManager::APUpdate);
  keep("/vip/update", &DataManager::VIPUpdate);
  keep("/actionPoint/update", &DataManager::ActionPointUpdate);
  keep("/dragoActionPoint/update", &DataManager::DragoActionPointUpdate);
  keep("/lord/level/update", &DataManager::LordLevelUpdate);
  keep("/lord/exp/update", &DataManager::LordExpUpdate);
  AddCallback("/resource/update", [data](const Json& json) {
    auto update = ReadRequired<ResourceUpdate>(json);
    if (CommonReply::AcceptIfNewer(json)) data->ResourceUpdate(update);
  });
  AddCallback("/reddot/list", [data](const Json& json) { data->ReddotList(ReadList<int>(json)); });
  AddCallback("/buff/list",
              [data](const Json& json) { data->BuffList(ReadList<Ref<KingdomBuffData>>(json)); });
  AddCallback("/boost/update",
              [data](const Json& json) { data->BoostUpdate(ReadList<List<float>>(json)); });
  keep("/building/new", &DataManager::BuildNew);
  AddCallback("/building/update", &SocketIOKingdom::UpdateBuilding);
  AddCallback("/building/update/v2", &SocketIOKingdom::UpdateBuilding);
}

}  // namespace ostravel
