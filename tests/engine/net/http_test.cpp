#include "engine/net/http.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/loop.h"
#include "engine/data/json.h"
#include "harness/basic.h"
#include "server.h"

namespace engine {
namespace {

HttpReply Fetch(HttpRequest request) {
  std::optional<HttpReply> reply;
  Http().Send(std::move(request), [&](const HttpReply& r) { reply = r; });
  EXPECT_FALSE(reply) << "answered inside Send";
  EXPECT_TRUE(FramesUntil([&] { return reply.has_value(); }));
  return reply.value_or(HttpReply());
}
HttpRequest To(const std::string& path) {
  HttpRequest request;
  request.url = ServerUrl(path);
  return request;
}

}  // namespace

TEST(Http, PostsAFormWithHeaders) {
  HttpRequest request = To("/echo");
  request.method = "POST";
  request.form = {{"json", "{\"a\":\"é&= +\"}"}, {"b", ""}};
  request.headers = {{"x-access-token", "to\r\nken"}, {"X-Empty", ""}};
  HttpReply reply = Fetch(request);
  EXPECT_EQ(reply.status, 200);
  Json seen = Json::Parse(reply.body);
  EXPECT_EQ(seen["method"].Str(), "POST");
  EXPECT_EQ(seen["body"].Str(), "json=%7B%22a%22%3A%22%C3%A9%26%3D%20%2B%22%7D&b=");
  EXPECT_EQ(seen["headers"]["content-type"].Str(), "application/x-www-form-urlencoded");
  EXPECT_EQ(seen["headers"]["x-access-token"].Str(), "token");
  EXPECT_TRUE(seen["headers"].Has("x-empty"));

  request.method = "PUT";
  request.form.clear();
  request.body = std::string("a\0b", 3);
  EXPECT_EQ(Json::Parse(Fetch(request).body)["body"].Str(), request.body);
}

TEST(Http, SendsCookiesOnlyToTheirHost) {
  auto cookie = [](HttpRequest r) { return Json::Parse(Fetch(r).body)["headers"]["cookie"].Str(); };
  cookie(To("/echo"));
  EXPECT_EQ(cookie(To("/echo")), "from=127.0.0.1");
  EXPECT_NE(cookie(To("/moved?host=localhost")), "from=127.0.0.1");
  HttpRequest without = To("/echo");
  without.cookies = false;
  EXPECT_EQ(cookie(without), "");
}

TEST(Http, DoesntSendTokensToARedirectTarget) {
  HttpRequest request = To("/moved?host=localhost");
  request.headers = {{"x-access-token", "secret"}};
  Json away = Json::Parse(Fetch(request).body);
  EXPECT_EQ(away["method"].Str(), "GET");
  EXPECT_FALSE(away["headers"].Has("x-access-token"));
  request.url = ServerUrl("/moved?host=127.0.0.1");
  EXPECT_EQ(Json::Parse(Fetch(request).body)["headers"]["x-access-token"].Str(), "secret");
}

TEST(Http, ReportsWhyARequestFailed) {
  HttpRequest never = To("/never"), slow = To("/slow"), quiet = To("/never"), refused;
  never.timeout = slow.timeout = 0.3;
  quiet.silence = 0.3;
  refused.url = "http://127.0.0.1:1/";
  HttpRequest nowhere, file, untrusted;
  untrusted.url = SecureUrl("localhost", "/echo");
  nowhere.url = "http://no-such-host.invalid/";
  file.url = "file:///etc/passwd";
  HttpRequest large = To("/large");  // 3,000,000 bytes
  large.largest = 2999999;
  for (const HttpRequest& request :
       {never, slow, quiet, refused, nowhere, file, untrusted, large, To("/cut")}) {
    HttpReply reply = Fetch(request);
    EXPECT_EQ(reply.status, 0) << request.url;
    EXPECT_NE(reply.error, "") << request.url;
    EXPECT_EQ(reply.body, "") << request.url;
  }
  slow.silence = 1;  // a download may be slow while data arrives
  EXPECT_EQ(Fetch(slow).body, "..........");
  EXPECT_EQ(Fetch(To("/missing")).status, 404);
}

// A lost reply doesn't mean that the request had no effect, so it isn't repeated.
TEST(Http, DoesntRepeatAPost) {
  Fetch(To("/echo"));  // leaves an open connection
  HttpRequest pay = To("/lose");
  pay.method = "POST";
  pay.form = {{"json", "{}"}};
  EXPECT_EQ(Fetch(pay).status, 0);
  EXPECT_EQ(Fetch(To("/lost")).body, "1");
}

// After a change of networks, idle connections are dead without notice.
TEST(Http, DiscardsIdleConnectionsAfterADeadOne) {
  int answers = 0;
  for (int i = 0; i < 4; i++) Http().Send(To("/slow"), [&](const HttpReply&) { answers++; });
  ASSERT_TRUE(FramesUntil([&] { return answers == 4; }));
  ASSERT_GE(std::stoi(Fetch(To("/deafen")).body), 4);
  HttpRequest request = To("/echo");
  request.timeout = 0.3;
  EXPECT_EQ(Fetch(request).status, 0);
  request.timeout = HttpRequest().timeout;
  EXPECT_EQ(Fetch(request).status, 200);
}

TEST(Http, LeavesNoPartialFile) {
  std::string folder = harness::Scratch(), path = folder + "/in/bundle";
  HttpRequest request = To("/large");
  request.file = path;
  EXPECT_EQ(Fetch(request).body, "");
  EXPECT_EQ(std::filesystem::file_size(path), 3000000u);
  request.file = folder + "/none";
  for (const char* wrong : {"/missing", "/cut"}) {
    request.url = ServerUrl(wrong);
    Fetch(request);
  }
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
  request.file = "/proc/none/x";
  request.url = ServerUrl("/large");
  EXPECT_EQ(Fetch(request).status, 0);
  request.file = folder + "/full";
  const std::string part = request.file + "." + std::to_string(getpid()) + ".part";
  std::filesystem::create_symlink("/dev/full", part);
  EXPECT_TRUE(Fetch(request).error.ends_with("No space left on device"));
  // Fails at once if the file is larger than the free space.
  request.url = ServerUrl("/endless?content-length=" + std::to_string(INT64_MAX));
  request.largest = SIZE_MAX;
  request.file = folder + "/huge";
  for (bool resumes : {false, true}) {
    request.resumes = resumes;
    EXPECT_TRUE(Fetch(request).error.ends_with("No space left on device"));
  }
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

// An endless reply must not fill the memory or disk.
TEST(Http, LimitsTheSizeOfReplies) {
  const std::string folder = harness::Scratch();
  struct {
    const char *path, *file;
    bool resumes;
    int left = 0;  // number of remaining files
  } cases[] = {{"/endless", "", false},
               {"/endless", "/file", false},
               {"/endless", "/file", true},
               {"/endless?status=206", "/file", true},
               {"/endless?content-length=1000001", "/file", true},
               {"/endless?status=302&location=/endless", "/file", true, 1},
               {"/endless?status=500", "/file", true, 1},  // the next attempt may resume it
               {"/packed", "", false},
               {"/packed", "/file", false}};
  for (const auto& one : cases) {
    SCOPED_TRACE(std::string(one.path) + " to " + one.file);
    if (one.resumes) std::ofstream(folder + "/file.part") << std::string(900000, 'x');
    HttpRequest request = To(one.path);
    request.largest = 1000000;
    request.silence = 30;
    if (*one.file) request.file = folder + one.file;
    request.resumes = one.resumes;
    const HttpReply reply = Fetch(request);
    EXPECT_EQ(reply.status, 0);
    EXPECT_EQ(reply.error, "too large");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), one.left);
    std::filesystem::remove(folder + "/file.part");
  }
}

