#include "net/network.h"

#include <algorithm>

#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "engine/ui/double_tap.h"
#include "net/action_log.h"
#include "net/event_manager.h"
#include "net/every_reply.h"
#include "net/news.h"
#include "net/socket_channel.h"
#include "net/use.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/message.h"
#include "services/payload_util.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

bool Protected(const std::string& path) {
  return DataManager::instance->lstProtect.Contains("/api" + path);
}

std::string UserKey() { return DataManager::instance->cryptoXORInfo->GetXorKeyString(false); }

JSONObject Unpacked(const JSONObject& json) {
  if (!json.Has("isPacked")) return json;
  const Json payload = json["payload"];
  if (!json["isPacked"].Bool()) return payload;
  return Json::Parse(PayloadUtil::Decompress(PayloadUtil::Bytes(payload)));
}

// Nothing usable came: the screen that waits must not wait for good.
JSONObject NoAnswer(int status) {
  JSONObject json = Json::Object();
  json.Set("result", false).Set("noAnswer", true).Set("status", status);
  return json;
}

bool Failed(const JSONObject& json) {
  return json["result"].IsBool() && !json["result"].Bool() && json["err"].Has("code");
}

// Whether a request holds keys with which an eavesdropper could log in.
bool HoldsKey(const JSONObject& param) {
  static const List<const char*> keys{"userKey",    "password",  "token",
                                      "requestKey", "signedKey", "key"};
  return std::any_of(keys.begin(), keys.end(), [&](const char* key) { return param.Has(key); });
}

Ref<cRequest> Asked(const std::string& path, const JSONObject& param, const std::string& method) {
  auto request = Make<cRequest>();
  request->cmd = path;
  request->param = param;
  request->method = method;
  request->login = DataManager::instance->authToken;
  return request;
}

bool IsSame(const cRequest& a, const cRequest& b) {
  return a.cmd == b.cmd && a.param == b.param && a.login == b.login;
}

bool IsLeft(const cRequest& order) {
  const auto& answers = order.answers;
  return !answers.empty() &&
         std::none_of(answers.begin(), answers.end(), [](auto& one) { return bool(one); });
}

// Whether an order takes the same from a pile as another one, and not more at once.
bool IsMore(const cRequest& first, const cRequest& next) {
  if (first.cmd != next.cmd) return false;
  if (first.param == next.param) return true;
  JSONObject same = next.param.Copy();
  same.Set("amount", first.param["amount"]);
  const int64_t amount = next.param["amount"].Long();
  return same == first.param && 0 < amount && amount < first.param["amount"].Long();
}

// Before a question is asked again
double Pause(int tries) {
  constexpr double kFirst = 2, kLongest = 30;  // seconds
  return std::min(kFirst * (1 << std::min(tries, 5)), kLongest);
}

// What the last tap asked for and has no answer yet.
struct Tapped {
  int tap = 0, view = 0;
  double time = 0;
  List<Ref<cRequest>> open;

  struct Order {
    Ref<cRequest> request;
    int tap = 0;
    pointer::Deed what = pointer::Deed::kPaid;
  };
  Ref<cRequest> use, claim;   // the latest request that uses up a pile, or claims a prize
  std::vector<Order> orders;  // that taps gave, and nobody has seen yet what came of them
  Order last;

  // Whether the player can have meant an order: he has seen what it does, and what it costs.
  bool IsMeant(const Ref<cRequest>& next) const {
    if (next == claim) return true;
    const auto meant = pointer::MeantFor();
    if (meant != pointer::Meant::kMoreOfThePile) return meant == pointer::Meant::kAnything;
    return next == use && last.what == pointer::Deed::kUsed && IsMore(*last.request, *next);
  }
  void Note(const Ref<cRequest>& order) {
    if (pointer::Acting() == 0) return;
    using pointer::Deed;
    last = {order, pointer::Acting(),
            order == use     ? Deed::kUsed
            : order == claim ? Deed::kClaimed
                             : Deed::kPaid};
    orders.push_back(last);
  }
  // An order is over. `done`: what came of it shows.
  void End(const Ref<cRequest>& order, bool done) {
    for (const Order& one : orders)
      if (done && one.request == order) pointer::Fulfilled(one.tap, one.what);
    std::erase_if(orders, [&](const Order& one) { return one.request == order; });
  }
  // What was in doubt is in view.
  void End(List<Ref<cRequest>>& doubts) {
    for (const auto& order : std::exchange(doubts, {})) End(order, true);
  }

