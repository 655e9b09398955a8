#include "engine/net/http.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <list>
#include <set>

#include "engine/core/loop.h"
#include "engine/core/wall_clock.h"
#include "engine/net/part_file.h"
#include "engine/net/socket.h"

namespace engine {
namespace {

using clock::SinceBoot;

std::string Origin(const std::string& address) {
  auto url = Url::Parse(address);
  return url ? url->scheme + "://" + url->host + ":" + std::to_string(url->port) : "";
}

// Open connections, shared by all requests and reused.
struct Connections {
  CURLM* multi = curl_multi_init();
  ~Connections() { curl_multi_cleanup(multi); }
};

// A running request. The network library uses this record until the request is complete.
struct Transfer {
  HttpRequest request;
  HttpClient::Done done;
  Ref<HttpTask> task;
  HttpReply reply;
  std::shared_ptr<Connections> way;
  CURL* easy = nullptr;
  curl_slist* headers = nullptr;
  std::unique_ptr<PartFile> file;
  int64_t before = 0;   // bytes of the file from an earlier attempt
  int64_t came = 0;     // bytes of this reply
  bool placed = false;  // the position in the file is known
  std::string body;
  size_t sent = 0;
  char error[CURL_ERROR_SIZE] = "";
  double started = SinceBoot(), heard = started;
  bool doubted = false;  // checking whether the connection is alive
  bool connects = false;
  int redirects = 0;
  std::string unsafe;     // target of a redirect that wasn't followed
  bool given_up = false;  // answered or cancelled; only the network library still uses it
  bool begun = false;
  bool over = false;
  bool too_large = false;

  ~Transfer() {
    if (easy) curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
  }

  long Status() const {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    return status;
  }

  // The announced size of the body, or else the number of received bytes.
  int64_t ExpectedOrReceivedSize() const {
    curl_off_t size = 0;
    curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    return std::max<int64_t>(size, came);
  }

  // Whether the body belongs into the file, which isn't so for an error page.
  bool HasFileAndGoodStatus() const { return file && Status() / 100 == 2; }

  // The server sends the rest of the file, or all of it.
  void RestartUnlessResumed() {
    if (std::exchange(placed, true) || Status() == 206) return;
    file->Restart();
    task->received = before = 0;
  }

  static size_t OnBody(char* bytes, size_t, size_t size, void* self) {
    auto& t = *static_cast<Transfer*>(self);
    if (t.given_up) return 0;
    t.heard = SinceBoot();
    t.came += int64_t(size);
    const bool is_file = t.HasFileAndGoodStatus(), begins = is_file && !t.placed;
    if (begins) t.RestartUnlessResumed();
    const int64_t whole = t.ExpectedOrReceivedSize() + (is_file ? t.before : 0);
    t.too_large = uint64_t(whole) > t.request.largest;
    if (t.too_large || (begins && !t.file->HasRoom(t.ExpectedOrReceivedSize()))) return 0;
    if (t.file && !is_file) return size;
    t.task->received += int64_t(size);
    if (is_file) return t.file->Write(bytes, size) ? size : 0;
    t.reply.body.append(bytes, size);
    return size;
  }

  // Provides the body only once: after a lost connection, the library would otherwise send the
  // request again by itself, and a mutation might be carried out twice.
  static size_t OnSendBody(char* to, size_t, size_t size, void* self) {
    auto& t = *static_cast<Transfer*>(self);
    size = t.body.copy(to, size, t.sent);
    t.sent += size;
    return size;
  }

  static size_t OnHeader(char* bytes, size_t, size_t size, void* self) {
    auto& t = *static_cast<Transfer*>(self);
    t.heard = SinceBoot();
    std::string_view line(bytes, size);
    if (line.starts_with("HTTP/")) t.reply.headers.clear();
    size_t colon = line.find(':');
    if (colon == std::string_view::npos) return size;
    std::string_view value = line.substr(colon + 1);
    value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
    value = value.substr(0, value.find_last_not_of(" \t\r\n") + 1);
    t.reply.headers.emplace_back(line.substr(0, colon), value);
    return size;
  }

