#include "net/event_manager.h"

namespace ostravel {

FIELDS(EventManager, Root)

Ptr<EventManager> EventManager::instance;

void EventManager::Wake() {
  if (instance) return node()->Destroy();  // the start-up scene was entered again
  instance = this;
  node()->KeepRootAcrossScenes();
}

void EventManager::StartListening(const std::string& event, Listener listener) {
  instance->events_[event].Add(std::move(listener));
}

void EventManager::StartListening(const Component* owner, const std::string& event,
                                  Listener listener) {
  instance->owners_[owner].push_back({event, listener});
  StartListening(event, std::move(listener));
}

void EventManager::StopListening(const std::string& event, const Listener& listener) {
  auto it = instance->events_.find(event);
  if (it == instance->events_.end()) return;
  std::erase_if(it->second, [&](const Listener& l) { return l == listener; });
}

void EventManager::StopListening(const Component* owner, const std::string& event) {
  if (!instance) return;
  auto it = instance->owners_.find(owner);
  if (it == instance->owners_.end()) return;
  auto owned = it->second;
  for (const Owned& one : owned)
    if (event.empty() || one.event == event) StopListening(one.event, one.listener);
  std::erase_if(it->second, [&](const Owned& o) { return event.empty() || o.event == event; });
  if (it->second.empty()) instance->owners_.erase(it);
}

void EventManager::TriggerEvent(const std::string& event, const std::string& cmd,
                                const JSONObject& json, const Ref<cRequest>& request) {
  auto it = instance->events_.find(event);
  if (it == instance->events_.end()) return;
  const List<Listener> now = it->second;
  for (const Listener& listener : now) Guarded(event, [&] { listener(cmd, json, request); });
}

}  // namespace ostravel