  // The second half of a double tap asks nothing new: nobody wants to pay twice. But no button
  // stays deaf when no answer comes, and a new window waits for an answer of its own.
  Ref<cRequest> Same(const Ref<cRequest>& request) const {
    if (pointer::Views() != view || clock::RealNow() - time > Network::NETWORK_TIMEOUT)
      return nullptr;
    for (auto& one : open)
      if (IsSame(*one, *request)) return one;
    return nullptr;
  }
  // Adds a request. When it repeats another of the same tap, returns that one.
  Ref<cRequest> Add(const Ref<cRequest>& request) {
    const int now = pointer::Acting();
    if (now == 0) return nullptr;
    if (now != tap)
      if (auto first = Same(request)) return first;
    if (now != tap) open.clear();
    tap = now;
    view = pointer::Views();
    time = clock::RealNow();
    open.Add(request);
    return nullptr;
  }
} tapped;

}  // namespace

FIELDS(Network, Root)

Ptr<Network> Network::instance;
Network::eServer Network::initialServer = eServer::live;
std::string Network::otherProfile;

// After a change of login, the new player must not see answers to the old player's requests.
bool cRequest::IsOfOldLogin() const {
  return !login.empty() && login != DataManager::instance->authToken;
}

void Network::Wake() {
  if (instance) return node()->Destroy();  // the start-up scene was entered again
  instance = this;
  tapped = {};
  node()->Persist();
  mServer = initialServer;
  LoadProfile();
  OnReply::Check();
  OnRefusal::Check();
  mNetworkCheckTime = clock::RealNow();
  m_req_state = eReqState::Idle;
}

std::string Network::ProfileName() const {
  static const char* const profiles[] = {"live", "test", "dev", "local", "alpha"};
  return std::string("Server/") + profiles[int(mServer)];
}

void Network::LoadProfile() {
  Json profile =
      Json::Parse(otherProfile.empty() ? Core::res()->Read(ProfileName()) : otherProfile);
  Consts::Connect::URL = Make<ConnectURL>();
  ReadInto(profile, ClassOf<ConnectURL>(), Consts::Connect::URL.get());
  std::string& files = Consts::Connect::URL->s3;
  if (!files.empty() && !files.ends_with('/')) files += '/';  // easily forgotten
}

void Network::Start() {
  EveryFrame(Handler(this, &Network::SendQueue));
  EveryFixedFrame(Handler(this, &Network::Dispatch));
}

Ref<cRequest> Network::Send(const std::string& path, const JSONObject& param,
                            const std::string& method) {
  return instance->Queue(Asked(path, param, method));
}

Ref<cRequest> Network::Order(const std::string& path, const JSONObject& param) {
  auto order = Send(path, param);
  return order && MakeOrder(order) ? order : nullptr;
}

APIService::Sent APIService::Use(const Sent& queued) { return tapped.use = queued; }
APIService::Sent APIService::Claim(const Sent& queued) {
  tapped.claim = queued;
  return queued && Network::MakeOrder(queued) ? queued : nullptr;
}

bool Network::MakeOrder(const Ref<cRequest>& request) {
  if (!instance->IsFresh(request)) return false;  // a double tap
  auto& orders = instance->orders;
  std::erase_if(orders, [](const auto& one) { return one->IsOfOldLogin(); });
  if (orders.Contains(request)) return true;
  auto isSame = [&](const auto& one) { return IsSame(*one, *request); };
  const bool isOut = std::any_of(orders.begin(), orders.end(), isSame);
  const auto& doubts = instance->doubts;
  const bool isKnown = isOut || (IsInDoubt() && std::any_of(doubts.begin(), doubts.end(), isSame));
  if (isKnown || !tapped.IsMeant(request)) {
    instance->Withdraw(request);
    if (isKnown) On<Message>::Tell({Message::kToast, Common::GetI2Text("order_on_its_way")});
    // Who waits for it already is let go.
    if (!isOut) instance->tokens.push_back({request->cmd, NoAnswer(0), request, NextArrival()});
    return false;
  }
  request->isOrder = true;
  tapped.Note(request);
  orders.Add(request);
  instance->ordered++;
  return true;
}

