// Restores the order of keys and text. Korean input methods return a key before the syllable that
// it ended. ibus-hangul even keeps spaces, digits and arrows, and sends them back in a way that SDL
// 2 ignores.
#pragma once

#include "engine/draw/screen.h"

namespace engine {

class TypingOrder {
 public:
  static Event<InputEvent::Key> OnKey;  // in order, no matter which field receives the text

  explicit TypingOrder(std::function<void(const InputEvent&)> send) : send_(std::move(send)) {}
  // A key was passed to the input method; `key` is its meaning without one.
  void QueueForInputMethod(const InputEvent& key);
  void OnGameKey(const InputEvent& key);  // the key is for the game
  void OnText(const std::string& text);
  void OnComposition(const std::string& text);
  void SendOrDropWaitingKeys();  // the input method has processed all keys
  // The field closes and keeps the current syllable, which the input method will send to the next
  // field, too.
  void DiscardComposition();

 private:
  struct Waiting {
    InputEvent event;
    bool kept = false;  // used by the input method, as far as it is known
  };
  void SendToGameInOrder(const InputEvent& event);
  void DropUsedKeyAndSendEarlier();
  void SendKeysUnusedByInputMethod(size_t count);

  std::function<void(const InputEvent&)> send_;
  std::vector<Waiting> waiting_;
  std::string composing_;         // the text being composed
  std::string syllable_;          // copy of `composing_`, kept until the syllable is sent
  std::string left_;              // syllable of a field that was closed
  bool began_composing_ = false;  // before the waiting keys
  bool ended_ = false;            // one of these keys has ended a syllable
  bool answered_ = false;         // the input method has replied since the last key
  enum { kOther, kAsked, kPressed, kShortcut } last_ = kOther;
};

}  // namespace engine
