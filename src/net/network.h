// Posts queued requests to the game server and hands its replies on, one a step.
#pragma once

#include <deque>

#include "engine/core/callback.h"
#include "state/forward.h"

namespace engine {
struct HttpReply;
}

namespace ostravel {

struct cRequest : Record {
  std::string cmd;
  JSONObject param;
  std::string method = "POST";
  double sendTime = 0;
  std::string login;   // the token under which it was asked
  int tries = 0;       // how often it got lost
  bool waits = false;  // to be sent once more
  bool isOrder = false;
  bool doubted = false;  // the screen that gave the order looks what became of it
  int before = 0;        // orders that it may know of: see Network::ordered
  // These hear its reply, after all listeners.
  List<Callback<const std::string&, const JSONObject&>> answers;
  bool IsOfOldLogin() const;
};

struct ProcessToken {
  std::string cmd;
  JSONObject json;
  Ref<cRequest> req;
  int64_t arrived = 0;
};

// --- what the network can only tell
struct LoginEnded {};  // by the server
struct TooOld {        // this client is
  std::string url;     // where there is a new one
};
struct OrderInDoubt {};  // nobody in view knows what became of it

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

  // Alerts that end the game as it was: while one of them is open, nobody asks for anything.
  static inline List<Ptr<Component>> lastWords;

  eServer mServer = initialServer;
  List<Ref<cRequest>> lstRequest, lstRetry;

  // Queues a request. The second half of a double tap gets the one of the first, and there is none
  // while the player reads that the server has ended the login.
  static Ref<cRequest> Send(const std::string& path, const JSONObject& param,
                            const std::string& method = "POST");
  // For what must not be done twice. While the answer to an order is still to come, the same one
  // isn't given again: the player hears that it is on its way, and there is no request.
  static Ref<cRequest> Order(const std::string& path, const JSONObject& param);
  // Makes an order of what was just queued: false when the same is on its way already.
  static bool MakeOrder(const Ref<cRequest>& request);
  // For what changes nothing: the same question that is on its way, in place of the one just
  // queued. After an order a new one must go out, since the old answer doesn't know of it.
  static Ref<cRequest> Shared(const Ref<cRequest>& request);
  void SendDirect(const std::string& path, const JSONObject& param,
                  const std::string& method = "POST");
  // What was asked, while listeners hear the reply to it; none at any other time.
  static Ref<cRequest> Answered() { return instance ? instance->answered : nullptr; }
  // Tells everybody what came, and whoever asked (nobody, where it came by itself).
  void Tell(const Ref<cRequest>& request, const std::string& path, const JSONObject& json);
  void Handle(ProcessToken& token);  // the same, and all that an answer or a lost one changes
  // The way of every reply, before whoever asked hears it. Each step has it after the one before,
  // whoever registered first: what is drawn comes from a store that knows it already.
  //   1. what many replies carry beside their own content (every_reply.h)
  //   2. the reply's one place in a feature's news (news.h)
  //   3. the windows that listen
  static void Spread(const std::string& path, const JSONObject& json);
  // Sends once more what got lost, after a pause that grows with each try. Only for what changes
  // nothing: it may have arrived, and its answer got lost.
  void AskAgain(const Ref<cRequest>& lost);
  // For a window that would stay empty: true when its answer got lost, and it was asked for again.
  static bool Retry(const JSONObject& reply);
  // The login has ended, or the game is too old: nobody asks again by himself.
  static bool IsOver(const JSONObject& reply);
  // Replies and pushes are numbered as they arrive, and reach the store in that order: old news
  // that had to wait would undo newer.
  static int64_t NextArrival() { return ++instance->arrivals; }
  static int64_t OldestReply();     // of those that wait; without one, beyond all
  void LoadProfile();               // the servers' addresses
  std::string ProfileName() const;  // of the file that holds them: "Server/live"
  void NetworkRetry();
  void NetworkClear();

  void Wake() override;
  void Start() override;

 private:
  Ref<cRequest> Queue(const Ref<cRequest>& request);
  bool IsFresh(const Ref<cRequest>& request) const;
  void Withdraw(const Ref<cRequest>& request);
  void SendQueue();
  void Issue(const Ref<cRequest>& request);
  void OnFinished(const Ref<cRequest>& request, const HttpReply& reply);
  void Dispatch();
  JSONObject Received(const Ref<cRequest>& request, const HttpReply& reply);
  bool HandOn(ProcessToken& token);  // false when somebody couldn't read it
  void CheckLate();

  eReqState m_req_state = eReqState::Init;
  std::deque<Ref<cRequest>> m_request_queue;
  List<Ref<cRequest>> open, orders;  // without an answer yet
  int ordered = 0;                   // how often an order went out, or was answered
  std::deque<ProcessToken> tokens;
  Ref<cRequest> answered;
  int64_t arrivals = 0;
  double mNetworkCheckTime = 0, lostTime = -10;
};

}  // namespace ostravel
