// The only door to the application around the game, and the analytics, which go through the same
// door.
#pragma once

#include "services/words.h"

namespace ostravel {

using ResponseHandler = Callback<std::string>;

// What the host says at the start: platform, push id and install referrer, joined by "^".
struct HostReady {
  std::string text;
};

class NativeManager : public Component {
 public:
  // Calls without waiting for a reply. Commands that still wait for theirs go on waiting.
  void Call(const std::string& command, const std::string& param = "");
  void Call(const std::string& command, ResponseHandler r) { Call(command, "", std::move(r)); }
  // `r` gets the reply. Where `failed` is given, the reply "FAIL" ends the command, and `failed`
  // gets the error's code, or "".
  void Call(const std::string& command, const std::string& param, ResponseHandler r,
            ResponseHandler failed = {});
  // Takes the answer to a command that an earlier run of the game gave, once the host names that
  // command.
  void ResumeCommand(const std::string& command, ResponseHandler r, ResponseHandler failed = {});
  void OfferUpdate(const std::string& url);  // this version is too old to play
  // The host answers. An answer that names no command belongs to the command given last.
  void Response(const std::string& value, const std::string& command = "",
                const std::string& param = "");
  // Fields as one parameter: "^" separates them, and is taken out of each.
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
