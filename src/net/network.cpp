#include "net/network.h"

#include <algorithm>

#include "engine/core/loop.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "net/action_log.h"
#include "net/common_reply.h"
#include "net/event_manager.h"
#include "net/handlers.h"
#include "net/socket_channel.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/login_keys.h"
#include "services/message.h"
#include "services/payload_util.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

bool IsProtected(const std::string& path) { return Data()->lstProtect.Contains("/api" + path); }

std::string UserEncryptionKey() { return Data()->cryptoXORInfo->GetXorKeyString(false); }

JSONObject UnpackReply(const JSONObject& json) {
  if (!json.Has("isPacked")) return json;
  const Json payload = json["payload"];
  JSONObject content = !json["isPacked"].Bool()
                           ? payload
                           : Json::Parse(PayloadUtil::Decompress(PayloadUtil::Bytes(payload)));
  // The wrapping has the time at which the amounts in it were read.
  if (content.IsObject() && json.Has("dbTime")) content.Set("dbTime", json["dbTime"]);
  return content;
}

// Stands for a reply that never came or can't be read, so that the waiting window ends its wait.
JSONObject MakeLostReply(int status) {
  JSONObject json = Json::Object();
  json.Set("result", false).Set("noAnswer", true).Set("status", status);
  return json;
}

bool IsRefusal(const JSONObject& json) {
  return json["result"].IsBool() && !json["result"].Bool() && json["err"].Has("code");
}

// Whether a request holds credentials that an eavesdropper could use.
bool HasCredentials(const JSONObject& param) {
  static const List<const char*> keys{"userKey",    "password",  "token",
                                      "requestKey", "signedKey", "key"};
  return std::any_of(keys.begin(), keys.end(), [&](const char* key) { return param.Has(key); });
}

Ref<cRequest> MakeRequest(const std::string& path, const JSONObject& param,
                          const std::string& method) {
  auto request = Make<cRequest>();
  request->cmd = path;
  request->param = param;
  request->method = method;
  request->login = Data()->authToken;
  return request;
}

}  // namespace

FIELDS(Network, Root)

Ptr<Network> Network::instance;
Network::eServer Network::initialServer = eServer::live;
std::string Network::otherProfile;

// After another login, replies to the old player's requests must not be shown.
bool cRequest::IsOfOldLogin() const { return !login.empty() && login != Data()->authToken; }

bool cRequest::IsAbandoned() const {
  return !answers.empty() &&
         std::none_of(answers.begin(), answers.end(), [](auto& one) { return bool(one); });
}

void Network::Wake() {
  if (instance) return node()->Destroy();  // the start-up scene was entered again
  instance = this;
  node()->KeepRootAcrossScenes();
  mServer = initialServer;
  LoadServerAddresses();
  OnReply::Check();
  OnRefusal::Check();
  mNetworkCheckTime = clock::RealNow();
  m_req_state = eReqState::Idle;
}

std::string Network::ServerProfilePath() const {
  static const char* const profiles[] = {"live", "test", "dev", "local", "alpha"};
  return std::string("Server/") + profiles[int(mServer)];
}

void Network::LoadServerAddresses() {
  Json profile =
      Json::Parse(otherProfile.empty() ? Core::res()->Read(ServerProfilePath()) : otherProfile);
  Consts::Connect::URL = Make<ConnectURL>();
  ReadInto(profile, ClassOf<ConnectURL>(), Consts::Connect::URL.get());
  std::string& files = Consts::Connect::URL->s3;
  if (!files.empty() && !files.ends_with('/')) files += '/';  // the slash is easily forgotten
  LoginKeys::ChooseServer(otherProfile.empty() ? "" : files);
}

void Network::Start() {
  EveryFrame(Handler(this, &Network::SendQueue));
  EveryFixedFrame(Handler(this, [this] {
    KeepTimedOutForNetworkRetry();
    if (auto query = lost.Next()) Requeue(query);
    DispatchNextReply();
  }));
}

