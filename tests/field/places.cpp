#include "field/places.h"

#include <algorithm>

#include "engine/data/text.h"
#include "field/grid.h"
#include "harness/answers.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/common.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_toast.h"

namespace ostravel {

struct Places::Listener : HttpClient {
  std::string asked;
  Ref<HttpTask> Send(HttpRequest request, Done) override {
    if (request.method != "POST") return nullptr;
    asked += " " + Url::Parse(request.url)->path;
    for (auto& [name, value] : request.form) asked += value;
    return nullptr;
  }
};

Places::Places() : server(std::make_shared<Listener>()) {
  harness::LoadBundles({"ani"});
  SetHttp(server);
  Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
  Node::Create("Network")->Add<Network>();
  data = Data();
  data->kingdom = Read<KingdomData>(
      Quoted("{'_id': 'me', 'name': 'Aldermere', 'level': 20, 'worldId': 1, 'loc': [1, 100, 100],"
             " 'fieldObjectId': 'home', 'allianceId': 'oaks', 'boost': {'total': [[11, 1, 2], [16, "
             "1, 3]]}}"));
  Grid::Clear();
  Grid::Reset();
  Grid::InitMapSize(2048);
}

Places::~Places() {
  Grid::Clear();
  Grid::Reset();
  SetHttp(nullptr);
}

Json Places::Quoted(std::string json) {
  std::replace(json.begin(), json.end(), '\'', '"');
  return Json::Parse(json);
}

Ref<FieldObject> Places::Put(const std::string& members) {
  auto fo = Read<FieldObject>(Quoted("{" + members + "}"));
  Grid::SetMap(fo);
  return fo;
}

void Places::Reply(const std::string& path, const std::string& json) {
  harness::Reply(path, Quoted(json));
  Frames(1);
}

std::string Places::Asked() {
  Frames(1);
  return std::exchange(server->asked, "");
}

std::string Places::Says(const char* key) { return Common::GetI2Text(key); }

std::string Places::Toast() {
  Frames(2);
  std::string text;
  for (auto& toast : FindAllActive<PopupToast>()) {
    text = UI::GetText(toast->txtMessage);
    toast->Hide();
  }
  Frames(1);
  return text;
}

void Places::Background() {
  Show(R"(<Image sprite="bg_world" tiled="true" at="fill"/>)")->SetFirst();
}

}  // namespace ostravel
