// The application around the game: the host takes a command with a text, and may answer later.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/callback.h"

namespace engine {

class Host {
 public:
  virtual ~Host() = default;
  // `awaited`: the caller wants an answer.
  virtual void Call(const std::string& command, const std::string& parameter,
                    bool awaited = false) = 0;
  // False for a command that this host can't carry out: players aren't offered what needs it.
  virtual bool Knows(const std::string&) const { return true; }
  // What the host says, handed on by the main loop and never from inside Call: the receiver's
  // operation ("Response", "InitApp") and a text.
  std::function<void(const std::string& operation, const std::string& text)> on_call;
  // During on_call: the call that the host answers, as far as the host knows. Two calls of one
  // command, such as two open pages, differ in their parameter.
  struct Called {
    std::string command, parameter;
  };
  Called answered;
  void HandOn();

 protected:
  struct Line {
    double due;  // real time
    std::string operation, text;
    Called call;
  };
  // Kept by whoever answers later, even when the host is gone by then.
  using Lines = std::shared_ptr<List<Line>>;
  static void Say(const Lines& lines, std::string operation, std::string text, double delay = 0,
                  Called call = {});
  virtual void Said(const Line&) {}  // the game has heard the line
  const Lines lines_ = std::make_shared<List<Line>>();
};
Host& TheHost();  // a DesktopHost unless SetHost gave another
void SetHost(std::shared_ptr<Host> host);

// Plays the host on a desktop: opens links in the browser, shows prompts in the game's own window
// and answers as a phone would. Tests script its answers. As a store it keeps what was paid until
// the game has consumed it, and what it could not say before the game ended for the next run.
class DesktopHost : public Host {
 public:
  void Call(const std::string& command, const std::string& parameter,
            bool awaited = false) override;
  bool Knows(const std::string& command) const override;
  // The answer to the next call of the command: a text, "cancel", "FAIL^code"; after a delay.
  void Script(std::string command, std::string answer, double delay = 0);
  List<Called> calls;  // the last ones, for tests
  // Shows a question with its buttons, and `done` gets the index of the button that the player
  // pressed. Without a prompt the start-up goes on unasked, and nothing is bought or linked.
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
  bool Link(const std::string& url);  // false when refused
  void Ask(const List<std::string>& fields, List<std::string> buttons,
           std::function<void(int)> done);
  void AskToGoOn(const List<std::string>& fields);
  void Said(const Line& line) override;
};

// Opens an address in the browser, without a shell. False when refused: only http and https
// addresses open, and those of wallets that the setting "wallet_schemes" names.
bool OpenLink(std::string_view url);
std::string Clipboard();
void SetClipboard(std::string_view text);

// Secrets go to the system's key ring from now on, when there is an unlocked one that answers at
// once. The key ring is asked in the background; only the first look-up of a secret waits, and not
// for long.
void UseKeyRing();
// For a folder that keeps its secrets itself. Where somebody has played while they lay in the key
// ring, they begin with a copy.
void CopyKeyRing();

struct Device {
  std::string id;      // the same for every run of this player on this machine
  std::string model;   // "ThinkPad X1"
  std::string system;  // "Debian GNU/Linux 12"
  std::string processor;
  std::string language;  // "en"
  std::string country;   // "US"
  // Language and country as statistics write them: "English", "USA".
  std::string language_name, country_name;
  static const Device& This();
  void SetLocale(const std::string& locale);  // "de_AT.UTF-8"
};

}  // namespace engine
