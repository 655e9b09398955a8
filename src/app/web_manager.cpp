#include "app/web_manager.h"

#include "engine/net/http.h"
#include "net/connect.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

void Fetch(const std::string& url, std::function<void(const std::string&)> done) {
  HttpRequest request;
  request.url = url;
  request.silence = 20;
  Http().Send(std::move(request), [done](const HttpReply& reply) {
    Guarded("download", [&] { done(reply.ok() ? reply.body : ""); });
  });
}

// Whether an address lies on the game server, and so may get the token.
bool IsOurs(const std::string& url) {
  auto one = Url::Parse(url), game = Url::Parse(Consts::Connect::URL->api);
  return one && game && one->scheme == game->scheme && one->host == game->host &&
         one->port == game->port && (one->scheme == "https" || one->IsLoopback());
}

}  // namespace

FIELDS(WebManager, Root)

void WebManager::Get(const std::string& url, std::function<void(const std::string&)> done) {
  Fetch(url, std::move(done));
}

void WebManager::Bytes(const std::string& url, std::function<void(const std::string&)> done) {
  Fetch(url, std::move(done));
}

void WebManager::LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                             bool auth) {
  HttpRequest request;
  request.url = url;
  request.silence = 20;
  const std::string& token = DataManager::instance->authToken;
  if (auth && !token.empty() && IsOurs(url)) request.headers = {{"x-access-token", token}};
  Http().Send(std::move(request), [done](const HttpReply& reply) {
    Guarded("picture", [&] { done(reply.ok() ? Texture::Load(reply.body) : nullptr); });
  });
}

}  // namespace ostravel
