#include "social/letter.h"

#include "harness/answers.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/table.h"

namespace ostravel {

Letter::Letter() {
  SetHttp(server);
  Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
  Node::Create("Network")->Add<Network>();
  Data()->InitServerTime("2026-03-10T12:00:00.000Z");
  Data()->kingdom = A<KingdomData>(R"({"_id": "me", "name": "Aldric", "level": 12, "worldId": 1,
                         "loc": [1, 790, 1022]})");
}

Letter::~Letter() { SetHttp(nullptr); }

void Letter::Rules(const std::string& json) {
  ReadInto(json, ClassOf<Table>(), Table::instance.get());
}

void Letter::Reply(const std::string& path, const std::string& json) {
  harness::Reply(path, Json::Parse(json));
}

std::string Letter::Asked() {
  Frames(2);
  return server->Asked();
}

void Letter::Open(const std::string& json, bool translated, bool shared) {
  if (!letter) {
    auto card = Show(R"(<Node look="card" w="1380" h="900">
        <Template of="PanelMailMain" name="letter" at="fill" margin="12 10 12 10"/></Node>)");
    letter = card->HereOrBelow<PanelMailMain>(true);
  }
  auto mail = MailData::From(Json::Parse(json));
  ASSERT_TRUE(mail) << json;
  letter->SetMail(mail, translated, shared);
  Frames(2);
}

}  // namespace ostravel
