// Sends queued requests to the game server, and dispatches the replies: one reply in each fixed
// step.
#pragma once

#include <deque>

#include "net/api.h"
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

// --- events for the layers above
struct LoginEnded {};    // by the server
struct ClientOutdated {  // the server wants a newer client
  std::string url;       // where the newer client is
};
struct MutationInDoubt {};  // a mutation's reply was lost, and its window is closed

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

  // Open alerts after which the game can't go on as before. While there is one, no request is sent.
  static inline List<Ptr<Component>> fatalAlerts;

  eServer mServer = initialServer;
  List<Ref<cRequest>> lstRequest, lstRetry;

  // Queues a request and returns it. The second half of a double tap gets the request of the first
  // half. Returns null while a fatal alert is open.
  static Ref<cRequest> Send(const std::string& path, const JSONObject& param,
                            const std::string& method = "POST");
  // Queues a mutation. If the same one is pending, sends nothing, tells the player so, and returns
  // null: everybody who listens to this path gets that one's reply, or a "no answer" reply if it
  // was lost.
  static Ref<cRequest> SendMutationOrNull(const std::string& path, const JSONObject& param,
                                          cRequest::RepeatRule repeatRule = cRequest::kPays);
  // Makes a mutation of a request that was just queued. False if the same one is pending, or if
  // what the player tapped had changed too shortly before (see tap_guard.h).
  static bool RegisterMutationOrDrop(const Ref<cRequest>& request);
  // Whether a mutation's reply was lost and the current state isn't known yet. Mutations that the
  // game sends by itself wait until then.
  static bool IsInDoubt();
  // Called when all windows have sent their resync queries. Once these are answered, mutations
  // whose replies were lost may be sent again.
  static void UnlockMutationsOnceQueriesAnswered();
  // For queries. If the same one is pending or waits for a retry, returns that request and drops
  // the one just queued. That is safe, since a reply that is older than the latest mutation is
  // never delivered (see HandleReply). If a push came since that request was sent, it is refetched
  // after its reply.
  static APIService::Query Coalesce(const APIService::Query& query);
  // For a refusal that the player can resolve, such as a captcha: the request stays pending, and
  // nobody gets a reply until Resend or FailSuspended. A mutation stays a mutation.
  static void KeepPendingUntilResent(const Ref<cRequest>& refused) { refused->isSuspended = true; }
  static void Resend(const Ref<cRequest>& suspended);
  static void FailSuspended(const Ref<cRequest>& suspended, const Json& err);
  // For a query that a push caused, without a window: retried until a reply comes.
  static void RetryUntilAnswered(const APIService::Query& query);
  static void MarkStaleBy(const std::string& push);  // before the push is dispatched
  // Whether the reply is still to come.
  static bool IsStillPending(const Ref<cRequest>& request);
  // Pushes were lost while the connection was down: pending queries are stale, and lost ones are
  // retried at once.
  static void RefetchLostAndPendingQueries();
  void SendDirect(const std::string& path, const JSONObject& param,
                  const std::string& method = "POST");
  // Publishes a reply or push, then calls the callbacks of the request. A push has no `request`.
  void ApplyAndDeliver(const Ref<cRequest>& request, const std::string& path,
                       const JSONObject& json);
  // Unpacks a reply and delivers it. A query that was sent before the latest mutation is sent again
  // instead: its reply would undo what the mutation changed. Marks mutations without a readable
  // reply as in doubt.
  void HandleReply(ProcessToken& token);
  // Applies a reply to the state, always in this order, so that windows draw the new state:
  //   1. members that many replies carry (common_reply.h)
  //   2. the action that a feature has for this path (handlers.h)
  //   3. the windows that listen
  static void ApplyAndPublish(const std::string& path, const JSONObject& json,
                              const Ref<cRequest>& request = {});
  // Retries a lost query after a pause. While there is no connection, only one query probes it,
  // less and less often; the others follow as soon as it is back.
  void ScheduleRetry(const Ref<cRequest>& lost);
  // If `reply` says that it was lost, schedules a retry and returns true.
  static bool RetryIfLost(const Ref<cRequest>& request, const JSONObject& reply);
  // The login has ended or the client is outdated: nothing is retried.
  static bool SaysLoginOrClientExpired(const JSONObject& reply);
  // Replies and pushes are numbered as they arrive and change the state in that order: otherwise an
  // old one that had to wait would undo a newer change.
  static int64_t NextSequence() { return ++instance->sequence; }
  // Number of the oldest reply in the queue; INT64_MAX if it is empty.
  static int64_t OldestQueuedReply();
  void LoadServerAddresses();             // the servers' addresses
  std::string ServerProfilePath() const;  // the file with the servers' addresses: "Server/live"
  void NetworkRetry();
  void NetworkClear();

  void Wake() override;
  void Start() override;

 private:
  Ref<cRequest> QueueOrReuseEqual(const Ref<cRequest>& request);
  bool IsJustQueued(const Ref<cRequest>& request) const;
  void ForgetRequest(const Ref<cRequest>& request);
  bool IsStaleReply(const ProcessToken& token) const;
  bool IsStale(const Ref<cRequest>& query) const;
  void Requeue(const Ref<cRequest>& query);
  void SendQueue();
  void SendNow(const Ref<cRequest>& request);
  void OnFinished(const Ref<cRequest>& request, const HttpReply& reply);
  void DispatchNextReply();
  JSONObject ReadReplyOrPublishError(const Ref<cRequest>& request, const HttpReply& reply);
  bool UnpackAndDeliver(ProcessToken& token);  // false if a listener failed to read the reply
  void KeepTimedOutForNetworkRetry();

  eReqState m_req_state = eReqState::Init;
  std::deque<Ref<cRequest>> m_request_queue;
  List<Ref<cRequest>> open;  // without a reply yet
  PendingMutations mutations;
  RetryQueue lost;
  std::deque<ProcessToken> tokens;
  int64_t sequence = 0;
  double mNetworkCheckTime = 0, lostTime = -10, newsTime = 0;
};

}  // namespace ostravel
