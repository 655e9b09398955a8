// Requests over HTTP. Answers are handed on by the main loop, never inside Send.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/callback.h"

namespace engine {

struct HttpRequest {
  std::string method = "GET";                             // GET, POST, PUT
  std::string url;                                        // http or https
  std::vector<std::pair<std::string, std::string>> form;  // POST, url-encoded
  std::string body;                                       // PUT, or POST without a form
  std::vector<std::pair<std::string, std::string>> headers;
  bool cookies = true;         // each cookie goes back only to the host that set it
  double timeout = 20;         // seconds for the whole request
  double silence = 0;          // instead of timeout: seconds without a byte (downloads)
  std::string file;            // the body goes into this file, by way of a temporary one
  bool resumes = false;        // the file goes on where a broken line ended an earlier try
  size_t largest = 64u << 20;  // bytes of an answer as it unpacks on arrival: more ends it
};

struct HttpReply {
  // Begins the error where a server leads from https to http; that address follows.
  static constexpr std::string_view kUnsafe = "leads to an unsafe address: ";

  int status = 0;     // 0: no answer
  std::string error;  // why there was no answer
  std::string body;
  std::vector<std::pair<std::string, std::string>> headers;
  bool ok() const { return status >= 200 && status < 300; }
};

// A request on its way.
struct HttpTask : Record {
  struct NotMapped {};
  float progress = 0;  // of the answer's body; 0 while its size is unknown
  int64_t received = 0;
  bool done = false;
  HttpReply reply;
  std::function<void()> cancel;
};

// Sends requests. The game holds one client; tests put their own in its place.
class HttpClient {
 public:
  using Done = std::function<void(const HttpReply&)>;
  virtual ~HttpClient() = default;
  virtual Ref<HttpTask> Send(HttpRequest request, Done done) = 0;
  // The line is dead: what is sent from now on takes no connection from before.
  virtual void Renew() {}
  static std::shared_ptr<HttpClient> System();  // the real network
};
HttpClient& Http();
void SetHttp(std::shared_ptr<HttpClient> client);

std::string UrlEncode(std::string_view text);
struct Url {
  std::string scheme, host, path;  // path with query and fragment, at least "/"
  int port = 0;                    // the scheme's own where none is named
  static std::optional<Url> Parse(std::string_view text);  // none unless complete and clean
  bool IsWeb() const { return scheme == "http" || scheme == "https"; }
  bool IsLoopback() const;
  bool IsPrivate() const { return scheme == "https" || IsLoopback(); }  // may get tokens
  // Whether a page here may send the game on to another one: never out of https, where anybody on
  // the way could put in what he likes.
  bool MayLeadTo(std::string_view other) const;
};

enum class Reach { kNone, kMobile, kLocal };
Reach NetworkReach();
void SetNetworkReach(std::optional<Reach> reach);  // for tests

}  // namespace engine
