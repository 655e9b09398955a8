// HTTP requests. Replies are reported by the main loop, never inside Send.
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
  bool cookies = true;         // cookies are only sent to the host that set them
  double timeout = 20;         // seconds for the whole request
  double silence = 0;          // instead of timeout: seconds without a byte (downloads)
  std::string file;            // saves the body to this file, through a temporary one
  bool resumes = false;        // continues a download that was interrupted
  size_t largest = 64u << 20;  // limit for the unpacked body in bytes
};

struct HttpReply {
  // Prefix of the error when a server redirects from https to http; the address follows.
  static constexpr std::string_view kUnsafe = "leads to an unsafe address: ";

  int status = 0;     // 0: no answer
  std::string error;  // why there was no answer
  std::string body;
  std::vector<std::pair<std::string, std::string>> headers;
  bool ok() const { return status >= 200 && status < 300; }
};

// A running request.
struct HttpTask : Record {
  struct NotMapped {};
  float progress = 0;  // of the answer's body; 0 while its size is unknown
  int64_t received = 0;
  bool done = false;
  HttpReply reply;
  std::function<void()> cancel;
};

// Sends requests. Tests replace the game's client.
class HttpClient {
 public:
  using Done = std::function<void(const HttpReply&)>;
  virtual ~HttpClient() = default;
  virtual Ref<HttpTask> Send(HttpRequest request, Done done) = 0;
  // The connection is dead: new requests must not reuse old connections.
  virtual void Renew() {}
  static std::shared_ptr<HttpClient> System();  // the real network
};
HttpClient& Http();
void SetHttp(std::shared_ptr<HttpClient> client);

std::string UrlEncode(std::string_view text);
struct Url {
  std::string scheme, host, path;  // path with query and fragment, at least "/"
  int port = 0;                    // the scheme's own where none is named
  // no value unless it is complete and valid
  static std::optional<Url> Parse(std::string_view text);
  bool IsWeb() const { return scheme == "http" || scheme == "https"; }
  bool IsLoopback() const;
  // Tokens may be sent there.
  bool IsHttpsOrLocal() const { return scheme == "https" || IsLoopback(); }
  // Whether a page may redirect the game there: never from https to http, where anybody on the way
  // could change the content.
  bool MayRedirectTo(std::string_view other) const;
};

enum class Reach { kNone, kMobile, kLocal };
Reach NetworkReach();
void SimulateNetworkReach(std::optional<Reach> reach);  // for tests

}  // namespace engine
