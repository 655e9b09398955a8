#include "state/data_manager.h"

#include "chain/wallet_manager.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "net/api_account.h"
#include "net/api_alliance.h"
#include "net/api_chat.h"
#include "net/api_city.h"
#include "net/api_items.h"
#include "net/api_quest.h"
#include "net/api_treasures.h"
#include "net/api_war.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "net/socket_io_chat.h"
#include "net/socket_io_kingdom.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/on.h"
#include "services/payload_util.h"
#include "services/time_manager.h"
#include "services/version_info.h"
#include "shop/billing_manager.h"
#include "state/alliance_records.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/shop_records.h"
#include "state/social_state.h"
#include "ui/game_scene_manager.h"
#include "ui/popup.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// The login's lists and keys come in Base64.
Json Decoded(const Json& member) { return Json::Parse(PayloadUtil::decrypt(member.Str(), "")); }

const On<HostBegins> begins{[](const HostBegins& host) { DataManager::InitApp(host.text); }};

}  // namespace

FIELDS(DataManager, Root)

Ptr<DataManager> DataManager::instance;

DataManager::DataManager()
    : version(Make<VersionInfo>(1758)),
      cryptoXORInfo(Make<CryptoXORInfo>()),
      usedItem(Make<RewardItemData>()) {}

void DataManager::Wake() {
  if (instance) return node()->Destroy();  // the start-up scene was entered again
  instance = this;
  node()->Persist();
  deviceInfo.Set("build", build);
  NewDay();
}

void DataManager::Start() {
  Core::billing()->Init();
  Core::wallet()->Init();
  authToken = secrets::Get("auth_token");
  ListenToReplies();
  // City buildings count the caravan's visits from here.
  if (settings::GetText("caravan").empty()) settings::SetText("caravan", IsoTime(clock::Wall()));
  allianceRecommendTimer =
      Core::time()->Interval(Handler(this, &DataManager::CheckAllianceRecommend), 120);
  EveryFixedFrame(Handler(this, &DataManager::CheckNewDay));
}

void DataManager::OnDestroy() { EventManager::StopListening(this); }

void DataManager::InitApp(const std::string& value) {
  if (!instance) return;  // the game was given up while the host was still answering
  const List<std::string> fields = Split(value, '^');
  instance->platform = fields.Get(0);
  instance->pushId = fields.Get(1);
  Json referrer = Json::Parse(fields.Get(2));
  instance->referrer = referrer.IsObject() ? referrer : Json();
}

void DataManager::SetDeviceInfo() {
  const Device& device = Device::This();
  deviceInfo.Set("OS", device.system);
  deviceInfo.Set("country", device.country_name);
  deviceInfo.Set("language", device.language_name);
  deviceInfo.Set("bundle", Config::Identifier());
  deviceInfo.Set("version", version->GetString());
  deviceInfo.Set("platform", platform);
  deviceInfo.Set("pushId", pushId);
  deviceInfo.Set("build", build);
}

// --- login

void DataManager::OnLogin(const std::string&, Reply json) {
  if (!json["result"].Bool()) return;
  authToken = json["token"].Str();
  user = Read<UserData>(json["user"]);
  if (json.Has("lstProtect")) lstProtect = ReadList<std::string>(Decoded(json["lstProtect"]));
  if (json.Has("compressApi")) lstCompressing = ReadList<std::string>(Decoded(json["compressApi"]));
  cryptoXORInfo->Reset();
  if (json.Has("regionHash")) {
    // Three parts joined by "-", as a JSON text or bare: the second and third are the keys.
    std::string text = PayloadUtil::decrypt(json["regionHash"].Str(), "");
    if (Json quoted = Json::Parse(text); quoted.IsText()) text = quoted.Str();
    const List<std::string> parts = Split(text, '-');
    cryptoXORInfo->SetGlobalXorSeed(parts.Get(1));
    cryptoXORInfo->SetUserXorSeed(parts.Get(2));
  }
  if (user && user->agree && keepLogin) secrets::Set("auth_token", authToken);
  if (json["verisoul"].Bool()) Core::StartFraudSignal(user->_id);
  Tracker::UserProperty(json["property"]);
}

void DataManager::OnJoin(const std::string&, Reply json) {
  if (json["result"].Bool()) user = Read<UserData>(json["user"]);
}

