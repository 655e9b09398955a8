// Plays the game as a player would: the real program against the real local server, without a
// window.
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
    std::string language = "en", folder;  // of the stored settings; "": a fresh folder
  };
  explicit Play(Options options);
  Play() : Play(Options()) {}
  ~Play();

  // Runs the game until `so` is true. False when that takes too long.
  bool Until(const std::function<bool()>& so, double seconds = 20);
  void For(double seconds);  // of the game's time
  static void Frame(double seconds);
  static void Later(double seconds);  // of everybody's time, as when a phone was in a pocket
  // While the world stands still, it only answers. What the game asks anew is comparable then.
  static void HoldWorld(bool still);

  // The first active object of this name, also as "PopupTerms/btnGameStart".
  engine::Node* Find(const std::string& path);
  bool Sees(const std::string& path) { return Find(path) != nullptr; }
  // Presses the middle of an object with a finger, as soon as the object is there.
  bool Tap(const std::string& path);
  bool TapAtOnce(const std::string& path);  // also while an answer is awaited
  bool ToTitle();
  // From the title into the city, as a guest who accepts the terms.
  bool LogIn();
  std::string TextOf(const std::string& path);
  void Picture(const std::string& name);  // kept where OSTRAVEL_PICTURES says

  // A hook of the local server: Tell("push", {...}).
  engine::Json Tell(const std::string& hook, const engine::Json& members = engine::Json::Object());
  // The next answer to a path: Answer("/quest/list", "status", 440).
  void Answer(const std::string& path, const std::string& how, engine::Json what, int times = 1);
  const std::string& folder() const { return folder_; }

 private:
  struct Server;
  static Server& TheServer();
  std::string folder_;
};

}  // namespace harness
