// A screen for quests and games, and a server that only records requests.
#pragma once

#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"

namespace ostravel {

struct QuestStage : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  QuestStage() {
    SetHttp(server);
    harness::LoadBundles({"ani", "pkg"});
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Core::res()->InitPools();
    Data()->InitServerTime("2026-03-10T12:00:00.000Z");
    Data()->kingdom = A<KingdomData>(R"({"_id": "me", "level": 12, "crystal": 500, "worldId": 1})");
  }
  ~QuestStage() override { SetHttp(nullptr); }

  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  static void Rules(const char* json) { ReadInto(json, ClassOf<Table>(), Table::instance.get()); }
  static void Reply(const std::string& path, const std::string& json) {
    harness::Reply(path, Json::Parse(json));
  }
  std::string Asked() {
    Frames(2);
    return server->Asked();
  }
  bool Asked(const char* path) { return Asked().find(path) != std::string::npos; }
  template <class T>
  static Ptr<T> Row(const Ref<Record>& record) {
    auto row = Core::res()->Instant<T>(FindNode("View"));
    row->SetData(record);
    return row;
  }
};

}  // namespace ostravel