bool Network::IsInDoubt() {
  std::erase_if(instance->doubts, [](const auto& one) {
    constexpr double kLongest = 30;  // seconds: a silent server may never tell
    return clock::RealNow() - one->sendTime > kLongest;
  });
  return !instance->doubts.empty();
}

void Network::Settle() {
  std::erase_if(instance->open, [](const auto& one) { return one->IsOfOldLogin(); });
  instance->settling = instance->open;
  if (instance->settling.empty()) tapped.End(instance->doubts);
}

Ref<cRequest> Network::Shared(const Ref<cRequest>& request) {
  if (!instance->IsFresh(request)) return request;
  request->isQuestion = true;
  for (auto& one : instance->open) {
    if (one == request || one->isOrder || !IsSame(*one, *request)) continue;
    const Ref<cRequest> first = one;
    instance->Withdraw(request);
    first->isQuestion = true;
    if (pointer::Acting() != 0) first->due = instance->nextScout = 0;  // the player wants it now
    return first;
  }
  return request;
}

bool Network::IsOpen(const Ref<cRequest>& request) {
  return request && !request->IsOfOldLogin() && instance->open.Contains(request);
}

// Whether a request was just queued and nobody waits for its answer yet.
bool Network::IsFresh(const Ref<cRequest>& request) const {
  return request && request->answers.empty() &&
         std::count(m_request_queue.begin(), m_request_queue.end(), request);
}

void Network::Withdraw(const Ref<cRequest>& request) {
  std::erase(m_request_queue, request);
  open.Remove(request);
  missed.Remove(request);
  settling.Remove(request);
  tapped.open.Remove(request);
}

Ref<cRequest> Network::Queue(const Ref<cRequest>& request) {
  std::erase_if(lastWords, [](const auto& alert) { return !alert; });
  if (!lastWords.empty()) return nullptr;
  if (auto first = tapped.Add(request)) return first;
  request->before = ordered;
  m_request_queue.push_back(request);
  std::erase_if(open, [](const auto& one) { return one->IsOfOldLogin(); });
  open.Add(request);
  loop::KeepAwake(0);
  return request;
}

void Network::SendDirect(const std::string& path, const JSONObject& param,
                         const std::string& method) {
  Issue(Asked(path, param, method));
}

void Network::NetworkRetry() {
  for (const auto& request : lstRetry)
    if (!request->IsOfOldLogin()) Send(request->cmd, request->param, request->method);
  lstRetry.clear();
}

// --- asking again

void Network::AskAgain(const Ref<cRequest>& lost) {
  if (std::exchange(lost->waits, true)) return;  // several listeners miss the same answer
  lstRetry.Remove(lost);
  lost->due = clock::RealNow() + Pause(lost->tries++);
  for (const auto& one : List(missed)) {
    if (!IsSame(*one, *lost)) continue;
    if (lost->answers.empty()) lost->waits = false;  // it is to be asked again already
    if (!lost->waits) return;
    if (!one->answers.empty()) continue;
    if (settling.Contains(one)) settling.Add(lost);
    Withdraw(one);
  }
  open.Add(lost);
  missed.Add(lost);
}

void Network::AskMissed() {
  std::erase_if(missed, [](const auto& one) { return one->IsOfOldLogin(); });
  const double now = clock::RealNow();
  const bool isOut = IsOpen(scout) && !scout->waits && now - scout->sendTime < NETWORK_TIMEOUT;
  if (missed.empty() || isOut || now < nextScout) return;
  const Ref<cRequest> next = *std::min_element(
      missed.begin(), missed.end(), [](const auto& a, const auto& b) { return a->due < b->due; });
  if (now < next->due) return;
  scout = next;
  Repeat(next);
}

void Network::Repeat(const Ref<cRequest>& question) {
  missed.Remove(question);
  question->waits = false;
  question->before = ordered;
  question->sendTime = clock::RealNow();
  m_request_queue.push_back(question);
  loop::KeepAwake(0);
}

