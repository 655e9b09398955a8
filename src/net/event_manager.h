// Hands everything from the server to the screens that listen. A reply's event is named by its
// path, a push's by "s" and its path.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct cRequest;

// Gets the path and the reply, or the push's record. Pushes of map and chat, and those that the
// game raises itself, come without one: what they brought is in the store already.
using Listener = Callback<const std::string&, const JSONObject&>;

class EventManager : public Component {
 public:
  static Ptr<EventManager> instance;

  // A listener with an owner ends when StopListening(owner) is called, which every screen does at
  // its end. An event reaches only those who listened when it was raised.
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
