#include "net/web_manager.h"

#include "engine/core/sequence.h"
#include "engine/core/settings.h"
#include "engine/draw/read_picture.h"
#include "engine/net/http.h"
#include "services/connect.h"
#include "services/core.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

constexpr double kSilence = 20;           // seconds without a byte
constexpr int kMostPixels = 2048;         // a side of a picture that anybody may have put there
constexpr size_t kMostOnDisk = 64 << 20;  // bytes of a download to a file
constexpr size_t kMostBytes = 8 << 20;    // bytes of a picture or text

HttpRequest MakeRequestTo(const std::string& url) {
  HttpRequest request;
  request.url = url;
  request.silence = kSilence;
  request.largest = kMostBytes;
  return request;
}

std::string ErrorPrefixedText(const HttpReply& failed) {
  return "ERROR:" + (failed.error.empty() ? "HTTP " + std::to_string(failed.status) : failed.error);
}

void FetchTextOrError(HttpRequest request, WebManager::TextHandler done) {
  Http().Send(std::move(request), [done](const HttpReply& reply) {
    if (done)
      Guarded("download", [&] { done(reply.ok() ? reply.body : ErrorPrefixedText(reply)); });
  });
}

// Whether an address is on the game server and so may get the token.
bool IsGameServer(const std::string& url) {
  auto one = Url::Parse(url), game = Url::Parse(Consts::Connect::URL->api);
  return one && game && one->scheme == game->scheme && one->host == game->host &&
         one->port == game->port && one->IsHttpsOrLocal();
}

// Accepts paths such as "a/b.png": every part is a plain name.
bool IsSafePath(const std::string& path) {
  for (size_t at = 0; at <= path.size();) {
    size_t end = std::min(path.find('/', at), path.size());
    if (!BundleCache::IsSafeName(std::string_view(path).substr(at, end - at))) return false;
    at = end + 1;
  }
  return true;
}

}  // namespace

FIELDS(WebManager, Root)

Ptr<WebManager> Core::web() { return FindService<WebManager>(); }

void WebManager::Get(const std::string& url, TextHandler done) {
  FetchTextOrError(MakeRequestTo(url), std::move(done));
}

void WebManager::Post(const std::string& url, const std::string& param, TextHandler done) {
  HttpRequest request = MakeRequestTo(url);
  request.method = "POST";
  request.form = {{"json", param}};
  FetchTextOrError(std::move(request), std::move(done));
}

void WebManager::Call(const std::string& action, TextHandler done, const std::string& json) {
  Post(settings::GetText("developer_server") + action + ".id", json, std::move(done));
}

std::string WebManager::DownloadFolder() {
  const std::string& folder = settings::Folder();
  return folder.empty() ? "" : folder + "/downloads/";
}

void WebManager::Download(const std::string& url, const std::string& path, TextHandler done) {
  HttpRequest request = MakeRequestTo(url);
  request.file = DownloadFolder() + path;
  request.largest = kMostOnDisk;
  // An empty address fails like any unreachable one.
  if (DownloadFolder().empty() || !IsSafePath(path)) request.url.clear();
  Http().Send(std::move(request), [done](const HttpReply& reply) {
    if (done) Guarded("download", [&] { done(reply.ok() ? "SUCCESS" : ErrorPrefixedText(reply)); });
  });
}

void WebManager::Bytes(const std::string& url, std::function<void(const HttpReply&)> done,
                       size_t most) {
  HttpRequest request = MakeRequestTo(url);
  request.largest = most;
  Http().Send(std::move(request),
              [done](const HttpReply& reply) { Guarded("download", [&] { done(reply); }); });
}

void WebManager::LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                             bool auth, int longest) {
  HttpRequest request = MakeRequestTo(url);
  request.headers = {{"Access-Control-Allow-Origin", "*"}};  // required by the picture servers
  const std::string& token = Data()->authToken;
  if (auth && !token.empty() && IsGameServer(url))
    request.headers.emplace_back("x-access-token", token);
  Http().Send(std::move(request), [done, longest](const HttpReply& reply) {
    Guarded("picture",
            [&] { ReadPicture(reply.ok() ? reply.body : "", kMostPixels, longest, done); });
  });
}

void WebManager::LoadBundle(const std::string& url, uint32_t version, uint32_t crc,
                            BundleHandler done) {
  std::string name = url.substr(url.rfind('/') + 1);
  name.resize(std::min(name.find('.'), name.size()));
  Run(CallWhenLoadedOrFailed(name, BundleCache::Fetch(url, version, crc), std::move(done)));
}

Sequence WebManager::CallWhenLoadedOrFailed(std::string name, Ref<BundleCache::Load> load,
                                            BundleHandler done) {
  std::function<bool()> over = [load] { return load->done; };
  co_await Until(over);
  done(name, load->files);
}

}  // namespace ostravel