  // Prevents a connection for a request that was cancelled during the name look-up.
  static curl_socket_t OnConnect(void* self, curlsocktype, curl_sockaddr* a) {
    auto& t = *static_cast<Transfer*>(self);
    if (t.given_up) return CURL_SOCKET_BAD;
    t.connects = true;
    const int connection = socket(a->family, a->socktype | SOCK_CLOEXEC, a->protocol);
#ifdef TCP_USER_TIMEOUT
    // A slow server still acknowledges the request. On a dead connection nothing arrives.
    constexpr unsigned kLongest = 10000;  // milliseconds
    setsockopt(connection, IPPROTO_TCP, TCP_USER_TIMEOUT, &kLongest, sizeof kLongest);
#endif
    return connection;
  }
};

class Client : public HttpClient {
 public:
  Client() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    cookies_ = curl_share_init();
    curl_share_setopt(cookies_, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    Client::Renew();
  }

  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    auto t = std::make_shared<Transfer>();
    t->request = std::move(request);
    t->done = std::move(done);
    t->task = Make<HttpTask>();
    t->task->cancel = [this, weak = std::weak_ptr(t)] {
      auto transfer = weak.lock();
      if (!transfer || transfer->task->done) return;
      transfer->reply.error = "cancelled";
      transfer->done = nullptr;
      AbortWithoutReply(*transfer);
      DeliverReply(*transfer);
    };
    auto url = Url::Parse(t->request.url);
    if (url && url->IsWeb()) {
      StartTransfer(*t);
    } else {
      t->reply.error = "not a web address";
      t->over = true;
    }
    transfers_.push_back(t);
    loop::KeepAwake(0.1);
    return t->task;
  }

  void Renew() override { way_ = std::make_shared<Connections>(); }

  void CancelAll() {
    for (const auto& t : std::list(transfers_)) t->task->cancel();
  }

  // Processes all transfers, and reports those that are complete.
  void ProcessTransfers() {
    RenewIfSlept();
    if (transfers_.empty()) return;
    loop::KeepAwake(0.1);
    std::set<std::shared_ptr<Connections>> ways;
    for (auto& t : transfers_) {
      t->begun = true;
      if (t->way) ways.insert(t->way);
    }
    for (const auto& way : ways) Move(way->multi);
    // A request with a new connection succeeds even if the sockets' connections are dead, so these
    // are checked.
    for (auto& t : transfers_)
      if (std::exchange(t->connects, false)) SocketClient::PingAllNow();
    for (auto& t : transfers_)
      if (!t->over && !t->given_up) {
        UpdateProgress(*t);
        CheckTimeout(*t);
      }
    std::vector<std::shared_ptr<Transfer>> over;
    for (auto it = transfers_.begin(); it != transfers_.end();) {
      if ((*it)->over) over.push_back(*it);
      it = (*it)->over ? transfers_.erase(it) : std::next(it);
    }
    for (auto& t : over) DeliverReply(*t);
  }

 private:
  // After sleep, the device may be in another network.
  void RenewIfSlept() {
    constexpr double kSleep = 5;
    const double now = SinceBoot(), pause = now - std::exchange(stepped_, now);
    if (pause < kSleep) return;
    for (auto& t : transfers_) t->started += pause, t->heard += pause;
    Renew();
    SocketClient::PingAllNow();
  }

  void Move(CURLM* multi) {
    int running = 0;
    curl_multi_perform(multi, &running);
    while (CURLMsg* message = curl_multi_info_read(multi, &running))
      if (message->msg == CURLMSG_DONE)
        FollowRedirectOrFillReply(message->easy_handle, message->data.result);
  }