// Any answer tells that there is a line. But only a scout's lets all others follow at once: what
// the server never answers would be asked with each of the player's taps.
void Network::WatchLine(const ProcessToken& token) {
  const bool isScout = scout && token.req == scout;
  if (isScout) scout = nullptr;
  if (!token.json["noAnswer"].Bool()) {
    failures = 0;
    nextScout = 0;
    if (isScout)
      for (const auto& one : List(missed)) Repeat(one);
  } else if (isScout) {
    nextScout = clock::RealNow() + Pause(++failures);
  }
}

void Network::Resume() {
  instance->ordered++;
  instance->nextScout = 0;
  for (const auto& one : instance->missed) one->due = 0;
}

bool Network::IsOver(const JSONObject& reply) {
  const int status = reply["status"].Int();
  return status == ResponseCode::CryptFail || status == ResponseCode::OldClient;
}

bool Network::Retry(const JSONObject& reply) {
  if (!reply["noAnswer"].Bool() || IsOver(reply) || !instance || !instance->answered) return false;
  instance->AskAgain(instance->answered);
  return true;
}

int64_t Network::OldestReply() {
  const bool waiting = instance && !instance->tokens.empty();
  return waiting ? instance->tokens.front().arrived : INT64_MAX;
}

void Network::NetworkClear() { lstRetry.clear(); }

void Network::SendQueue() {
  while (!m_request_queue.empty()) {
    auto request = m_request_queue.front();
    m_request_queue.pop_front();
    if (request->IsOfOldLogin()) continue;
    request->sendTime = clock::RealNow();
    lstRequest.Add(request);
    Guarded("request " + request->cmd, [&] { Issue(request); });
  }
}

void Network::Issue(const Ref<cRequest>& request) {
  m_req_state = eReqState::Requesting;
  HttpRequest http;
  http.method = request->method;
  http.url = Consts::Connect::URL->api + request->cmd;
  std::string body = request->param.Text();
  if (Protected(request->cmd)) body = PayloadUtil::encrypt(body, UserKey());
  http.form = {{"json", body}};
  http.largest = PayloadUtil::kLargest;
  const std::string& token = DataManager::instance->authToken;
  auto url = Url::Parse(http.url);
  bool isPrivate = url && url->IsPrivate();
  if (!isPrivate && HoldsKey(request->param)) {
    m_req_state = eReqState::Idle;
    lstRequest.Remove(request);
    On<Message>::Tell({Message::kError, "not_private"});
    tokens.push_back({request->cmd, NoAnswer(0), request, NextArrival()});
    return;
  }
  http.headers = {{"Accept-Language", Common::GetLangCode()}};  // of letters and news
  if (!token.empty() && isPrivate) http.headers.push_back({"x-access-token", token});
  Ptr<Network> self = this;
  Http().Send(std::move(http), [self, request](const HttpReply& reply) {
    if (self) self->OnFinished(request, reply);
  });
  m_req_state = eReqState::Idle;
}

void Network::OnFinished(const Ref<cRequest>& request, const HttpReply& reply) {
  auto sent = std::find_if(lstRequest.begin(), lstRequest.end(),
                           [&](const auto& one) { return one->cmd == request->cmd; });
  if (sent != lstRequest.end()) lstRequest.erase(sent);
  if (reply.status != 0) lstRetry.Remove(request);  // late, but done: a retry would do it twice

  if (request->IsOfOldLogin()) return;
  JSONObject json;
  Guarded("reply " + request->cmd, [&] { json = Received(request, reply); });
  tokens.push_back(
      {request->cmd, json.IsObject() ? json : NoAnswer(reply.status), request, NextArrival()});
}

// The content of an answer, or none when it can't be used. What concerns every screen, such as the
// end of the login, is told to the player here.
JSONObject Network::Received(const Ref<cRequest>& request, const HttpReply& reply) {
  // One toast for all requests that a lost line takes along. Orders are told by a text of their
  // own.
  auto tell = [&] {
    if (orders.Contains(request)) return;
    double now = clock::RealNow();
    if (request->tries == 0 && now - std::exchange(lostTime, now) > 3)
      On<Message>::Tell({Message::kError, "network"});
  };
  if (reply.status == 0) {
    tell();
    return {};
  }
  if (reply.status == ResponseCode::CryptFail) {
    On<LoginEnded>::Tell({});
    return {};
  }
  if (reply.status == ResponseCode::OldClient) {
    On<TooOld>::Tell({Json::Parse(reply.body)["url"].Str()});
    return {};
  }
  JSONObject json = Json::Parse(
      Protected(request->cmd) ? PayloadUtil::decrypt(reply.body, UserKey()) : reply.body);
  // A machine in front of the server may send an error page in JSON, too: that is no reply to the
  // request.
  constexpr int kFirstError = 400;
  if (reply.status >= kFirstError && !Unpacked(json)["result"]) json = {};
  if (!json.IsObject()) tell();
  if (json.Has("dbTime")) DataManager::instance->InitServerTime(json["dbTime"].Str());
  return json;
}