Ref<cRequest> Network::Send(const std::string& path, const JSONObject& param,
                            const std::string& method) {
  std::erase_if(fatalAlerts, [](const auto& alert) { return !alert; });
  if (!fatalAlerts.empty()) return nullptr;
  return instance->QueueOrReuseEqual(MakeRequest(path, param, method));
}

Ref<cRequest> Network::SendMutationOrNull(const std::string& path, const JSONObject& param,
                                          cRequest::RepeatRule repeatRule) {
  auto mutation = Send(path, param);
  if (!mutation) return nullptr;
  mutation->repeatRule = repeatRule;
  return repeatRule == cRequest::kRepeatable || RegisterMutationOrDrop(mutation) ? mutation
                                                                                 : nullptr;
}

bool Network::RegisterMutationOrDrop(const Ref<cRequest>& request) {
  if (!instance->IsJustQueued(request)) return false;  // a double tap
  const auto verdict = instance->mutations.Register(request);
  if (verdict == PendingMutations::kNew) return true;
  instance->ForgetRequest(request);
  if (verdict == PendingMutations::kNotMeant)
    log::Info(request->cmd + " isn't sent: what was tapped had just changed");
  else
    On<Message>::Publish({Message::kToast, Common::GetI2Text("order_on_its_way")});
  // This request is never sent, so its listeners get a "no answer" reply. If the same mutation is
  // pending, they get that one's reply.
  if (verdict != PendingMutations::kOnItsWay)
    instance->tokens.push_back({request->cmd, MakeLostReply(0), request, NextSequence()});
  return false;
}

bool Network::IsInDoubt() { return instance->mutations.IsAnyInDoubt(); }

void Network::UnlockMutationsOnceQueriesAnswered() {
  std::erase_if(instance->open, [](const auto& one) { return one->IsOfOldLogin(); });
  auto asked = instance->open;  // requests that wait for a captcha may never be answered
  std::erase_if(asked, [](const auto& one) { return one->isSuspended; });
  instance->mutations.UnlockAfter(asked);
}

APIService::Query Network::Coalesce(const APIService::Query& request) {
  if (!instance->IsJustQueued(request)) return request;
  request->isQuery = true;
  for (auto& one : instance->open) {
    if (one == request || one->isMutation || one->isSuspended || !one->IsSame(*request)) continue;
    const Ref<cRequest> first = one;
    instance->ForgetRequest(request);
    first->isQuery = true;
    first->isStale |= instance->IsStale(first);
    if (pointer::CurrentTapId() != 0) instance->lost.RetryNow(first);  // the player wants it now
    return APIService::Query(first);
  }
  return request;
}

void Network::RetryUntilAnswered(const APIService::Query& query) {
  static const auto retry =
      Listener::Detached([](const std::string&, const JSONObject& reply,
                            const Ref<cRequest>& request) { RetryIfLost(request, reply); });
  if (query && !query->answers.Contains(retry)) query->answers.Add(retry);
}

void Network::MarkStaleBy(const std::string& push) {
  if (!instance) return;
  instance->newsTime = clock::RealNow();
  constexpr int kBeforeAll = -1;
  for (auto& query : instance->open) {
    if (query->isRefetched || !OnReply::IsInvalidatedBy(push, query->cmd)) continue;
    if (!instance->IsStale(query)) continue;
    query->before = kBeforeAll;
    query->isRefetched = true;
  }
}

bool Network::IsStale(const Ref<cRequest>& query) const {
  const bool isOut =
      !query->waits && !std::count(m_request_queue.begin(), m_request_queue.end(), query);
  return isOut && query->sendTime < newsTime;
}

void Network::Resend(const Ref<cRequest>& suspended) {
  const bool isWanted = IsStillPending(suspended) &&
                        (!suspended->isMutation || instance->mutations.IsPending(suspended));
  if (std::exchange(suspended->isSuspended, false) && isWanted) instance->Requeue(suspended);
}

void Network::FailSuspended(const Ref<cRequest>& suspended, const Json& err) {
  const JSONObject refusal = Json::Object().Set("result", false).Set("err", err);
  instance->tokens.push_back({suspended->cmd, refusal, suspended, NextSequence()});
}

