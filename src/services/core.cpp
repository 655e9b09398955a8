#include "services/core.h"

#include <typeindex>

#include "services/on.h"

namespace ostravel {
namespace {

Ptr<Node> holder;
std::map<std::type_index, std::unique_ptr<Object>> others;

}  // namespace

void Core::Init() {
  if (holder) return;
  On<Starting>::Publish({});
  holder = Node::Create("Core");
  holder->KeepRootAcrossScenes();
  // The services are updated in this order in every frame.
  for (const char* service :
       {"NativeManager", "TimeManager", "TweenManager", "WebManager", "UIManager", "InputManager"})
    holder->Add(*Class::FindByName(service));
}

Node* Core::main() {
  Init();
  return holder.get();
}

Node* Core::PersistentNode() { return holder.get(); }

std::unique_ptr<Object>& Core::OtherService(const std::type_info& type) {
  return others[std::type_index(type)];
}

void Core::StartFraudSignal(const std::string&) {
  // The client library of that service exists for phones only, where the host runs it.
  log::Info("the login asks for the fraud signal; this system has none");
}

void Core::Reset() {
  if (holder) holder->DestroyNow();
  holder = nullptr;
  others.clear();
}

}  // namespace ostravel