void Network::Dispatch() {
  CheckLate();
  AskMissed();
  while (!tokens.empty() && tokens.front().req->IsOfOldLogin()) tokens.pop_front();
  if (tokens.empty()) return;
  // One reply a step keeps every step short.
  ProcessToken token = tokens.front();
  SocketChannel::HandOnAll(token.arrived);
  tokens.pop_front();
  Handle(token);
  auto kingdom = DataManager::instance->kingdom;
  if (kingdom && kingdom->logging && !token.json["noAnswer"].Bool()) ActionLog::Write(token);
}

// An order without an answer, or with one that can't be read, may have been carried out: the player
// shall look before he gives the order again. When the window that gave it is closed, the other
// windows look again.
void Network::Handle(ProcessToken& token) {
  WatchLine(token);
  if (IsOutdated(token)) return Repeat(token.req);
  const Ref<cRequest> order = orders.Contains(token.req) ? token.req : nullptr;
  if (order) ordered++;  // answers to older questions may not know of this order
  const bool isLeft = order && IsLeft(*order), isRead = HandOn(token);
  if (!order || IsOver(token.json)) return;
  const bool isHeard = isRead && !token.json["noAnswer"].Bool();
  if (!isHeard) {
    On<Message>::Tell({Message::kError, "unheard"});
    order->sendTime = clock::RealNow();
    if (DataManager::instance->kingdom) doubts.Add(order);  // a login may be tried again at once
  }
  if (!order->doubted && (!isHeard || (isLeft && token.json["result"].Bool())))
    On<OrderInDoubt>::Tell({});
}

bool Network::IsOutdated(const ProcessToken& token) const {
  const auto& asked = token.req;
  const bool isQuestion = asked->isQuestion || OnReply::IsWhole(asked->cmd);
  return isQuestion && !asked->isOrder && asked->before != ordered && IsOpen(asked) &&
         !token.json["noAnswer"].Bool();
}

bool Network::HandOn(ProcessToken& token) {
  bool isRead = true;
  const int hook = log::AddHook([&](LogLevel, const std::string&, const std::string& where) {
    if (!where.empty()) isRead = false;
  });
  JSONObject& json = token.json;
  if (!json["noAnswer"].Bool() && !Failed(json)) {
    JSONObject content;
    Guarded("payload of " + token.cmd, [&] { content = Unpacked(json); });
    const bool isVague = content.Has("result") && !content["result"].IsBool();
    json = content.IsObject() && !isVague ? content : NoAnswer(0);
  }
  if (Failed(json))
    On<OnRefusal::Refused>::Tell({token.req, json["err"], json["err"]["code"].Str()});
  Tell(token.req, token.cmd, json);
  log::RemoveHook(hook);
  return isRead;
}

void Network::Tell(const Ref<cRequest>& request, const std::string& path, const JSONObject& json) {
  orders.Remove(request);
  open.Remove(request);
  answered = request;
  Spread(path, json);
  if (request)
    for (const auto& answer : List(request->answers))
      Guarded("answer to " + path, [&] { answer(path, json); });
  answered = nullptr;
  tapped.open.Remove(request);
  if (!json["noAnswer"].Bool()) tapped.End(request, json["result"].Bool());
  if (settling.empty() || (request && request->waits)) return;  // lost, and asked again
  settling.Remove(request);
  if (settling.empty()) tapped.End(doubts);
}

void Network::Spread(const std::string& path, const JSONObject& json) {
  if (!Failed(json)) EveryReply::Take(path, json);
  OnReply::Take(path, json);
  EventManager::TriggerEvent(path, path, json);
}

void Network::CheckLate() {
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
