// What a feature does when a push, reply or refusal comes from the server. Each feature says so in
// a file of its own folder, such as social/social_news.cpp, and nobody else has to know of it:
//
//   const OnPush pushes[]{{"/mail/new", MailNew}, {"/mail/update"}};
//   const OnReply replies[]{{"/mail/list", MailList}};
//   const OnRefusal refusals[]{{"no_mailoutbox"}};
//
// Each path has only one OnReply, and each error code only one OnRefusal: a second one is an error
// at the start of the game. Another feature that must know of the reply hears an event that the
// first one tells (services/on.h). A push may have several actions. They all run, in no fixed
// order, after the kingdom's core (tasks, goods, buildings) has changed. Windows hear of replies
// and pushes only after these actions.
#pragma once

#include "engine/data/mapper.h"
#include "net/event_manager.h"
#include "state/forward.h"

namespace ostravel {

// Reads the record that a push brings. A push without a record is logged and ignored.
template <class T>
Ref<T> ReadRequired(const Json& data) {
  auto record = Read<T>(data);
  if (!record) ThrowMissing("record in a push");
  return record;
}

enum class PushChannel { kingdom, map, chat };

struct OnPush {
  using Action = std::function<void(const Json& data)>;
  // A push without an action is only passed on to windows. A push that nobody names by OnPush
  // reaches no window.
  OnPush(const char* path, Action action = nullptr, PushChannel channel = PushChannel::kingdom);
  template <class T>
  OnPush(const char* path, void (*action)(const Ref<T>&),
         PushChannel channel = PushChannel::kingdom)
      : OnPush(path, Action([action](const Json& data) { action(ReadRequired<T>(data)); }),
               channel) {}

  static void Each(PushChannel channel,
                   const std::function<void(const std::string&, const Action&)>& f);
};

// An action for a reply. Network::CurrentRequest() is the request that the reply answers.
struct OnReply {
  using Action = std::function<void(const Json& reply)>;
  enum Of {
    kSuccess,
    // For an answer that replaces a part of the state as a whole. The action never gets one that is
    // older than the player's latest order: it would undo the order, so the question is asked anew.
    // Only for questions that change nothing.
    kSnapshot,
    // As kSnapshot. Also asks again until an answer comes, when answers get lost: for what the main
    // screen is drawn from.
    kRetriedSnapshot,
    kAll  // also refusals and lost answers
  };
  // `news` are pushes that change the same part of the state. An answer that was on its way when
  // one of them came may be older, and the question is asked anew, once.
  OnReply(const char* path, Action action, Of of = kSuccess, List<std::string> news = {});
  static Action TrackEvent(const char* event);  // for the analytics, and nothing else

  static void Run(const std::string& path, const Json& reply);
  static bool IsSnapshot(const std::string& path);  // of the kinds kSnapshot and kRetriedSnapshot
  static bool IsInvalidatedBy(const std::string& push, const std::string& path);
  static void Check();
};

// An action for a refusal, found by the error's code. A refusal that nobody names by OnRefusal
// shows as a toast.
struct OnRefusal {
  struct Refused {
    Ref<cRequest> request;
    Json err;
    std::string code;
  };
  using Action = void (*)(const Refused& refused);
  OnRefusal(const char* code, Action action = Alert);

  static void Alert(const Refused& refused);  // shows the error's text until the player closes it
  static Action Find(const std::string& code);
  static void Check();
};

}  // namespace ostravel
