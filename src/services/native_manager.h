// Commands to the host application, and analytics, which use the same interface.
#pragma once

#include "services/words.h"

namespace ostravel {

using ResponseHandler = Callback<std::string>;

// The host's start data: platform, push id and install referrer, joined by "^".
struct HostReady {
  std::string text;
};

class NativeManager : public Component {
 public:
  // Sends a command without waiting for a reply. Commands that wait for theirs aren't affected.
  void Call(const std::string& command, const std::string& param = "");
  void Call(const std::string& command, ResponseHandler r) { Call(command, "", std::move(r)); }
  // Calls `r` with the reply. If `failed` is given, the reply "FAIL" calls that instead, with the
  // error's code or "".
  void Call(const std::string& command, const std::string& param, ResponseHandler r,
            ResponseHandler failed = {});
  // Handles the reply to a command that an earlier run of the game sent, once the host names that
  // command.
  void ListenForReply(const std::string& command, ResponseHandler r, ResponseHandler failed = {});
  void OfferUpdate(const std::string& url);  // tells the player that this version is too old
  // Called by the host. A reply that names no command belongs to the last one.
  void Response(const std::string& value, const std::string& command = "",
                const std::string& param = "");
  // Joins fields with "^", which is removed from each of them.
  static std::string Join(const List<std::string>& fields);

  void Wake() override;

 private:
  struct Waiting {
    std::string command, param;
    ResponseHandler reply, failed;
    bool asked = true;  // in this run
  };
  void Add(Waiting one);
  List<Waiting> waiting;
};

class Tracker {
 public:
  // Pairs of a name and a value.
  static void Event(const std::string& name, const List<Json>& values = {});
  static void Property(const List<Json>& values);
  static void GetItemEvent(int grade);
  static void UserProperty(const JSONObject& json);
};

class Analytics {
 public:
  static void Send(const std::string& category, const std::string& action, const std::string& label,
                   int value);
};

}  // namespace ostravel
