// Publishes replies and pushes to the listeners. The event of a reply is named by its path, that of
// a push by "s" and its path.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct cRequest;

// Gets the path and the reply, or the record of the push. Pushes of map and chat, and events that
// the game raises itself, have no record: the state has changed already.
using Listener = Callback<const std::string&, const JSONObject&>;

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
                           const JSONObject& json = {});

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
