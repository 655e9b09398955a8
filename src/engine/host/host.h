// Interface to the application around the game. A command has a text as its parameter, and may be
// answered later.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/callback.h"

namespace engine {

class Host {
 public:
  virtual ~Host() = default;
  // `awaited`: the caller expects a reply.
  virtual void Call(const std::string& command, const std::string& parameter,
                    bool awaited = false) = 0;
  // False for a command that the game shouldn't offer.
  virtual bool Supports([[maybe_unused]] const std::string& command) const { return true; }
  // Called by the main loop, never inside Call, with the receiver's operation ("Response",
  // "InitApp") and a text.
  std::function<void(const std::string& operation, const std::string& text)> on_call;
  // During on_call: the call to which the reply belongs, if the host knows it. Two calls of a
  // command, such as two open pages, differ in their parameter.
  struct Called {
    std::string command, parameter;
  };
  Called answered;
  void DeliverReplies();

 protected:
  struct Reply {
    double due;  // real time
    std::string operation, text;
    Called call;
  };
  // Shared with callbacks that may reply after the host is destroyed.
  using Replies = std::shared_ptr<List<Reply>>;
  static void QueueReply(const Replies& replies, std::string operation, std::string text,
                         double delay = 0, Called answered_call = {});
  virtual void DeleteDeliveredSale([[maybe_unused]] const Reply& given_to_game) {}
  const Replies replies_ = std::make_shared<List<Reply>>();
};
Host& TheHost();  // a DesktopHost unless SetHost was called
void SetHost(std::shared_ptr<Host> host);

// The host on a desktop: opens links in the browser, shows prompts in the game's own window, and
// replies like a phone. Tests can script its replies. It simulates a store, and keeps purchases
// until the game has consumed them, even across restarts.
class DesktopHost : public Host {
 public:
  void Call(const std::string& command, const std::string& parameter,
            bool awaited = false) override;
  bool Supports(const std::string& command) const override;
  // Sets the reply to the next call of a command: a text, "cancel" or "FAIL^code", after a delay.
  void Script(std::string command, std::string answer, double delay = 0);
  List<Called> calls;  // for tests
  // Shows a dialog, and passes the index of the pressed button to `done`. Without a prompt,
  // start-up continues, and nothing is bought or linked.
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
  void ShowPrompt(const List<std::string>& title_and_text, List<std::string> buttons,
                  std::function<void(int)> done);
  void PromptToContinueOrQuit(const List<std::string>& texts_and_buttons);
  void DeleteDeliveredSale(const Reply& given_to_game) override;
};

// Opens an address in the browser, without a shell. False if it is refused: only http and https are
// allowed, and the schemes in the setting "wallet_schemes".
bool OpenLink(std::string_view url);
std::string Clipboard();
void SetClipboard(std::string_view text);

// Stores secrets in the system's key ring, if it is unlocked and responds. It is read in the
// background; the first access to a secret waits for a short time.
void UseKeyRingIfUnlocked();
// For a folder with its own secrets. Copies them from the key ring once, if the player has used the
// folder before.
void CopyKeyRingToFileOnce();

struct Device {
  std::string id;      // the same for every run of this player on this machine
  std::string model;   // "ThinkPad X1"
  std::string system;  // "Debian GNU/Linux 12"
  std::string processor;
  std::string language;  // "en"
  std::string country;   // "US"
  // Language and country for statistics: "English", "USA".
  std::string language_name, country_name;
  static const Device& This();
  void SetLanguageAndCountry(const std::string& locale);  // "de_AT.UTF-8"
};

}  // namespace engine