  void StartTransfer(Transfer& t) {
    t.way = way_;
    CURL* easy = t.easy = curl_easy_init();
    const HttpRequest& r = t.request;
    auto set = [&](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    SetUrlAndProxy(t);
    set(CURLOPT_PRIVATE, &t);
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_NOSIGNAL, 1L);
    if (!r.file.empty()) t.file = std::make_unique<PartFile>(r.file, r.resumes);
    t.before = t.task->received = t.file ? t.file->Size() : 0;
    if (t.before > 0) set(CURLOPT_RANGE, (std::to_string(t.before) + "-").c_str());
    // the rest of a compressed reply can't be requested
    if (!r.resumes) set(CURLOPT_ACCEPT_ENCODING, "");
    set(CURLOPT_BUFFERSIZE, 512L << 10);
    set(CURLOPT_ERRORBUFFER, t.error);
    set(CURLOPT_WRITEFUNCTION, &Transfer::OnBody);
    set(CURLOPT_WRITEDATA, &t);
    set(CURLOPT_HEADERFUNCTION, &Transfer::OnHeader);
    set(CURLOPT_HEADERDATA, &t);
    set(CURLOPT_OPENSOCKETFUNCTION, &Transfer::OnConnect);
    set(CURLOPT_OPENSOCKETDATA, &t);
    if (r.cookies) {
      set(CURLOPT_SHARE, cookies_);
      set(CURLOPT_COOKIEFILE, "");
    }
    if (r.method != "GET") {
      for (const auto& [name, value] : r.form)
        t.body += (t.body.empty() ? "" : "&") + UrlEncode(name) + "=" + UrlEncode(value);
      if (r.form.empty()) t.body = r.body;
      set(CURLOPT_POST, 1L);
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(t.body.size()));
      set(CURLOPT_READFUNCTION, &Transfer::OnSendBody);
      set(CURLOPT_READDATA, &t);
      set(CURLOPT_CUSTOMREQUEST, r.method.c_str());
      t.headers = curl_slist_append(t.headers, "Expect:");
    }
    for (const auto& [name, value] : r.headers) {
      std::string line = value.empty() ? name + ";" : name + ": " + value;
      std::erase_if(line, [](char c) { return uint8_t(c) < ' '; });
      t.headers = curl_slist_append(t.headers, line.c_str());
    }
    set(CURLOPT_HTTPHEADER, t.headers);
    curl_multi_add_handle(t.way->multi, easy);
  }

  // Servers on this machine are reached without the system's proxy.
  static void SetUrlAndProxy(Transfer& t) {
    auto url = Url::Parse(t.request.url);
    curl_easy_setopt(t.easy, CURLOPT_URL, t.request.url.c_str());
    curl_easy_setopt(t.easy, CURLOPT_PROXY, url && url->IsLoopback() ? "" : nullptr);
  }

  void FollowRedirectOrFillReply(CURL* easy, CURLcode result) {
    Transfer* found = nullptr;
    curl_easy_getinfo(easy, CURLINFO_PRIVATE, &found);
    Transfer& t = *found;
    curl_multi_remove_handle(t.way->multi, easy);
    if (!t.given_up && result == CURLE_OK && FollowRedirect(t)) return;
    t.over = true;
    if (t.given_up) return;
    if (result != CURLE_OK && t.Status() == 0) Renew();
    FillReplyAndFinishFile(t, result);
    t.file.reset();  // releases it for the next attempt
  }

  static void FillReplyAndFinishFile(Transfer& t, CURLcode result) {
    if (result != CURLE_OK) {
      t.reply = {};  // never a partial body
      t.reply.error = t.too_large ? "too large" : *t.error ? t.error : curl_easy_strerror(result);
      if (t.file && !t.file->Error().empty()) t.reply.error = t.file->Error();
      // Discards what an earlier attempt has left of this file.
      if (t.too_large && t.HasFileAndGoodStatus()) t.file->Restart();
      return;
    }
    if (!t.unsafe.empty()) {
      t.reply = {};
      t.reply.error = std::string(HttpReply::kUnsafe) + t.unsafe;
      return;
    }
    t.reply.status = int(t.Status());
    if (!t.file) return;
    if (t.reply.status == 416) t.file->Restart();  // the local part is longer than the file
    if (!t.reply.ok()) return;
    t.RestartUnlessResumed();
    if (t.file->Finish()) return;
    t.reply.status = 0;
    t.reply.error = t.file->Error();
  }