bool Network::IsStillPending(const Ref<cRequest>& request) {
  return request && !request->IsOfOldLogin() && instance->open.Contains(request);
}

// Whether a request was just queued and has no callbacks yet.
bool Network::IsJustQueued(const Ref<cRequest>& request) const {
  return request && request->answers.empty() &&
         std::count(m_request_queue.begin(), m_request_queue.end(), request);
}

void Network::ForgetRequest(const Ref<cRequest>& request) {
  std::erase(m_request_queue, request);
  open.Remove(request);
  lost.Remove(request);
  mutations.Remove(request);
  mutations.tap.Remove(request);
}

Ref<cRequest> Network::QueueOrReuseEqual(const Ref<cRequest>& request) {
  if (auto first = mutations.tap.Add(request)) return first;
  request->before = mutations.count;
  m_request_queue.push_back(request);
  std::erase_if(open, [](const auto& one) { return one->IsOfOldLogin(); });
  open.Add(request);
  loop::KeepAwake(0);
  return request;
}

void Network::SendDirect(const std::string& path, const JSONObject& param,
                         const std::string& method) {
  SendNow(MakeRequest(path, param, method));
}

void Network::NetworkRetry() {
  for (const auto& request : lstRetry)
    if (!request->IsOfOldLogin()) Send(request->cmd, request->param, request->method);
  lstRetry.clear();
}

// --- retries

void Network::ScheduleRetry(const Ref<cRequest>& query) {
  if (std::exchange(query->waits, true)) return;  // several listeners report the same loss
  lstRetry.Remove(query);
  for (const auto& one : lost.FindSame(query)) {
    if (query->answers.empty()) query->waits = false;  // a retry is scheduled already
    if (!query->waits) return;
    if (!one->answers.empty()) continue;
    mutations.AddReplacementToResync(one, query);
    ForgetRequest(one);
  }
  open.Add(query);
  lost.Add(query);
}

void Network::Requeue(const Ref<cRequest>& query) {
  lost.Remove(query);
  query->waits = query->isStale = false;
  query->before = mutations.count;
  query->sendTime = clock::RealNow();
  m_request_queue.push_back(query);
  loop::KeepAwake(0);
}

void Network::RefetchLostAndPendingQueries() {
  instance->mutations.count++;
  instance->lost.RetryAllNow();
}

bool Network::SaysLoginOrClientExpired(const JSONObject& reply) {
  const int status = reply["status"].Int();
  return status == ResponseCode::CryptFail || status == ResponseCode::OldClient;
}

bool Network::RetryIfLost(const Ref<cRequest>& request, const JSONObject& reply) {
  if (!reply["noAnswer"].Bool() || SaysLoginOrClientExpired(reply) || !instance || !request)
    return false;
  instance->ScheduleRetry(request);
  return true;
}

int64_t Network::OldestQueuedReply() {
  const bool waiting = instance && !instance->tokens.empty();
  return waiting ? instance->tokens.front().sequence : INT64_MAX;
}

void Network::NetworkClear() { lstRetry.clear(); }

// Chat lines are sent one after another, so that they arrive in the order in which they were
// written.
void Network::SendQueue() {
  auto isLine = [](const auto& one) { return one->cmd == "/chat/new"; };
  std::deque<Ref<cRequest>> later;
  while (!m_request_queue.empty()) {
    auto request = m_request_queue.front();
    m_request_queue.pop_front();
    if (request->IsOfOldLogin()) continue;
    if (isLine(request) && std::any_of(lstRequest.begin(), lstRequest.end(), isLine)) {
      later.push_back(request);
      continue;
    }
    request->sendTime = clock::RealNow();
    lstRequest.Add(request);
    Guarded("request " + request->cmd, [&] { SendNow(request); });
  }
  m_request_queue = std::move(later);
}

