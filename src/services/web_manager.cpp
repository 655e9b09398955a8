#include "services/web_manager.h"

#include "engine/draw/read_picture.h"
#include "engine/net/http.h"
#include "net/connect.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

constexpr double kSilence = 20;    // seconds without a byte
constexpr int kMostPixels = 2048;  // a side of a picture that anybody may have put there

HttpRequest To(const std::string& url) {
  HttpRequest request;
  request.url = url;
  request.silence = kSilence;
  return request;
}

// Whether an address lies on the game server, and so may get the token.
bool IsOurs(const std::string& url) {
  auto one = Url::Parse(url), game = Url::Parse(Consts::Connect::URL->api);
  return one && game && one->scheme == game->scheme && one->host == game->host &&
         one->port == game->port && one->IsPrivate();
}

}  // namespace

FIELDS(WebManager, Root)

void WebManager::Bytes(const std::string& url, std::function<void(const std::string& bytes)> done) {
  Http().Send(To(url), [done](const HttpReply& reply) {
    Guarded("download", [&] { done(reply.ok() ? reply.body : ""); });
  });
}

void WebManager::LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                             bool auth) {
  HttpRequest request = To(url);
  request.headers = {{"Access-Control-Allow-Origin", "*"}};  // as the picture servers expect it
  const std::string& token = DataManager::instance->authToken;
  if (auth && !token.empty() && IsOurs(url)) request.headers.emplace_back("x-access-token", token);
  Http().Send(std::move(request), [done](const HttpReply& reply) {
    Guarded("picture", [&] { ReadPicture(reply.ok() ? reply.body : "", kMostPixels, done); });
  });
}

}  // namespace ostravel