void DataManager::OnKingdomEnter(const std::string&, Reply json) {
  if (!json["result"].Bool()) {
    // Asked by the game itself while the city stands: it would go on showing old news.
    if (json["noAnswer"].Bool() && !Network::IsOver(json) && kingdom &&
        SocketIOKingdom::AllConnected())
      Core::time()->Invoke(Handler(this, [] { SocketIOKingdom::instance()->AskAnew(); }), 3);
    return;
  }
  there.clear();
  Guarded("networks", [&] {
    if (json["networks"].IsObject())
      ReadInto(json["networks"], ClassOf<ConnectURL>(), Consts::Connect::URL.get());
  });
  Ref<KingdomData> entered;
  Guarded("kingdom", [&] { entered = Read<KingdomData>(json["kingdom"]); });
  if (!entered) return Core::ui()->AddErrorCode("kingdom");
  kingdom = entered;
  country = json["ct"].Str();
  // Nobody stays outside because one of these can't be read.
  Guarded("captcha", [&] { captcha = Read<CaptchaData>(json["captcha"]); });
  Guarded("match3", [&] {
    if (json.Has("match3")) match3Info = Read<PuzzleStatusInfo>(json["match3"]);
  });
  Guarded("blockIds", [&] {
    if (json.Has("blockIds")) blockUserIds = ReadList<std::string>(json["blockIds"]);
  });
  SocketIOKingdom::instance()->Connect();
  SocketIOChat::instance()->Connect();

  if (kingdom->alliance) kingdom->allianceId = kingdom->alliance->_id;
  auto chat = Mine<SocialState>();
  const std::string chosen = chat->channel;
  chat->SetChannelToWorld();
  APIService::ChatLogs(chat->channel, false);
  if (!kingdom->allianceId.empty()) APIService::ChatLogs("a" + kingdom->allianceId, false);
  if (!chosen.starts_with("w")) chat->SetChannelToAllience();  // a lost line changes no choice
  SetDeviceInfo();
  APIService::SetDeviceInfo();
  APIService::WallInfo();
  APIService::MainQuest();
  APIService::ItemList();
  APIService::TreasureList();
  APIService::EventList();
  APIService::CVCOpen();
  APIService::RouletteOpen();
  // Whoever lost his line on the map, or on the way there, goes on there.
  const bool onMap = GameSceneManager::GetNextScene() == GameSceneManager::SCENE_IDX::field;
  if (!onMap || IsTutorial()) GameSceneManager::Enter();  // but a lesson begins anew
}

void DataManager::CheckAllianceRecommend() {
  if (!kingdom || !kingdom->allianceId.empty()) return;
  if (GameSceneManager::InLesson() || Scenes::Active() == "gameStatic") return;
  if (Find<Popup>()) return;  // who is busy, or looking for one, is asked later
  Core::time()->ClearInterval(allianceRecommendTimer);
  APIService::AllianceRecommend();
}

Ref<Record>& PartOfState(const std::type_info& type) {
  return DataManager::instance->parts[std::type_index(type)];
}

void DataManager::Clear() {
  static_cast<PlayerState&>(*this) = {};
  popupInitParam.reset();
  usedItem = Make<RewardItemData>();
  usedItemGone = false;
}

// --- worlds

bool DataManager::IsInBF() const {
  if (isVisitWorld) return visitWorldId > 9999;
  return kingdom && kingdom->bf && kingdom->bf->status == Consts::BFStatus::online;
}
bool DataManager::IsInCVC() const { return isVisitWorld ? visitWorldId > 99999 : IsInBF(); }
int DataManager::GetWorldId() const {
  return IsInBF() && kingdom->bf ? kingdom->bf->worldId : kingdom->worldId;
}
int DataManager::GetBfWorldIdx(int continent) const { return bfWorlds.IndexOf(continent); }
void DataManager::VisitWorld(int worldId) {
  visitWorldId = worldId;
  isVisitWorld = true;
}
void DataManager::LeaveWorld() {
  isVisitWorld = false;
  visitWorldId = 0;
}
bool DataManager::IsMyKingdom(const std::string& id) const { return kingdom && kingdom->_id == id; }
bool DataManager::IsKing() const { return kingdom->congressTitle == Consts::ShrineTitleCode::king; }
bool DataManager::IsKingQueen() const {
  return IsKing() || kingdom->congressTitle == Consts::ShrineTitleCode::queen;
}
bool DataManager::IsTutorial() const { return kingdom && kingdom->IsTutorial(); }
bool DataManager::IsReviewActive() const {
  if (Config::IsKorea() || reviewType == 2) return false;
  return reviewType == 1 ? kingdom && !kingdom->publicKey.empty() : !review;
}

}  // namespace ostravel
