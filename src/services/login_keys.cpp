#include "services/login_keys.h"

#include "engine/core/settings.h"
#include "engine/net/http.h"
#include "services/common.h"

namespace ostravel {
namespace {

constexpr const char* kGuest = "ck_guest_uid";
// The guest key from versions in which all servers shared one: it may still open kingdoms
// elsewhere.
constexpr const char* kShared = "ck_guest_uid_shared";

// Host of the server; "" for the names without a server, which the oldest versions used.
std::string server;

std::string KeyForServer(const char* key) { return server.empty() ? key : key + ("_" + server); }

}  // namespace

void LoginKeys::ChooseServer(const std::string& filesUrl) {
  if (!settings::Has(kShared)) settings::SetText(kShared, settings::GetText(kGuest));
  const auto url = Url::Parse(filesUrl);
  server = url && !url->IsLoopback() ? url->host : "";
}

std::string LoginKeys::TokenSecretName() { return KeyForServer("auth_token"); }

std::string LoginKeys::GuestKey() {
  const std::string shared = server.empty() ? "" : settings::GetText(kShared);
  return settings::TrySaveOnce(KeyForServer(kGuest), shared.empty() ? Common::GetUUID() : shared);
}

void LoginKeys::ReplaceGuestKey() { settings::SetText(KeyForServer(kGuest), Common::GetUUID()); }

}  // namespace ostravel
