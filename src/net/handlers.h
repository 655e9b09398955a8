// Connects pushes, replies and refusals with the features that handle them. Each feature registers
// its handlers in a file of its own folder:
//
//   const OnPush pushes[]{{"/mail/new", MailNew}, {"/mail/update"}};
//   const OnReply replies[]{{"/mail/list", MailList}};
//   const OnRefusal refusals[]{{"no_mailoutbox"}};
//
// Each path has only one OnReply, and each error code only one OnRefusal; a second one is
// reported at start-up. If another feature needs to know of a reply, the first one publishes an
// event (services/on.h). A push may have several handlers, which run in no fixed order, after
// tasks, goods and buildings in the state have changed. Windows are notified after all of these.
#pragma once

#include "engine/data/mapper.h"
#include "net/event_manager.h"
#include "state/forward.h"

namespace ostravel {

// Reads the record of a push. Throws if there is none, so that the push is logged and ignored.
template <class T>
Ref<T> ReadRequired(const Json& data) {
  auto record = Read<T>(data);
  if (!record) ThrowMissing("record in a push");
  return record;
}

enum class PushChannel { kingdom, map, chat };

struct OnPush {
  using Action = std::function<void(const Json& data)>;
  // Without an action, the push is only published to windows. A push that no OnPush names reaches
  // no window.
  OnPush(const char* path, Action action = nullptr, PushChannel channel = PushChannel::kingdom);
  template <class T>
  OnPush(const char* path, void (*action)(const Ref<T>&),
         PushChannel channel = PushChannel::kingdom)
      : OnPush(path, Action([action](const Json& data) { action(ReadRequired<T>(data)); }),
               channel) {}

  static void Each(PushChannel channel,
                   const std::function<void(const std::string&, const Action&)>& f);
};

// An action for a successful reply. It may also take the request that the reply belongs to, which
// is null only if a test publishes the reply itself.
struct OnReply {
  using Action = std::function<void(const Json& reply, const Ref<cRequest>& request)>;
  enum Of {
    kSuccess,
    // For a reply that replaces a whole part of the state. One that is older than the latest
    // mutation is dropped and fetched again, since it would undo the mutation. Only for queries.
    kSnapshot,
    // Like kSnapshot, and retried until a reply comes: for what the main screen needs.
    kRetriedSnapshot,
    kAll  // also refusals and lost replies
  };
  // `news` names the pushes that change the same part of the state: if one comes while the reply is
  // on its way, the query is sent again, once.
  OnReply(const char* path, Action action, Of of = kSuccess, List<std::string> news = {});
  OnReply(const char* path, std::function<void(const Json& reply)> action, Of of = kSuccess,
          List<std::string> news = {})
      : OnReply(path, Action([action](const Json& reply, auto&) { action(reply); }), of,
                std::move(news)) {}
  static Action TrackEvent(const char* event);  // for analytics only

  static void Run(const std::string& path, const Json& reply, const Ref<cRequest>& request);
  static bool IsSnapshot(const std::string& path);  // of the kinds kSnapshot and kRetriedSnapshot
  static bool IsInvalidatedBy(const std::string& push, const std::string& path);
  static void Check();
};

// An action for a refusal, found by the error's code. Without one, the refusal is shown as a toast.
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
