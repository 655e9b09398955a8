// Plays the whole client against the local server, without a window.
#pragma once

#include <functional>
#include <string>

#include "engine/core/node.h"
#include "engine/data/json.h"

namespace harness {

class Play {
 public:
  struct Options {
    int width = 1920, height = 1080;
    std::string language = "en", folder;  // data folder; "" creates one
  };
  explicit Play(Options options);
  Play() : Play(Options()) {}
  ~Play();

  // Runs the game until `so` returns true. Returns false after a timeout.
  bool Until(const std::function<bool()>& so, double seconds = 20);
  void For(double seconds);  // seconds of game time
  static void Frame(double seconds);
  static void Later(double seconds);  // advances all clocks, as when a phone was asleep
  // While held, the server only replies, so that repeated queries give the same result.
  static void HoldWorld(bool still);

  // The first active node with this name or path, such as "PopupTerms/btnGameStart".
  engine::Node* Find(const std::string& path);
  bool Sees(const std::string& path) { return Find(path) != nullptr; }
  // Taps the middle of a node as soon as it exists.
  bool Tap(const std::string& path);
  bool TapAtOnce(const std::string& path);  // also while a reply is pending
  bool ToTitle();
  // Gets from the title to the city as a guest.
  bool LogIn();
  std::string TextOf(const std::string& path);
  void Picture(const std::string& name);  // saved in the folder OSTRAVEL_PICTURES

  // Calls a test hook of the server: Tell("push", {...}).
  engine::Json Tell(const std::string& hook, const engine::Json& members = engine::Json::Object());
  // Sets the next reply to a path: Answer("/quest/list", "status", 440).
  void Answer(const std::string& path, const std::string& how, engine::Json what, int times = 1);
  const std::string& folder() const { return folder_; }

 private:
  struct Server;
  static Server& TheServer();
  std::string folder_;
};

}  // namespace harness
