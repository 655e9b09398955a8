#include "net/action_log.h"

#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/net/http.h"
#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

// Removes passwords, tokens and keys.
Json RemoveSecrets(const Json& value) {
  static const List<std::string> secret{"password",  "token",     "userKey",    "requestKey",
                                        "signedKey", "recaptcha", "deviceInfo", "key",
                                        "payCode",   "wallet"};
  if (value.IsArray()) {
    Json copy = Json::Array();
    for (int i = 0; i < value.Count(); i++) copy.Add(RemoveSecrets(value[i]));
    return copy;
  }
  if (!value.IsObject()) return value;
  Json copy = Json::Object();
  value.Each([&](const std::string& member, const Json& one) {
    if (!secret.Contains(member)) copy.Set(member, RemoveSecrets(one));
  });
  return copy;
}

}  // namespace

void ActionLog::UploadRequestIfEnabled(const ProcessToken& answered) {
  const std::string address = settings::GetText("action_log");
  if (!address.starts_with("https://")) return;
  std::string path = answered.cmd;
  std::replace(path.begin(), path.end(), '/', '_');
  HttpRequest request;
  request.method = "PUT";
  request.url = address + UrlEncode(Data()->kingdom->_id) + "/" +
                StringUtil::DateTime(clock::Wall()) + UrlEncode(path) + ".json";
  Json body = RemoveSecrets(answered.req->param);
  body.Set("result", answered.json["result"].IsBool() && answered.json["result"].Bool());
  request.body = body.Serialize();
  Http().Send(std::move(request), [](const HttpReply&) {});
}

}  // namespace ostravel
