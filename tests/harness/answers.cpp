#include "harness/answers.h"

#include "engine/core/loop.h"
#include "net/event_manager.h"
#include "net/network.h"

namespace harness {

void Reply(const std::string& path, const engine::Json& json) {
  using namespace ostravel;
  auto network = Network::instance;
  if (!network) return EventManager::TriggerEvent(path, path, json);
  engine::loop::Frame(0.001);  // what was asked just now goes out
  Ref<cRequest> asked;
  for (auto* open : {&network->lstRetry, &network->lstRequest})
    for (const auto& one : *open)
      if (one->cmd == path) asked = one;
  for (auto* open : {&network->lstRetry, &network->lstRequest}) open->Remove(asked);
  network->Tell(asked, path, json);
}

void Lose(const std::string& path) {
  Reply(path, engine::Json::Parse(R"({"result": false, "noAnswer": true})"));
  for (const char* truth : {"/kingdom/enter", "/kingdom/task/all", "/item/list"})
    Reply(truth, engine::Json::Parse(R"({"result": false})"));
}

}  // namespace harness
