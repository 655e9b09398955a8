// Handlers for the login and for entering the kingdom.
#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "field/grid.h"
#include "net/api_account.h"
#include "net/api_chat.h"
#include "net/api_city.h"
#include "net/api_items.h"
#include "net/api_quest.h"
#include "net/api_treasures.h"
#include "net/api_war.h"
#include "net/handlers.h"
#include "net/network.h"
#include "net/socket_io_chat.h"
#include "net/socket_io_kingdom.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "services/payload_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/social_state.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// --- the login

// The lists and keys of the login are in Base64.
std::string Unscrambled(const Json& member) { return PayloadUtil::decrypt(member.Str(), ""); }

List<std::string> ReadPaths(const Json& member) {
  return ReadList<std::string>(Json::Parse(Unscrambled(member)));
}

// Three parts joined by "-", as JSON text or plain: the second and third are the keys.
void StoreXorKeys(const Json& hash) {
  auto keys = Data()->cryptoXORInfo;
  keys->Reset();
  if (!hash) return;
  std::string text = Unscrambled(hash);
  if (Json quoted = Json::Parse(text); quoted.IsText()) text = quoted.Str();
  const List<std::string> parts = Split(text, '-');
  keys->SetGlobalXorSeed(parts.Get(1));
  keys->SetUserXorSeed(parts.Get(2));
}

void StoreLoginAndReconnectIfChanged(const Json& reply) {
  auto data = Data();
  Tracker::Event("login");
  if (reply["joined"].Bool()) Tracker::Event("register");
  const std::string before = std::exchange(data->authToken, reply["token"].Str());
  data->user = Read<UserData>(reply["user"]);
  if (reply.Has("lstProtect")) data->lstProtect = ReadPaths(reply["lstProtect"]);
  if (reply.Has("compressApi")) data->lstCompressing = ReadPaths(reply["compressApi"]);
  StoreXorKeys(reply["regionHash"]);
  if (reply["verisoul"].Bool()) Core::StartFraudSignal(data->user->_id);
  Tracker::UserProperty(reply["property"]);
  if (data->kingdom && before != data->authToken) SocketChannel::ReconnectAllOpened();
}

void SaveTokenIfAutoLogin(bool hasAgreed) {
  auto data = Data();
  if (hasAgreed && data->keepLogin) secrets::Set(LoginKeys::TokenSecretName(), data->authToken);
}

bool HasAccountAcceptedTerms() {
  const auto& user = Data()->user;
  return user && user->agree;
}

void Login(const Json& reply) {
  StoreLoginAndReconnectIfChanged(reply);
  SaveTokenIfAutoLogin(HasAccountAcceptedTerms());
}

// A player with a stored login has accepted the terms. The server may not know that yet, if his
// first session was interrupted.
void HandleStoredLoginReply(const Json& reply) {
  StoreLoginAndReconnectIfChanged(reply);
  SaveTokenIfAutoLogin(HasAccountAcceptedTerms() ||
                       !secrets::Get(LoginKeys::TokenSecretName()).empty());
}

void Link(const Json& reply) { Data()->user = Read<UserData>(reply["user"]); }

void Join(const Json& reply) {
  Tracker::Event("login");
  if (reply["joined"].Bool()) Tracker::Event("register");
  Link(reply);
}

// --- the kingdom

// False if the kingdom can't be read. Errors in other parts don't keep the player out.
bool StoreKingdom(const Json& reply) {
  auto data = Data();
  data->there.clear();  // from now on, each query of the city is retried until it is answered once
  Guarded("networks", [&] {
    if (reply["networks"].IsObject())
      ReadInto(reply["networks"], ClassOf<ConnectURL>(), Consts::Connect::URL.get());
  });
  Ref<KingdomData> entered;
  Guarded("kingdom", [&] { entered = Read<KingdomData>(reply["kingdom"]); });
  if (!entered) return false;
  data->kingdom = entered;
  if (entered->alliance) entered->allianceId = entered->alliance->_id;
  data->country = reply["ct"].Str();
  Guarded("captcha", [&] { data->captcha = Read<CaptchaData>(reply["captcha"]); });
  Guarded("match3", [&] {
    if (reply.Has("match3")) data->match3Info = Read<PuzzleStatusInfo>(reply["match3"]);
  });
  Guarded("blockIds", [&] {
    if (reply.Has("blockIds")) data->blockUserIds = ReadList<std::string>(reply["blockIds"]);
  });
  return true;
}

void RenewChannelAndFetchChat() {
  auto chat = SessionState<SocialState>();
  const std::string chosen = chat->channel;
  const std::string& alliance = Data()->kingdom->allianceId;
  chat->SetChannelToWorld();
  APIService::ChatLogs(chat->channel, false);
  if (!alliance.empty()) APIService::ChatLogs("a" + alliance, false);
  // a reconnect keeps the selected channel
  if (!chosen.starts_with("w")) chat->SetChannelToAllience();
}

// Fetches everything that the main screen shows.
void FetchCityData() {
  APIService::WallInfo();
  APIService::MainQuest();
  Network::Coalesce(APIService::ItemList());
  APIService::TreasureList();
  APIService::EventList();
  APIService::CVCOpen();
  APIService::RouletteOpen();
}

void EnterCityOrTutorialUnlessOnMap() {
  auto kingdom = Data()->kingdom;
  // After a reconnect on the map, or on the way there, the player stays on the map. A lesson is
  // restarted.
  const bool onMap =
      GameSceneManager::GetLoadingOrCurrentScene() == GameSceneManager::SCENE_IDX::field;
  if (onMap && !kingdom->IsTutorial()) return;
  Grid::SetCenter(kingdom->loc.Get(1), kingdom->loc.Get(2));
  GameSceneManager::EnterCityOrTutorial();
}

void EnterKingdom(const Json& reply) {
  if (!StoreKingdom(reply)) return Core::ui()->AddErrorCode("kingdom");
  SocketIOKingdom::instance()->Connect();
  SocketIOChat::instance()->Connect();
  RenewChannelAndFetchChat();
  Data()->SetDeviceInfo();
  APIService::SetDeviceInfo();
  FetchCityData();
  EnterCityOrTutorialUnlessOnMap();
  On<KingdomEntered>::Publish({});
}

const OnReply replies[]{{"/auth/login", Login},
                        {"/auth/connect", HandleStoredLoginReply},
                        {"/auth/join", Join},
                        {"/auth/link", Link},
                        {"/kingdom/enter",
                         EnterKingdom,
                         OnReply::kRetriedSnapshot,
                         {"/resource/update", "/crystal/update", "/troop/update", "/building/new",
                          "/building/update"}}};

}  // namespace
}  // namespace ostravel