// On an unstable connection, a large file needs several attempts.
TEST(Http, ResumesInterruptedDownloads) {
  const std::string folder = harness::Scratch(), part = folder + "/file.part";
  std::string all;
  for (int i = 0; i < 3000; i++) all += char(i % 251);
  HttpRequest request = To("/broken");
  request.file = folder + "/file";
  request.resumes = true;
  auto content = [&](const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  for (size_t came : {1000, 2000}) {
    EXPECT_EQ(Fetch(request).status, 0);
    EXPECT_EQ(content(part), all.substr(0, came));
    HttpRequest missing = To("/missing");
    missing.file = request.file;
    missing.resumes = true;
    EXPECT_EQ(Fetch(missing).status, 404);
  }
  EXPECT_TRUE(Fetch(request).ok());
  EXPECT_EQ(content(request.file), all);
  EXPECT_FALSE(std::filesystem::exists(part));

  // Another server may send the whole file, and a local part that is too long is discarded.
  for (size_t had : {1000, 4000}) {
    std::ofstream(part) << std::string(had, 'x');
    request.url = ServerUrl("/broken?whole");
    const int status = Fetch(request).status;
    EXPECT_EQ(status, had > 3000 ? 416 : 200);
    EXPECT_TRUE(status == 200 || Fetch(request).ok());
    EXPECT_EQ(content(request.file), all);
  }
}

TEST(Http, DoesntCallBackAfterACancel) {
  int answers = 0;
  auto task = Http().Send(To("/slow"), [&](const HttpReply&) { answers++; });
  EXPECT_TRUE(FramesUntil([&] { return task->received > 0; }));
  task->cancel();
  EXPECT_TRUE(task->done);
  HttpRequest lookup;
  lookup.url = "http://no-such-host.invalid/";
  Http().Send(lookup, [&](const HttpReply&) { answers++; })->cancel();
  FramesFor(0.9);
  EXPECT_EQ(answers, 0);

  HttpRequest download = To("/slow");
  download.file = harness::Scratch() + "/file";
  task = Http().Send(download, [&](const HttpReply&) { answers++; });
  const std::string part = download.file + "." + std::to_string(getpid()) + ".part";
  EXPECT_TRUE(FramesUntil([&] { return std::filesystem::exists(part); }));
  application::OnQuit();
  EXPECT_TRUE(task->done);
  EXPECT_FALSE(std::filesystem::exists(part));
  EXPECT_EQ(answers, 0);
}

TEST(Http, ContinuesAfterAFailedCallback) {
  harness::ExpectFailure("no record");
  int answers = 0;
  Http().Send(To("/echo"), [](const HttpReply&) { Ref<HttpTask>()->received++; });
  Http().Send(To("/echo"), [&](const HttpReply&) {
    Http().Send(To("/echo"), [&](const HttpReply&) { answers++; });
  });
  EXPECT_TRUE(FramesUntil([&] { return answers == 1; }));
}

TEST(Url, RejectsIncompleteAndUnsafeAddresses) {
  auto url = Url::Parse("HTTPS://Example.org/a/b?c=d#e");
  ASSERT_TRUE(url);
  EXPECT_EQ(url->scheme + " " + url->path, "https /a/b?c=d#e");
  EXPECT_EQ(url->port, 443);
  EXPECT_TRUE(url->IsWeb());
  EXPECT_EQ(Url::Parse("http://x.org")->path, "/");
  EXPECT_EQ(Url::Parse("http://x.org:81?a")->port, 81);
  for (const char* bad :
       {"", "x.org", "//x.org", "http:/", "http://", "javascript:alert(1)", "http://a b/",
        "http://good.org@evil.org/", "http://evil.org\\@good.org/", "http://x.org/\n", "-x"})
    EXPECT_FALSE(Url::Parse(bad)) << bad;
  for (const char* here : {"http://LocalHost:80", "http://127.0.0.1", "http://[::1]:8080/"})
    EXPECT_TRUE(Url::Parse(here)->IsLoopback()) << here;
  for (const char* away :
       {"http://127.0.0.1.evil.org", "http://localhost.evil.org", "http://10.0.0.1"})
    EXPECT_FALSE(Url::Parse(away)->IsLoopback()) << away;
  EXPECT_FALSE(Url::Parse("https://x.org")->MayRedirectTo("http://x.org/"));
  EXPECT_TRUE(Url::Parse("https://x.org")->MayRedirectTo("https://y.org/"));
  EXPECT_TRUE(Url::Parse("http://x.org")->MayRedirectTo("http://y.org/"));
}

}  // namespace engine
