// A city on the screen without a server: what the game asks for is only written down.
#pragma once

#include <filesystem>

#include "app/app.h"
#include "app/common.h"
#include "app/core.h"
#include "app/resource_manager.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "engine/net/http.h"
#include "engine/ui/pointer.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

class GrownCity {
 public:
  GrownCity() {
    const std::string out = SOURCE_DIR "/out";
    settings::Open("");
    settings::DeleteAll();
    settings::SetText("ck_lang", "en");
    settings::SetText("caravan", "2026-03-10T12:00:00Z");
    clock::SetWall(*ParseTime("2026-03-10T12:00:00Z"));
    clock::SetFixedStep(0.1);
    SetHttp(server);
    static const bool open = [&] {
      Font::AddFolder(out + "/builtin/fonts");
      return Screen::Open({"city", 1920, 1080, true});
    }();
    if (!open) std::abort();
    Screen::Resize(1920, 1080);
    Screen::SetUnseen(true);  // only pictures are drawn
    ResourceManager::SetBuiltin(Files::Folder(out + "/builtin"));
    for (auto& bundle : Bundles(out + "/bundles")) Core::res()->LoadResource(bundle);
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
  ~GrownCity() {
    pointer::Cancel();
    Scenes::Clear();
    Core::Reset();
    loop::Reset();
    SetHttp(nullptr);
    clock::SetWall({});
  }

  // A building of the kingdom, before or after the city is shown.
  Ref<Buildings> Build(int position, int code, int level, const std::string& more = "{}") {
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
  // Everything that a city can have.
  void BuildAll() {
    for (int inner = 1; inner <= 10; ++inner) Build(inner, 40100100 + inner, 12 + inner);
    for (int outer = 101; outer <= 116; ++outer)
      Build(outer, 40100201 + outer % 5, 3 + outer % 27,
            R"({"param": {"prod": 3600, "cap": 9999}})");
  }
  KingdomControl* Show() {
    Core::res()->Instant("SceneKingdom", Ptr<Node>());
    auto canvas = Core::res()->Instant("SceneCanvas", Ptr<Node>());
    Core::res()->Instant("UIKingdom", Ptr<Node>(canvas->Child("View")));
    Frames(3);
    return KingdomControl::instance.get();
  }
  Ptr<objBuilding> At(int position) { return KingdomControl::instance->GetBuilding(position); }

  void Frames(int count, double seconds = 1.0 / 60) {
    for (int i = 0; i < count; ++i) loop::Frame(seconds);
  }
  // On the screen and on the server's clock.
  void Pass(double seconds) {
    clock::SetWall(clock::Wall() + seconds);
    Frames(8, 0.05);
  }
  void Tap(const Ptr<Node>& node) {
    const Vec2 at = Screen::ToPixels(node->WorldRect().center());
    pointer::Down(0, at);
    Frames(1);
    pointer::Up(0, at);
    Frames(1);
  }
  void Reply(const std::string& path, const std::string& json) {
    EventManager::TriggerEvent(path, path, Json::Parse(json));
    Frames(1);
  }
  // The paths asked for since the last call.
  std::string Requests() {
    Frames(1);
    return std::exchange(server->asked, "");
  }
  void Picture(const std::string& name) {
    const char* folder = std::getenv("OSTRAVEL_PICTURES");
    if (!folder) return;
    std::filesystem::create_directories(folder);
    Screen::SetUnseen(false);
    loop::Redraw();
    Frames(1);
    Screen::SavePicture(std::string(folder) + "/" + name + ".png");
    Screen::SetUnseen(true);
  }

  Ptr<DataManager> data;

 private:
  struct Silence : HttpClient {
    std::string asked;
    Ref<HttpTask> Send(HttpRequest request, Done) override {
      if (request.method == "POST") asked += " " + Url::Parse(request.url)->path;
      return nullptr;
    }
  };
  std::shared_ptr<Silence> server = std::make_shared<Silence>();

  // Read once for all cities of a program.
  static const List<Ref<Files>>& Bundles(const std::string& folder) {
    static const List<Ref<Files>> all = [&] {
      List<Ref<Files>> found;
      Json::Parse(Files::Folder(folder)->Bytes("info_1758"))
          .Each([&](const std::string&, const Json& bundle) {
            const std::string name = bundle["name"].Str();
            if (name != "ui" && name != "image" && name != "ani") return;
            auto files = Files::Bundle(folder + "/" + name + "_" + bundle["version"].Str(),
                                       uint32_t(bundle["crc"].ULong()));
            files->name = "kingdom" + name;
            found.Add(files);
          });
      return found;
    }();
    return all;
  }

  static constexpr const char* kRules = R"({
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
};

}  // namespace ostravel
