#include "engine/draw/typing.h"

#include <gtest/gtest.h>

#include "engine/data/text.h"

namespace engine {
namespace {

using Key = InputEvent::Key;

Key KeyOf(const std::string& sign) {
  return sign == "←" ? Key::kBackspace : sign == "↵" ? Key::kReturn : Key::kNone;
}

// Returns what the game receives for these events: "?x" is a key on its way to the input method,
// "!x" one that returned, "=x" text, "~x" an unfinished syllable, "|" a new frame, and "/" another
// field.
std::string Play(std::string_view events) {
  std::string heard;
  TypingOrder typing([&](const InputEvent& event) {
    if (event.kind == InputEvent::Kind::kText) heard += event.text;
    if (event.key == Key::kBackspace) heard += "←";
    if (event.key == Key::kReturn) heard += "↵";
  });
  for (const std::string& event : Split(events, ' ')) {
    std::string what = event.substr(1);
    const Key key = KeyOf(what);
    if (what == "_") what = " ";
    if (event[0] == '?' && key == Key::kNone)
      typing.QueueForInputMethod({.kind = InputEvent::Kind::kText, .text = what});
    if (event[0] == '?' && key != Key::kNone)
      typing.QueueForInputMethod({.kind = InputEvent::Kind::kKey, .key = key});
    if (event[0] == '!') typing.OnGameKey({.kind = InputEvent::Kind::kKey, .key = key});
    if (event[0] == '=') typing.OnText(what);
    if (event[0] == '~') typing.OnComposition(what);
    if (event[0] == '|') typing.SendOrDropWaitingKeys();
    if (event[0] == '/') typing.DiscardComposition();
  }
  return heard;
}

TEST(Typing, KeepsTheOrderOfKeysWithAnInputMethod) {
  struct {
    const char *what, *events, *heard;
  } cases[] = {
      {"ibus-hangul keeps a space", "?s ~안 | ?_ ~ =안 ~ ~ | ?s ~안 | ?↵ ~ =안 ~ |", "안 안↵"},
      {"figures, before any syllable", "?2 ~ ~ | ?5 ~ ~ |", "25"},
      {"it changes a syllable", "?d ~ㅇ | ?← ~ | ?← ~ |", "←"},
      {"the next letter ends a syllable", "?a ~ㅁ | ?d ~ =ㅁ ~ㅇ |", "ㅁ"},
      {"letters on keys for signs", "?s ~안 | ?/ ~ =안 ~ㅗ |", "안"},
      {"a Chinese character chosen for a syllable", "?s ~안 | ? ~안 | ?↵ ~ =案 ~ |", "案"},
      {"several keys within a slow frame", "?s ?_ ?s ?↵ ~안 ~ =안 ~ ~ ~안 ~ =안 ~ ~ |", "안 안↵"},
      {"the same, where a letter moves on", "?d ~셍 | ?y ?, ?_ ~ =세 ~요 ~ =요 ~ ~ ~ ~ |",
       "세요, "},
      {"ibus-hangul gives a space back", "?s ~안 | ?_ !_ =_ ~ =안 ~ ~ |", "안 "},
      {"fcitx5-hangul, too", "?s ~안 | ?_ !_ =_ =안 ~ | ?s ~안 | ?↵ !↵ =안 ~ |", "안 안↵"},
      {"a syllable stays in its field", "?s ~안 | / ~ =안 ~ | ?s ~안 | ?2 ~ =안 ~ |", "안2"},
      {"Chinese: a space chooses", "?n ~ni | ?_ =你 ~ | ?, =， |", "你，"},
      {"Japanese: Return ends", "?a ~か | ?↵ =か ~ | ?↵ !↵ |", "か↵"},
      {"no input method", "?a !a =a ?_ !_ =_ ?← !← | =é |", "a ←é"},
  };
  for (auto& c : cases) EXPECT_EQ(Play(c.events), c.heard) << c.what;
}

}  // namespace
}  // namespace engine
