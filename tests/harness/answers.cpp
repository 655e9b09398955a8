#include "harness/answers.h"

#include "engine/core/loop.h"
#include "net/network.h"

namespace harness {

using namespace ostravel;

namespace {

// Marks the last request to this path as answered.
Ref<cRequest> Answered(const std::string& path) {
  auto network = Network::instance;
  engine::loop::Frame(0.001);  // sends requests that were just queued
  Ref<cRequest> asked;
  for (auto* open : {&network->lstRetry, &network->lstRequest})
    for (const auto& one : *open)
      if (one->cmd == path) asked = one;
  for (auto* open : {&network->lstRetry, &network->lstRequest}) open->Remove(asked);
  return asked;
}

}  // namespace

void Reply(const std::string& path, const engine::Json& json) {
  auto network = Network::instance;
  if (!network) return Network::ApplyAndPublish(path, json);
  network->ApplyAndDeliver(Answered(path), path, json);
}

void Lose(const std::string& path) {
  ProcessToken lost{path, engine::Json::Parse(R"({"result": false, "noAnswer": true})"),
                    Answered(path)};
  Network::instance->HandleReply(lost);
  for (const char* truth : {"/kingdom/enter", "/kingdom/task/all", "/item/list"})
    Reply(truth, engine::Json::Parse(R"({"result": false})"));
}

}  // namespace harness
