// Keys and text in the order in which the player pressed the keys. Korean input methods give a key
// back before the syllable that it ended. ibus-hangul even keeps spaces, figures and arrows: it
// sends them back on a way of its own, where SDL 2 doesn't listen.
#pragma once

#include "engine/draw/screen.h"

namespace engine {

class Typing {
 public:
  static Event<InputEvent::Key> OnKey;  // each in its turn, wherever the typing goes

  explicit Typing(std::function<void(const InputEvent&)> send) : send_(std::move(send)) {}
  // A key goes to the input method; `key` is what it would do without one.
  void Ask(const InputEvent& key);
  void Press(const InputEvent& key);  // the key is for the game
  void Type(const std::string& text);
  void Compose(const std::string& text);
  void Settle();  // the input method has answered to all keys
  // The field closes and keeps the syllable, which the input method will send all the same: to the
  // next field.
  void Leave();

 private:
  struct Waiting {
    InputEvent event;
    bool kept = false;  // by the input method, as far as one knows
  };
  void Wait(const InputEvent& event);
  void Used();
  void Release(size_t count);

  std::function<void(const InputEvent&)> send_;
  std::vector<Waiting> waiting_;
  std::string composing_;         // what the input method works on
  std::string syllable_;          // the same, until it has sent it
  std::string left_;              // in a field that closed
  bool began_composing_ = false;  // before the keys that wait
  bool ended_ = false;            // a syllable, by one of these keys
  bool answered_ = false;         // the input method, since the last key
  enum { kOther, kAsked, kPressed, kShortcut } last_ = kOther;
};

}  // namespace engine
