// Posts queued requests to the game server and hands the replies on, one reply a fixed step.
#pragma once

#include <deque>

#include "net/pending_mutations.h"
#include "net/retry_queue.h"

namespace engine {
struct HttpReply;
}

namespace ostravel {

struct ProcessToken {
  std::string cmd;
  JSONObject json;
  Ref<cRequest> req;
  int64_t sequence = 0;
};

// --- what the network can only tell
struct LoginEnded {};    // by the server
struct ClientOutdated {  // this client is
  std::string url;       // of a newer client
};
struct MutationInDoubt {};  // the answer to an order got lost, and its screen is closed

class Network : public Component {
 public:
  enum class eServer { live, test, dev, local, alpha };
  enum class eReqState { Init, Checking, Idle, Requesting, Busy };
  struct ResponseCode {
    static constexpr int CryptFail = 440, OldClient = 441;
  };
  static constexpr double NETWORK_TIMEOUT = 6;

  static Ptr<Network> instance;
  static eServer initialServer;
  static std::string otherProfile;  // another server's addresses, in place of a built-in profile

  // Alerts after which the game can't go on as before: while one is open, no request is sent.
  static inline List<Ptr<Component>> fatalAlerts;

  eServer mServer = initialServer;
  List<Ref<cRequest>> lstRequest, lstRetry;

  // Queues a request and returns it. The second half of a double tap gets the request of the first
  // half. While the player reads that the server has ended the login, nothing is sent, and the
  // result is none.
  static Ref<cRequest> Send(const std::string& path, const JSONObject& param,
                            const std::string& method = "POST");
  // Queues a request that must not be carried out twice. While the answer to the same order is
  // still to come, nothing is sent: the player reads that the order is on its way, and the result
  // is none. Nobody waits in vain: all who listen to this path hear that answer, and when it got
  // lost already, they hear that there is none.
  static Ref<cRequest> Order(const std::string& path, const JSONObject& param);
  // Makes an order of a request that was just queued. False when the same order is on its way
  // already, and when the player can't have seen yet what he tapped (see tap_guard.h).
  static bool MarkAsMutation(const Ref<cRequest>& request);
  // Whether an order's answer got lost, and nobody knows yet what is true. What the game orders by
  // itself has time until then.
  static bool IsInDoubt();
  // All screens were told to show the truth, and their questions are on their way. When these are
  // currentRequest, orders whose own answers got lost may be given again.
  static void UnlockAfterResync();
  // For questions, which change nothing. When the same question is on its way already, or waits to
  // be asked again, returns that request in place of the one just queued. No answer is older than
  // the player's latest order (see Handle), so that everybody who waits may take the same one. When
  // news came since that request went out, it is asked once more after its answer.
  static Ref<cRequest> Coalesce(const Ref<cRequest>& request);
  // For a refusal after which the player can do something, so that the same request goes out again.
  // Nobody hears of it: who waits goes on waiting, until Resend or FailSuspended. An order stays an
  // order.
  static void Suspend(const Ref<cRequest>& refused) { refused->isSuspended = true; }
  static void Resend(const Ref<cRequest>& held);
  static void FailSuspended(const Ref<cRequest>& held, const Json& err);
  // For a question that news have raised, and no window: it is asked until the answer comes.
  static void RetryUntilAnswered(const Ref<cRequest>& question);
  static void MarkStaleBy(const std::string& push);  // which is about to be heard
  // Whether the answer to a request is still to come.
  static bool IsPending(const Ref<cRequest>& request);
  // Pushes got lost, but the line is back. Answers that are on their way may not know of what was
  // pushed; and what waits to be asked again need not wait any longer.
  static void OnReconnected();
  void SendDirect(const std::string& path, const JSONObject& param,
                  const std::string& method = "POST");
  // The request whose reply the listeners hear right now; none at any other time.
  static Ref<cRequest> CurrentRequest() { return instance ? instance->currentRequest : nullptr; }
  // Hands a reply or push to all listeners, and a reply also to whoever asked. A push has no
  // `request`.
  void Deliver(const Ref<cRequest>& request, const std::string& path, const JSONObject& json);
  // Unpacks a reply, hands the content on, and looks after orders without an answer. A question
  // that was asked before the player's latest order is asked anew, and nobody hears the old answer:
  // it would undo what the order has done.
  void Handle(ProcessToken& token);
  // The way of every reply, before the answer goes to whoever asked. The steps always run in this
  // order, so that windows draw a state that the reply has changed already.
  //   1. what many replies carry beside their own content (common_reply.h)
  //   2. the reply's one place in a feature's news (news.h)
  //   3. the windows that listen
  static void Publish(const std::string& path, const JSONObject& json);
  // Sends a lost request once more, after a pause. Only for questions, which change nothing: the
  // request may have sequence, and only its answer got lost. While there is no line, one question
  // at a time tries whether it is back, less and less often; then all others follow at once.
  void ScheduleRetry(const Ref<cRequest>& lost);
  // For a window that would stay empty. When `reply` says that the answer got lost, asks again and
  // returns true.
  static bool RetryIfLost(const JSONObject& reply);
  // The login has ended, or the game is too old: nobody asks again by himself.
  static bool IsSessionOver(const JSONObject& reply);
  // Replies and pushes are numbered as they arrive, and change the state in that order. Otherwise
  // an old one that had to wait would undo what a newer one changed.
  static int64_t NextSequence() { return ++instance->sequence; }
  // The number of the oldest reply that waits to be handed on; without any, beyond all numbers.
  static int64_t OldestQueuedReply();
  void LoadProfile();               // the servers' addresses
  std::string ProfileName() const;  // the file with the servers' addresses: "Server/live"
  void NetworkRetry();
  void NetworkClear();

  void Wake() override;
  void Start() override;

 private:
  Ref<cRequest> Queue(const Ref<cRequest>& request);
  bool IsFresh(const Ref<cRequest>& request) const;
  void Withdraw(const Ref<cRequest>& request);
  bool IsStaleReply(const ProcessToken& token) const;
  bool IsStale(const Ref<cRequest>& question) const;
  void Requeue(const Ref<cRequest>& question);
  void SendQueue();
  void Issue(const Ref<cRequest>& request);
  void OnFinished(const Ref<cRequest>& request, const HttpReply& reply);
  void Dispatch();
  JSONObject Received(const Ref<cRequest>& request, const HttpReply& reply);
  bool DeliverQueued(ProcessToken& token);  // false when a listener couldn't read the reply
  void CheckLate();

  eReqState m_req_state = eReqState::Init;
  std::deque<Ref<cRequest>> m_request_queue;
  List<Ref<cRequest>> open;  // without an answer yet
  PendingMutations mutations;
  RetryQueue lost;
  std::deque<ProcessToken> tokens;
  Ref<cRequest> currentRequest;
  int64_t sequence = 0;
  double mNetworkCheckTime = 0, lostTime = -10, newsTime = 0;
};

}  // namespace ostravel
