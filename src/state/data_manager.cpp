/*
 * Sets up the one DataManager and answers questions about the player's world and rank. Wake claims
 * the instance and keeps it across scenes, Start reads the saved token and announces that the
 * manager is ready, and the host's start text arrives through InitApp. SetDeviceInfo copies what
 * InitApp stored, so it has to run after it. The slot functions hand out feature state from two
 * maps: one is emptied by Clear, the other outlives it.
 */
#include "state/data_manager.h"

#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "services/connect.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "services/payload_util.h"
#include "services/version_info.h"
#include "state/contest_codes.h"
#include "state/core_records.h"
#include "state/events.h"

namespace ostravel {
namespace {

// Subscribed during static initialization, before any DataManager exists. The static InitApp
// therefore checks the instance itself.
const On<HostReady> begins{[](const HostReady& host) { DataManager::InitApp(host.text); }};

}  // namespace

FIELDS(DataManager, Root)

Ptr<DataManager> DataManager::instance;

DataManager::DataManager()
    : version(Make<VersionInfo>(1758)), cryptoXORInfo(Make<CryptoXORInfo>()) {}

void DataManager::Wake() {
  if (instance) return node()->Destroy();  // the start-up scene was entered again
  instance = this;
  node()->KeepRootAcrossScenes();
  deviceInfo.Set("build", build);
  NewDay();
}

void DataManager::Start() {
  authToken = secrets::Get(LoginKeys::TokenSecretName());
  // City buildings count the caravan's visits from this time.
  if (settings::GetText("caravan").empty()) settings::SetText("caravan", IsoTime(clock::Wall()));
  // The day can change while the game stays open, so the check runs on every fixed frame.
  EveryFixedFrame(Handler(this, &DataManager::StartNewDayIfDue));
  On<DataManagerStarted>::Publish({});
}

void DataManager::InitApp(const std::string& value) {
  if (!instance) return;  // the game was closed while the host was still answering
  const List<std::string> fields = Split(value, '^');
  instance->platform = fields.Get(0);
  instance->pushId = fields.Get(1);
  Json referrer = Json::Parse(fields.Get(2));
  // A referrer that is not a JSON object is replaced by an empty value, so readers can look up
  // keys without testing its kind.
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

// The first use of a type creates a null slot. The reference must not be held across Clear, which
// destroys the map's entries.
Ref<Record>& SessionStateSlot(const std::type_info& type) {
  return Data()->parts[std::type_index(type)];
}

// Filed by kingdom id as well as type, so two accounts on one device do not see each other's
// state.
Ref<Record>& RetainedStateSlot(const std::type_info& type) {
  auto data = Data();
  return data->kept[{data->kingdom ? data->kingdom->_id : "", std::type_index(type)}];
}

void DataManager::Clear() {
  // Assigns the PlayerState part only, so the server clock, the device data and `kept` survive a
  // logout. A new member that must vanish with the account belongs in PlayerState.
  static_cast<PlayerState&>(*this) = {};
  popupInitParam.reset();
}

// --- worlds

bool DataManager::IsInBF() const {
  // A visit overrides the kingdom's own status. World 10000 already counts here, but IsInCVC needs
  // at least 100000.
  if (isVisitWorld) return visitWorldId > 9999;
  return kingdom && kingdom->bf && kingdom->bf->status == Consts::BFStatus::online;
}
bool DataManager::IsInCVC() const { return isVisitWorld ? visitWorldId > 99999 : IsInBF(); }
int DataManager::GetWorldId() const {
  // The second test of bf matters: during a visit IsInBF can be true for a kingdom that has no bf
  // record.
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

void DataManager::MoveKingdom(const JSONObject& fo, bool isNewHome) {
  auto loc = ReadList<int>(fo["loc"]);
  // World and two coordinates are needed; a shorter list leaves the kingdom wholly unchanged, its
  // fieldObjectId included.
  if (loc.size() < 3) return;
  kingdom->fieldObjectId = fo["_id"].Str();
  kingdom->loc = loc;
  // Without isNewHome, loc may name another world while worldId still names the home.
  if (isNewHome) kingdom->worldId = loc[0];
}

bool DataManager::IsMyKingdom(const std::string& id) const { return kingdom && kingdom->_id == id; }
bool DataManager::IsKing() const { return kingdom->congressTitle == Consts::ShrineTitleCode::king; }
bool DataManager::IsKingQueen() const {
  return IsKing() || kingdom->congressTitle == Consts::ShrineTitleCode::queen;
}
bool DataManager::IsTutorial() const { return kingdom && kingdom->IsTutorial(); }
bool DataManager::IsReviewActive() const {
  // Korea and type 2 switch it off outright. Type 1 asks for a kingdom with a public key, and
  // other types follow the inverse of the review flag.
  if (Config::IsKorea() || reviewType == 2) return false;
  return reviewType == 1 ? kingdom && !kingdom->publicKey.empty() : !review;
}

}  // namespace ostravel
