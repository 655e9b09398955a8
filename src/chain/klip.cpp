#include "chain/klip.h"

#include "engine/core/settings.h"
#include "net/api_tokens.h"
#include "net/api_wallet.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

using Send = APIService::Mutation (*)(const std::string& key);

struct Purpose {
  const char* name;
  Send send;
  std::string sent = {};       // last key and its request
  Ref<cRequest> request = {};  // null after its reply
};
Purpose purposes[]{{Klip::kLink, &APIService::KlipLink},
                   {Klip::kInvite, &APIService::NftInviteUseKey},
                   {Klip::kItem, &APIService::NftItemUseKey}};

// Setting with the player for whom a key is stored: sent with another player's login on the same
// device, it might link the wallet to him.
std::string OwnerSettingName(const Purpose& purpose) { return std::string(purpose.name) + "_of"; }

std::string OwnKingdomId() {
  const auto kingdom = Data()->kingdom;
  return kingdom ? kingdom->_id : "";
}

// Sends the wallet's key to the server, once: the wallet's call and the return to the game may both
// bring it.
void SendKeyToServerOnce(Purpose& purpose, const std::string& answer) {
  const bool waits = purpose.request && !purpose.request->IsOfOldLogin();
  if (answer.empty() || (waits && purpose.sent == answer)) return;
  const std::string key = settings::GetText(purpose.name);
  purpose.sent = answer;
  purpose.request = purpose.send(answer);
  if (!purpose.request) return;
  purpose.request->answers.Add(Listener::Detached(
      [&purpose, key](const std::string&, const JSONObject& json, const Ref<cRequest>& request) {
        if (purpose.request == request) purpose.request = nullptr;
        if (!json["noAnswer"].Bool() && settings::GetText(purpose.name) == key)
          settings::Delete(purpose.name);
      }));
}

}  // namespace

void Klip::Confirm(const std::string& name, const std::string& key) {
  for (Purpose& purpose : purposes) {
    if (name != purpose.name) continue;
    settings::SetText(name, key);
    settings::SetText(OwnerSettingName(purpose), OwnKingdomId());
    Core::native()->Call(
        "klip.request", key,
        ResponseHandler::Detached([&purpose, key, me = OwnKingdomId()](std::string answer) {
          if (answer == "cancel" && settings::GetText(purpose.name) == key)
            settings::Delete(purpose.name);
          if (answer != "cancel" && me == OwnKingdomId()) SendKeyToServerOnce(purpose, answer);
        }));
  }
}

void Klip::Finish() {
  if (Data()->authToken.empty()) return;  // keys can only be sent after the login
  for (Purpose& purpose : purposes) {
    // older versions stored no player
    const std::string owner = settings::GetText(OwnerSettingName(purpose), OwnKingdomId());
    if (owner == OwnKingdomId()) SendKeyToServerOnce(purpose, settings::GetText(purpose.name));
  }
}

}  // namespace ostravel