void Network::SendNow(const Ref<cRequest>& request) {
  m_req_state = eReqState::Requesting;
  HttpRequest http;
  http.method = request->method;
  http.url = Consts::Connect::URL->api + request->cmd;
  JSONObject param = request->param;
  if (request->captcha) param = param.Copy().Set("recaptcha", request->captcha);
  std::string body = param.Serialize();
  if (IsProtected(request->cmd)) body = PayloadUtil::encrypt(body, UserEncryptionKey());
  http.form = {{"json", body}};
  http.largest = PayloadUtil::kLargest;
  const std::string& token = Data()->authToken;
  auto url = Url::Parse(http.url);
  bool isSecure = url && url->IsHttpsOrLocal();
  if (!isSecure && HasCredentials(request->param)) {
    m_req_state = eReqState::Idle;
    lstRequest.Remove(request);
    On<Message>::Publish({Message::kError, "not_private"});
    tokens.push_back({request->cmd, MakeLostReply(0), request, NextSequence()});
    return;
  }
  http.headers = {{"Accept-Language", Common::GetLangCode()}};  // for letters and notices
  if (request->price) http.headers.push_back({"x-price", request->price.Serialize()});
  if (!token.empty() && isSecure) http.headers.push_back({"x-access-token", token});
  Ptr<Network> self = this;
  request->sentAt = clock::Monotonic();
  Http().Send(std::move(http), [self, request](const HttpReply& reply) {
    if (self) self->OnFinished(request, reply);
  });
  m_req_state = eReqState::Idle;
}

void Network::OnFinished(const Ref<cRequest>& request, const HttpReply& reply) {
  lstRequest.Remove(request);
  // the server has carried it out: a retry would do it twice
  if (reply.status != 0) lstRetry.Remove(request);

  if (request->IsOfOldLogin()) return;
  JSONObject json;
  Guarded("reply " + request->cmd, [&] { json = ReadReplyOrPublishError(request, reply); });
  tokens.push_back({request->cmd, json.IsObject() ? json : MakeLostReply(reply.status), request,
                    NextSequence()});
}

// The content of a reply, or null if it can't be used. Errors that concern the whole session are
// published here.
JSONObject Network::ReadReplyOrPublishError(const Ref<cRequest>& request, const HttpReply& reply) {
  // One toast for all requests that are lost together. Lost mutations have a text of their own.
  auto tell = [&] {
    if (mutations.IsPending(request)) return;
    double now = clock::RealNow();
    if (request->tries == 0 && now - std::exchange(lostTime, now) > 3)
      On<Message>::Publish({Message::kError, "network"});
  };
  if (reply.status == 0) {
    tell();
    return {};
  }
  if (reply.status == ResponseCode::CryptFail) {
    On<LoginEnded>::Publish({});
    return {};
  }
  if (reply.status == ResponseCode::OldClient) {
    On<ClientOutdated>::Publish({Json::Parse(reply.body)["url"].Str()});
    return {};
  }
  JSONObject json =
      Json::Parse(IsProtected(request->cmd) ? PayloadUtil::decrypt(reply.body, UserEncryptionKey())
                                            : reply.body);
  // A proxy in front of the server may also send its error page as JSON.
  constexpr int kFirstError = 400;
  if (reply.status >= kFirstError && !UnpackReply(json)["result"]) json = {};
  if (!json.IsObject()) tell();
  if (json.Has("dbTime"))
    Data()->CorrectServerTimeIfWrong(json["dbTime"].Str(), clock::Monotonic() - request->sentAt);
  return json;
}

void Network::DispatchNextReply() {
  while (!tokens.empty() && tokens.front().req->IsOfOldLogin()) tokens.pop_front();
  if (tokens.empty()) return;
  // A component created in this frame runs `Start` in the next one: its reply waits until then.
  if (tokens.front().req->joinedFrame == clock::FrameCount()) return;
  // One reply in each step keeps steps short.
  ProcessToken token = tokens.front();
  SocketChannel::DispatchAllChannelsUntil(token.sequence);
  tokens.pop_front();
  HandleReply(token);
  auto kingdom = Data()->kingdom;
  if (kingdom && kingdom->logging && !token.json["noAnswer"].Bool())
    ActionLog::UploadRequestIfEnabled(token);
}

