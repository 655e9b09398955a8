#include "kingdom/grown_city.h"

#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "harness/answers.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/common.h"
#include "state/city_codes.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

constexpr const char* kRules = R"({
  "troop": [{"code": 50100101, "type": 1, "heal_time": 0.5}],
  "building": [{"code": 40100102, "level": 1}, {"code": 40100102, "level": 2, "time": 60},
               {"code": 40100201, "level": 1, "time": 30, "need_code_1": 10100001,
                "need_value_1": 100}],
  "research": [{"code": 30101001, "level": 1, "time": 20, "max_level": 3}],
  "position": [
    {"position_code": 1, "x": 1024, "y": 792}, {"position_code": 3, "x": 344, "y": 800},
    {"position_code": 4, "x": 1292, "y": 868}, {"position_code": 7, "x": 750, "y": 871},
    {"position_code": 10, "x": 1834, "y": 895}, {"position_code": 5, "x": 1444, "y": 944},
    {"position_code": 2, "x": 596, "y": 948}, {"position_code": 6, "x": 1292, "y": 1020},
    {"position_code": 102, "x": 330, "y": 1061},
    {"position_code": 111, "x": 1770, "y": 1075, "lockLevel": 2},
    {"position_code": 9, "x": 1032, "y": 1124}, {"position_code": 101, "x": 464, "y": 1128},
    {"position_code": 106, "x": 196, "y": 1128}, {"position_code": 8, "x": 710, "y": 1135},
    {"position_code": 112, "x": 1636, "y": 1142, "lockLevel": 2},
    {"position_code": 105, "x": 330, "y": 1195},
    {"position_code": 113, "x": 1502, "y": 1209, "lockLevel": 2},
    {"position_code": 103, "x": 736, "y": 1270},
    {"position_code": 114, "x": 1346, "y": 1287, "lockLevel": 3},
    {"position_code": 104, "x": 870, "y": 1337}, {"position_code": 107, "x": 602, "y": 1337},
    {"position_code": 1001, "x": 1024, "y": 1338},
    {"position_code": 115, "x": 1212, "y": 1354, "lockLevel": 3},
    {"position_code": 116, "x": 1480, "y": 1354, "lockLevel": 3},
    {"position_code": 108, "x": 736, "y": 1404, "lockLevel": 1},
    {"position_code": 109, "x": 468, "y": 1404, "lockLevel": 1},
    {"position_code": 110, "x": 602, "y": 1471, "lockLevel": 1}]})";

}  // namespace

GrownCity::GrownCity() {
  settings::Open("");
  settings::DeleteAll();
  settings::SetText("ck_lang", "en");
  settings::SetText("caravan", "2026-03-10T12:00:00Z");
  clock::FreezeAt(*ParseTime("2026-03-10T12:00:00Z"));
  clock::SetFixedStep(0.1);
  SetHttp(server);
  harness::OpenScreen();
  harness::LoadBundles({"ui", "image", "ani"});
  Common::Init();
  Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
  Node::Create("EventManager")->Add<EventManager>();
  Node::Create("Network")->Add<Network>();
  data = Node::Create("DataManager")->Add<DataManager>();
  Core::Init();
  Core::res()->InitPools();
  auto table = Make<Table>();
  ReadInto(kRules, ClassOf<Table>(), table.get());
  Table::Init(table);
  data->kingdom = Read<KingdomData>(Json::Parse(
      R"({"_id": "me", "name": "Lord", "level": 20, "resources": [0, 0, 0, 0], "freeChest": {},
          "boost": {"total": [[29, 1, 1000], [118, 1, 5]]}})"));
  data->reddots = {0, 0, 0, 0, 0, 0, 0};
}

GrownCity::~GrownCity() {
  pointer::QueueCancel();
  Scenes::Clear();
  Core::Reset();
  loop::Reset();
  SetHttp(nullptr);
  clock::FreezeAt({});
}

Ref<Buildings> GrownCity::Build(int position, int code, int level, const std::string& more) {
  auto building = Read<Buildings>(Json::Parse(more));
  building->position = position;
  building->code = code;
  building->level = level;
  if (!building->state) building->state = Consts::BuildingState::normal;
  if (!building->lastHarvested.ms) building->lastHarvested = data->GetServerTime();
  data->BuildNew(building);
  if (auto city = KingdomControl::instance) city->SetBuildingInfo(position);
  return building;
}

void GrownCity::BuildAll() {
  for (int inner = 1; inner <= 10; ++inner) Build(inner, 40100100 + inner, 12 + inner);
  for (int outer = 101; outer <= 116; ++outer)
    Build(outer, 40100201 + outer % 5, 3 + outer % 27, R"({"param": {"prod": 3600, "cap": 9999}})");
}

KingdomControl* GrownCity::Show() {
  Core::res()->Instant("SceneKingdom", Ptr<Node>());
  auto canvas = Core::res()->Instant("SceneCanvas", Ptr<Node>());
  Core::res()->Instant("UIKingdom", Ptr<Node>(canvas->Child("View")));
  Frames(3);
  return KingdomControl::instance.get();
}

void GrownCity::Frames(int count, double seconds) {
  for (int i = 0; i < count; i++) loop::Frame(seconds);
}

void GrownCity::Pass(double seconds) {
  clock::FreezeAt(clock::Wall() + seconds);
  Frames(8, 0.05);
}

void GrownCity::Reply(const std::string& path, const std::string& json) {
  harness::Reply(path, Json::Parse(json));
  Frames(1);
}

std::string GrownCity::Requests() {
  Frames(1);
  return server->Asked();
}

}  // namespace ostravel
