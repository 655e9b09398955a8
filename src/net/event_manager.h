// Publishes replies and pushes to the listeners. The event of a reply is named by its path, that of
// a push by "s" and its path.
#pragma once

#include "net/request.h"

namespace ostravel {

// Pushes of map and chat, and events that the game publishes itself, have no record: the state
// already contains the change.
class EventManager : public Component {
 public:
  static Ptr<EventManager> instance;

  // StopListening(owner), which every window calls when it closes, removes a listener with an
  // owner. An event reaches only listeners that were added before it was raised.
  static void StartListening(const std::string& event, Listener listener);
  static void StartListening(const Component* owner, const std::string& event, Listener listener);
  static void StopListening(const std::string& event, const Listener& listener);
  static void StopListening(const Component* owner, const std::string& event = "");
  static void TriggerEvent(const std::string& event, const std::string& cmd,
                           const JSONObject& json = {}, const Ref<cRequest>& request = {});

  void Wake() override;

 private:
  struct Owned {
    std::string event;
    Listener listener;
  };
  std::map<std::string, List<Listener>> events_;
  std::map<const Component*, std::vector<Owned>> owners_;
};

}  // namespace ostravel