  // Follows a redirect. The headers, which may contain a token, are only sent to the same server.
  bool FollowRedirect(Transfer& t) {
    char* place = nullptr;
    curl_easy_getinfo(t.easy, CURLINFO_REDIRECT_URL, &place);
    if (!place || t.request.method != "GET" || ++t.redirects > 10) return false;
    std::string url = place;
    if (const auto here = Url::Parse(t.request.url); here && !here->MayRedirectTo(url)) {
      t.unsafe = url;
      return false;
    }
    if (Origin(url) != Origin(t.request.url)) curl_easy_setopt(t.easy, CURLOPT_HTTPHEADER, nullptr);
    t.request.url = url;
    t.reply = {};
    t.came = 0;
    SetUrlAndProxy(t);
    curl_multi_add_handle(t.way->multi, t.easy);
    return true;
  }

  static void UpdateProgress(Transfer& t) {
    curl_off_t size = 0;
    curl_easy_getinfo(t.easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    if (size > 0)
      t.task->progress = std::min(1.f, float(t.task->received) / float(t.before + size));
  }

  void CheckTimeout(Transfer& t) {
    const double now = SinceBoot();
    constexpr double kDoubt = 3;
    if (now - t.heard > kDoubt && !std::exchange(t.doubted, true)) SocketClient::PingAllNow();
    bool late = t.request.silence > 0 ? now - t.heard > t.request.silence
                                      : now - t.started > t.request.timeout;
    if (!late) return;
    Renew();
    t.reply = {};
    t.reply.error = "timed out";
    AbortWithoutReply(t);
    DeliverReply(t);
  }

  // Cancels a transfer. The library would block during a name look-up, so in that case the transfer
  // is left to end by itself.
  void AbortWithoutReply(Transfer& t) {
    t.given_up = true;
    t.file.reset();
    curl_off_t looked_up = 0;
    if (t.easy) curl_easy_getinfo(t.easy, CURLINFO_NAMELOOKUP_TIME_T, &looked_up);
    if (t.easy && t.begun && looked_up == 0) return;
    if (t.easy) curl_multi_remove_handle(t.way->multi, t.easy);
    t.over = true;
  }

  static void DeliverReply(Transfer& t) {
    if (t.task->done) return;
    t.task->done = true;
    t.task->reply = std::move(t.reply);
    if (t.task->reply.ok()) t.task->progress = 1;
    Done done = std::exchange(t.done, nullptr);
    Ref<HttpTask> task = t.task;
    if (done) Guarded("http reply", [&] { done(task->reply); });
  }

  std::shared_ptr<Connections> way_;
  double stepped_ = SinceBoot();
  CURLSH* cookies_;
  std::list<std::shared_ptr<Transfer>> transfers_;
};

std::shared_ptr<HttpClient>& CurrentClient() {
  static std::shared_ptr<HttpClient> client;
  return client;
}

}  // namespace

std::shared_ptr<HttpClient> HttpClient::System() {
  // Never destroyed, since the library would wait for slow name look-ups when the game closes.
  static auto& client = *new std::shared_ptr<Client>([] {
    auto made = std::make_shared<Client>();
    loop::On(Phase::kArrivals, "http", [made = made.get()] { made->ProcessTransfers(); });
    application::OnQuit.Add(Handler::Detached([made = made.get()] { made->CancelAll(); }));
    return made;
  }());
  return client;
}

HttpClient& Http() {
  if (!CurrentClient()) CurrentClient() = HttpClient::System();
  return *CurrentClient();
}
void SetHttp(std::shared_ptr<HttpClient> client) { CurrentClient() = std::move(client); }

}  // namespace engine
