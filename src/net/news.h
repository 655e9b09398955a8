// What a feature makes of the server's news. It brings its own, in a file of its own folder such as
// social/social_news.cpp, and nobody else has to know it:
//
//   const OnPush pushes[]{{"/mail/new", MailNew}, {"/mail/update"}};
//   const OnReply replies[]{{"/mail/list", MailList}};
//   const OnRefusal refusals[]{{"no_mailoutbox"}};
//
// Several for one push or reply all run: after the kingdom's core (tasks, goods, buildings) has
// changed, before any window hears of it, and in no fixed order.
#pragma once

#include "engine/data/mapper.h"
#include "state/forward.h"

namespace ostravel {

struct cRequest;

// A record as the server sent it; without one the push is lost.
template <class T>
Ref<T> Needed(const Json& data) {
  auto record = Read<T>(data);
  if (!record) ThrowMissing("record in a push");
  return record;
}

enum class Line { kingdom, map, chat };

struct OnPush {
  using Action = std::function<void(const Json& data)>;
  // Without an action it is only passed on to windows. What nobody names here reaches none.
  OnPush(const char* path, Action action = nullptr, Line line = Line::kingdom);
  template <class T>
  OnPush(const char* path, void (*action)(const Ref<T>&), Line line = Line::kingdom)
      : OnPush(path, Action([action](const Json& data) { action(Needed<T>(data)); }), line) {}

  static void Each(Line line, const std::function<void(const std::string&, const Action&)>& f);
};

// Replies that succeeded. Network::Answered() tells what was asked.
struct OnReply {
  using Action = void (*)(const Json& reply);
  // What the main screen is drawn from is asked for again until it is there. Only for questions
  // that change nothing.
  enum IfLost { kLeave, kAskAgain };
  OnReply(const char* path, Action action, IfLost lost = kLeave);

  const std::string path;
  const Action action;
  const IfLost lost;
  static const std::vector<OnReply>& All();
};

// A refusal is told by one: a second one for its code is an error at the start of the game. What
// nobody names here passes by as a toast.
struct OnRefusal {
  struct Refused {
    Ref<cRequest> request;
    Json err;
    std::string code;
  };
  using Action = void (*)(const Refused& refused);
  OnRefusal(const char* code, Action action = Alert);

  static void Alert(const Refused& refused);  // its words, until they are closed
  static Action Find(const std::string& code);
  static void Check();
};

}  // namespace ostravel
