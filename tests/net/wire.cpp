/*
 * Runs the client without a network. Requests pile up in sent until a test answers them, and each
 * socket the client asks for records what it emits and calls back when a test opens, drops or
 * pushes to it. The constructor installs these fakes before the first scene loads and then fills
 * in a signed-in player; the destructor takes the client down before it removes them. Frames run
 * in Pass(), so a test decides how much time the client sees.
 */
#include "wire.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/screen.h"
#include "harness/source.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

struct Client : HttpClient {
  std::vector<Wire::Sent>* sent;
  explicit Client(std::vector<Wire::Sent>* s) : sent(s) {}
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    sent->push_back({std::move(request), std::move(done)});
    return Make<HttpTask>();
  }
};

const std::string kServer = "http://127.0.0.1:9";

}  // namespace

Wire::Wire() {
  settings::Open(harness::Scratch());
  settings::SetText("ck_lang", "en");
  SetHttp(std::make_shared<Client>(&sent));
  SetHost(host);
  host->open_links = false;
  SocketClient::SetMaker([this](SocketClient::Options options) {
    // The test and the client share one object, so a test can still inspect a socket that the
    // client has let go.
    sockets.push_back(std::make_shared<Socket>());
    sockets.back()->options = std::move(options);
    return sockets.back();
  });
  const std::string builtin = harness::Source("out/builtin");
  // Opened once per process; later tests get the stored result.
  static const bool open = [&] {
    Font::AddFolder(builtin + "/fonts");
    return Screen::Open({"test", 1920, 1080, true});
  }();
  EXPECT_TRUE(open);
  ResourceManager::SetBuiltin(Files::Folder(builtin));
  Core::res();
  const std::string list = "[\"" + kServer + "\"]";
  Network::otherProfile = "{\"s3\":\"" + kServer + "/\",\"api\":\"" + kServer +
                          "\",\"kingdoms\":" + list + ",\"chats\":" + list + ",\"fields\":" + list +
                          "}";
  Scenes::Load("App");
  Pass(0.3);
  sent.clear();  // waits for the version file, which never comes
  auto data = Data();
  data->authToken = "t1";
  data->user = Make<UserData>();
  data->kingdom = Make<KingdomData>();
  data->kingdom->_id = "k1";
  data->kingdom->worldId = 12;
  data->kingdom->loc = {12, 100, 200};
  data->kingdom->resources = {10, 20, 30, 40};
}

Wire::~Wire() {
  Scenes::Clear();
  Core::Reset();
  // This frame still runs with the fakes installed, so a request sent during it lands in sent.
  loop::Frame(0.01);
  SocketClient::SetMaker(nullptr);
  SetHttp(nullptr);
  SetHost(nullptr);
}

std::string Wire::Sent::path() const {
  return request.url.starts_with(kServer) ? request.url.substr(kServer.size()) : request.url;
}

std::string Wire::Sent::header(const std::string& name) const {
  for (const auto& [key, value] : request.headers)
    if (key == name) return value;
  return "";
}

std::string Wire::Paths() const {
  std::string paths;
  for (const Sent& one : sent) paths += one.path() + " ";
  return paths;
}

Wire::Sent Wire::Take(const std::string& path) {
  for (size_t i = 0; i < sent.size(); i++)
    if (sent[i].path() == path) {
      // Copied and removed before the caller runs done, which may therefore add to sent.
      Sent one = sent[i];
      sent.erase(sent.begin() + long(i));
      return one;
    }
  ADD_FAILURE() << path << " was not asked, but " << Paths();
  // An empty request and a callback that does nothing let the test run on after the failure.
  return {{}, [](const HttpReply&) {}};
}

void Wire::Reply(const std::string& path, const std::string& body, int status) {
  HttpReply reply;
  reply.status = status;
  reply.body = body;
  Take(path).done(reply);
}

bool Wire::Socket::Emit(const std::string& event, const Json& data) {
  // A closed line refuses the event and keeps no trace of it in said.
  if (open) said.emplace_back(event, data);
  return open;
}

void Wire::Socket::Open() {
  // Set before the callback, so that events emitted inside on_connect are accepted.
  open = true;
  if (on_connect) on_connect();
}

void Wire::Socket::Fail() {
  if (on_error) on_error("refused");
}

void Wire::Socket::Drop() {
  open = false;
  if (on_disconnect) on_disconnect("transport close");
}

void Wire::Socket::Push(const std::string& event, const Json& data) {
  if (on_event) on_event(event, Json::Array().Add(data));
}

void Wire::Pass(double seconds) {
  // Subtracting 0.1 ten times from 1 leaves about 1.4e-16, which a bound of 0 would turn into an
  // eleventh frame. Parts of a step count as a whole one: 0.25 gives three frames.
  for (; seconds > 0.001; seconds -= 0.1) loop::Frame(0.1);
}

void Wire::Hear(const std::string& event) {
  EventManager::StartListening(
      event,
      Listener::Detached([this, event](const std::string&, const JSONObject& json,
                                       const Ref<cRequest>&) { heard.emplace_back(event, json); }));
}

std::string Wire::Heard() {
  std::string names;
  for (const auto& [event, json] : std::exchange(heard, {})) names += event + " ";
  return names;
}

bool Wire::Sees(const std::string& node) { return FindNode(node) != nullptr; }

std::string Wire::Counted() {
  std::string names;
  // Empties the whole list, so calls with other commands are gone after this too.
  for (const auto& call : std::exchange(host->calls, {}))
    if (call.command == "tracker.event") names += call.parameter + " ";
  return names;
}

}  // namespace ostravel
