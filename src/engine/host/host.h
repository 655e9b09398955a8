// The application around the game: it takes a command with a text, and may answer later.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/callback.h"

namespace engine {

class Host {
 public:
  virtual ~Host() = default;
  virtual void Call(const std::string& command, const std::string& parameter) = 0;
  // What the host says, handed on by the main loop: the receiver's operation and a text.
  std::function<void(const std::string& operation, const std::string& text)> on_call;
};
Host& TheHost();
void SetHost(std::shared_ptr<Host> host);

// Plays the host on a desktop: opens links in the browser, shows prompts in the game's own window
// and answers as a phone would. Tests script its answers.
class DesktopHost : public Host {
 public:
  void Call(const std::string& command, const std::string& parameter) override;
  // The answer to the next call of the command: a text, "cancel", "FAIL^code"; after a delay.
  void Script(std::string command, std::string answer, double delay = 0);
  struct Called {
    std::string command, parameter;
  };
  List<Called> calls;  // kept for tests
  // Shows a question with its buttons and answers with the index of the one pressed.
  std::function<void(std::string title, std::string text, List<std::string> buttons,
                     std::function<void(int)> done)>
      prompt;
  bool open_links = true;

 private:
  struct Scripted {
    std::string command, answer;
    double delay;
  };
  List<Scripted> scripted_;
};

// http and https addresses only, as one argument and without a shell. False when refused.
bool OpenLink(std::string_view url);
std::string Clipboard();
void SetClipboard(std::string_view text);

struct Device {
  std::string id, model, system, language, country;
  int memory_mb = 0;
  static const Device& This();
};

}  // namespace engine
