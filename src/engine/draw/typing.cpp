#include "engine/draw/typing.h"

#include <glib.h>

namespace engine {
namespace {

bool IsLetter(const InputEvent& key) { return !key.text.empty() && g_ascii_isalpha(key.text[0]); }

bool HasNoMeaning(const InputEvent& key) {
  return key.text.empty() && key.key == InputEvent::Key::kNone;
}

bool IsKorean(const std::string& text) {
  return g_unichar_get_script(g_utf8_get_char(text.c_str())) == G_UNICODE_SCRIPT_HANGUL;
}

}  // namespace

Event<InputEvent::Key> TypingOrder::OnKey;

void TypingOrder::QueueForInputMethod(const InputEvent& key) {
  if (answered_) SendOrDropWaitingKeys();
  waiting_.push_back({key, true});
  last_ = kAsked;
}

void TypingOrder::OnGameKey(const InputEvent& key) {
  if (last_ == kAsked && !waiting_.empty()) waiting_.pop_back();
  last_ = key.ctrl ? kShortcut : kPressed;
  if (key.key != InputEvent::Key::kNone) SendToGameInOrder(key);
}

void TypingOrder::OnText(const std::string& text) {
  const InputEvent event{.kind = InputEvent::Kind::kText, .text = text};
  const auto last = std::exchange(last_, kOther);
  const bool ends = IsKorean(text) || (!syllable_.empty() && text == syllable_);
  if (last == kShortcut && !ends) return;  // the letter of Ctrl+C
  if (last == kPressed && !ends) return SendToGameInOrder(event);
  answered_ = true;
  if (text == std::exchange(left_, {})) return;
  send_(event);
  if (IsKorean(text))
    ended_ = true;
  else
    DropUsedKeyAndSendEarlier();  // in Chinese and Japanese, a key ends a word
}

void TypingOrder::OnComposition(const std::string& text) {
  last_ = kOther;
  answered_ = true;
  composing_ = text;
  if (!text.empty()) {
    DropUsedKeyAndSendEarlier();
    syllable_ = text;
    left_.clear();
    began_composing_ = true;
  }
  send_({.kind = InputEvent::Kind::kCompose, .text = text});
}

void TypingOrder::SendToGameInOrder(const InputEvent& event) {
  composing_.empty() && waiting_.empty() ? send_(event) : waiting_.push_back({event});
}

// The input method has used a key: a letter, if there is one.
void TypingOrder::DropUsedKeyAndSendEarlier() {
  auto kept = [](const Waiting& key) { return key.kept; };
  auto letter = [](const Waiting& key) { return key.kept && IsLetter(key.event); };
  auto used = std::ranges::find_if(waiting_, letter);
  if (used == waiting_.end()) used = std::ranges::find_if(waiting_, kept);
  if (used == waiting_.end()) return;
  used = waiting_.erase(used);
  SendKeysUnusedByInputMethod(size_t(used - waiting_.begin()));  // earlier keys have been processed
}

void TypingOrder::SendKeysUnusedByInputMethod(size_t count) {
  const bool unused = std::exchange(ended_, false) || !began_composing_;
  const std::vector<Waiting> keys(waiting_.begin(), waiting_.begin() + long(count));
  waiting_.erase(waiting_.begin(), waiting_.begin() + long(count));
  for (const Waiting& key : keys) {
    // If the input method used a key without ending a syllable, it has changed the syllable.
    if (key.kept && (!unused || IsLetter(key.event) || HasNoMeaning(key.event))) continue;
    send_(key.event);
    if (key.kept) Screen::OnKeyUp(key.event.key);  // there will be no other event for it
  }
}

void TypingOrder::DiscardComposition() {
  if (!composing_.empty()) left_ = std::exchange(composing_, {});
}

void TypingOrder::SendOrDropWaitingKeys() {
  SendKeysUnusedByInputMethod(waiting_.size());
  syllable_ = composing_;
  began_composing_ = !composing_.empty();
  answered_ = false;
}

}  // namespace engine