// A mutation without a readable reply may have been carried out: the player must see the current
// state before sending it again. If its window is closed, the other windows resync.
void Network::HandleReply(ProcessToken& token) {
  for (const auto& one : lost.OnReply(token.req, !token.json["noAnswer"].Bool())) Requeue(one);
  if (IsStaleReply(token)) return Requeue(token.req);
  const Ref<cRequest> mutation = mutations.IsPending(token.req) ? token.req : nullptr;
  if (mutation) mutations.count++;  // replies to earlier queries may miss its effect
  const bool isLeft = mutation && mutation->IsAbandoned(), isRead = UnpackAndDeliver(token);
  if (!mutation || SaysLoginOrClientExpired(token.json)) return;
  const bool isHeard = isRead && !token.json["noAnswer"].Bool();
  if (!isHeard) {
    const bool plays = bool(Data()->kingdom);  // a login may be repeated at once
    On<Message>::Publish({Message::kError, plays ? "unheard" : "network"});
    if (plays) mutations.MarkInDoubt(mutation);
  }
  if (!mutation->doubted && (!isHeard || (isLeft && token.json["result"].Bool())))
    On<MutationInDoubt>::Publish({});
}

bool Network::IsStaleReply(const ProcessToken& token) const {
  const auto& asked = token.req;
  const bool isQuery = asked->isQuery || OnReply::IsSnapshot(asked->cmd);
  return isQuery && !asked->isMutation && !asked->isSuspended && asked->before != mutations.count &&
         IsStillPending(asked) && !token.json["noAnswer"].Bool();
}

bool Network::UnpackAndDeliver(ProcessToken& token) {
  bool isRead = true;
  const int hook = log::AddHook([&](LogLevel, const std::string&, const std::string& where) {
    if (!where.empty()) isRead = false;
  });
  JSONObject& json = token.json;
  if (!json["noAnswer"].Bool() && !IsRefusal(json)) {
    JSONObject content;
    Guarded("payload of " + token.cmd, [&] { content = UnpackReply(json); });
    const bool isVague = content.Has("result") && !content["result"].IsBool();
    json = content.IsObject() && !isVague ? content : MakeLostReply(0);
  }
  const bool isKnown = std::exchange(token.req->isSuspended, false);
  if (IsRefusal(json) && !isKnown)
    On<OnRefusal::Refused>::Publish({token.req, json["err"], json["err"]["code"].Str()});
  if (!token.req->isSuspended) ApplyAndDeliver(token.req, token.cmd, json);
  log::RemoveHook(hook);
  return isRead;
}

void Network::ApplyAndDeliver(const Ref<cRequest>& request, const std::string& path,
                              const JSONObject& json) {
  mutations.OnReply(request);
  open.Remove(request);
  ApplyAndPublish(path, json, request);
  if (request)
    for (const auto& answer : List(request->answers))
      Guarded("answer to " + path, [&] { answer(path, json, request); });
  mutations.tap.Remove(request);
  if (!json["noAnswer"].Bool()) mutations.tap.RecordOutcome(request, json["result"].Bool());
  mutations.UnlockIfResynced(request);
  if (request && !request->waits && std::exchange(request->isStale, false))
    Coalesce(APIService::Query(Send(request->cmd, request->param, request->method)));
}

void Network::ApplyAndPublish(const std::string& path, const JSONObject& json,
                              const Ref<cRequest>& request) {
  if (!IsRefusal(json)) CommonReply::Apply(path, json);
  OnReply::Run(path, json, request);
  EventManager::TriggerEvent(path, path, json, request);
}

void Network::KeepTimedOutForNetworkRetry() {
  double now = clock::RealNow();
  if (now - mNetworkCheckTime < 1) return;
  mNetworkCheckTime = now;
  for (int i = 0; i < lstRequest.Count(); i++)
    if (now - lstRequest[i]->sendTime > NETWORK_TIMEOUT) {
      lstRetry.Add(lstRequest[i]);
      lstRequest.RemoveAt(i);
      return;
    }
}

}  // namespace ostravel
