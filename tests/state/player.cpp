#include "state/player.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "harness/answers.h"
#include "harness/screen.h"
#include "harness/source.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

std::shared_ptr<harness::SilentServer> server;
std::shared_ptr<DesktopHost> host;

}  // namespace

Player::Player() {
  settings::Open("");
  settings::DeleteAll();
  settings::SetText("ck_lang", "en");
  clock::FreezeAt(*ParseTime("2026-03-10T12:00:00Z"));
  SetHttp(server = std::make_shared<harness::SilentServer>());
  SetHost(host = std::make_shared<DesktopHost>());
  ResourceManager::SetBuiltin(Files::Folder(harness::Source("assets")));
  Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
  Core::res();
  Common::Init();
  Node::Create("EventManager")->Add<EventManager>();
  Node::Create("Network")->Add<Network>();
  data = Node::Create("DataManager")->Add<DataManager>();
  Core::Init();
  loop::Frame(0.02);
  Kingdom("{}");
  Requests();
  Statistics();
}

Player::~Player() {
  Scenes::Clear();
  Core::Reset();
  loop::Reset();
  SetHttp(nullptr);
  SetHost(nullptr);
  clock::FreezeAt({});
}

void Player::Rules(const std::string& json) {
  auto table = Make<Table>();
  ReadInto(json, ClassOf<Table>(), table.get());
  Table::Init(table);
}

void Player::Boosts(const std::string& total) {
  data->BoostUpdate(ReadList<List<float>>(Json::Parse(total)));
}

void Player::Reply(const std::string& path, const std::string& json) {
  harness::Reply(path, Json::Parse(json));
}

void Player::Pass(double seconds) { clock::FreezeAt(clock::Wall() + seconds); }

std::string Player::Requests() {
  loop::Frame(0.001);
  return server->Asked();
}

std::string Player::Statistics() {
  std::string told;
  for (const auto& call : std::exchange(host->calls, {}))
    if (call.command == "tracker.event") told += " " + call.parameter;
  return told;
}

}  // namespace ostravel
