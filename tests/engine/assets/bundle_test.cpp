#include <filesystem>
#include <fstream>

#include "engine/assets/bundle_download.h"
#include "engine/core/loop.h"
#include "engine/data/text.h"
#include "engine/draw/picture.h"
#include "engine/net/http.h"
#include "harness/basic.h"

namespace engine {
namespace {

void Write(const std::string& path, std::string_view bytes) {
  std::ofstream(path, std::ios::binary) << bytes;
}

// A red picture of one pixel.
std::string Png() {
  return *FromBase64(
      "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5Er"
      "kJggg==");
}

// A bundle with gzipped texts, as the build writes it.
std::string Packed(const std::vector<std::pair<std::string, std::string>>& files) {
  Json index = Json::Object(), places = Json::Object();
  std::string bytes;
  for (auto& [path, content] : files) {
    const bool is_text = path.ends_with(".txt");
    const std::string part = is_text ? Gzip(content) : content;
    Json place = Json::Array();
    place.Add(int64_t(bytes.size())).Add(int64_t(part.size()));
    if (is_text) place.Add(int64_t(content.size()));
    places.Set(path, place);
    bytes += part;
  }
  index.Set("name", "kingdomtest").Set("files", places);
  std::string text = index.Serialize(), length;
  for (int shift : {0, 8, 16, 24}) length += char(text.size() >> shift & 255);
  return "OSTBNDL1" + length + text + bytes;
}

// Replies to every request with the same bundle.
struct Server : HttpClient {
  std::string body;
  int asked = 0;
  size_t most = 0;  // limit of the request
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    asked++;
    most = request.largest;
    Write(request.file, body);
    loop::Post([done] { done({.status = 200, .error = "", .body = "", .headers = {}}); });
    return Make<HttpTask>();
  }
};

}  // namespace

// A file that differs in one pixel or letter isn't shared with the program's own.
TEST(Bundles, ShareOnlyEqualFiles) {
  constexpr int kSide = 90;
  std::vector<uint8_t> pixels(kSide * kSide * 4);
  for (size_t i = 0; i < pixels.size(); i++) pixels[i] = uint8_t(i * i >> 3);
  const std::string picture = Texture::FromPixels(kSide, kSide, pixels.data())->Png();
  pixels[pixels.size() / 2] ^= 1;
  const std::string other = Texture::FromPixels(kSide, kSide, pixels.data())->Png();
  const std::string file = harness::Scratch() + "/shares", text(9000, 'a');
  auto files = [&](const std::string& png, std::string words) {
    const std::string bytes = Packed({{"a.png", png}, {"a.xml", words}});
    Write(file, bytes);
    return Files::Bundle(file, Crc32(bytes));
  };
  const auto own = files(picture, text);
  std::filesystem::remove(file);  // the next one is a new file
  std::string changed = text;
  changed[5000] = 'b';
  const auto newer = files(other, changed);
  for (const char* path : {"a.png", "a.xml"}) {
    EXPECT_TRUE(own->HasSameContent(path, own)) << path;
    EXPECT_FALSE(own->HasSameContent(path, newer)) << path;
  }
}

TEST(Bundles, RejectDamagedFiles) {
  std::string file = harness::Scratch() + "/b",
              bytes = Packed({
                  {"text/en/ui.txt",
                   "OK = Fine = good\n# note = no\nPLAY = Play\\nnow\nDAYS = {0|# day|# days}"},
                  {"text/ko/ui.txt", "OK = 좋아\r\n"},
                  {"text/fr/ui.txt", "HOURS = {0|# heure|# heures}"},
                  {"templates/ui/box.xml", "<Node name=\"x\"/>"},
                  {"atlas/a_0.png", Png()},
                  {"atlas/a.json", R"({"pages": ["a_0.png"], "sprites": {
          "frame": {"page": 0, "at": [0, 0, 40, 20], "size": [80, 40], "slice": [1, 2, 3, 4], "pivot": [20, 10]},
          "lost": {"page": 7, "at": [0, 0, 4, 4]}}})"},
              });
  Write(file, bytes);
  Ref<Files> files = Files::Bundle(file, Crc32(bytes));
  ASSERT_TRUE(files);
  EXPECT_EQ(files->name, "kingdomtest");
  EXPECT_EQ(files->Bytes("templates/ui/box.xml"), "<Node name=\"x\"/>");
  EXPECT_EQ(files->Bytes("missing"), "");
  EXPECT_EQ(files->ReadTemplate("templates/ui/box.xml")->name, "box");

  harness::ExpectFailure("no picture for lost");
  auto sprites = files->Sprites();
  ASSERT_EQ(sprites.Count(), 1);
  EXPECT_EQ(sprites[0]->slice, (Edges{2, 4, 6, 8}));
  EXPECT_EQ(sprites[0]->pivot, (Vec2{0.25f, 0.75f}));

  texts::Add(files);
  texts::SetLanguageAndRefreshTexts("ko");
  EXPECT_EQ(*texts::Find("OK"), "좋아");
  EXPECT_EQ(*texts::Find("PLAY"), "Play\nnow") << "English where the language lacks it";
  EXPECT_EQ(texts::Find("# note"), nullptr);
  texts::SetLanguageAndRefreshTexts("fr");
  EXPECT_EQ(Format(*texts::Find("HOURS"), 0), "0 heure");
  EXPECT_EQ(Format(*texts::Find("DAYS"), 0), "0 days") << "English keeps its own rules";
  texts::SetLanguageAndRefreshTexts("en");
  EXPECT_EQ(*texts::Find("OK"), "Fine = good");

  EXPECT_FALSE(Files::Bundle(file, 1)) << "another checksum";
  std::string cut = bytes.substr(0, 14);
  Write(file, cut);
  EXPECT_FALSE(Files::Bundle(file, Crc32(cut))) << "an index that isn't there";
}

TEST(Folders, RejectPathsOutside) {
  std::string folder = harness::Scratch();
  std::filesystem::create_directories(folder + "/in/text");
  Write(folder + "/secret", "s");
  Write(folder + "/in/text/a.txt", "a");
  Ref<Files> files = Files::Folder(folder + "/in");
  EXPECT_EQ(files->Paths(), List<std::string>{"text/a.txt"});
  EXPECT_EQ(files->Bytes("text/a.txt"), "a");
  EXPECT_EQ(files->Bytes("../secret"), "");
  EXPECT_EQ(files->Bytes(folder + "/secret"), "");
}

TEST(BundleCache, DownloadsEachVersionOnce) {
  auto server = std::make_shared<Server>();
  server->body = Packed({{"a", "1"}});
  uint32_t crc = Crc32(server->body);
  SetHttp(server);
  BundleCache::OpenAndCleanUp(harness::Scratch());
  auto fetch = [&](const std::string& url, int version, uint32_t check) {
    auto load = BundleCache::Fetch(url, uint32_t(version), check);
    loop::Frame(0.02);
    EXPECT_TRUE(load->done);
    return load;
  };
  const std::string url = "http://localhost/bundles/ui_100?t=1";
  EXPECT_EQ(fetch(url, 100, crc)->files->Bytes("a"), "1");
  EXPECT_TRUE(fetch(url, 100, crc)->files);
  EXPECT_EQ(server->asked, 1);
  EXPECT_TRUE(fetch(url, 101, crc)->files);
  EXPECT_FALSE(BundleCache::Has(url, 100)) << "the older version makes room";

  FetchBundle(url, 103, crc, 7000);
  EXPECT_EQ(server->most, 7000u);
  loop::Frame(0.02);

  auto damaged = fetch(url, 102, crc + 1);
  EXPECT_FALSE(damaged->files);
  EXPECT_FALSE(damaged->error.empty());
  EXPECT_FALSE(BundleCache::Has(url, 102));
  EXPECT_FALSE(fetch("http://localhost/..", 1, crc)->files);

  std::string shipped = harness::Scratch();
  Write(shipped + "/map_7", server->body);
  BundleCache::OpenAndCleanUp(harness::Scratch(), shipped);
  int asked = server->asked;
  std::string own = BundleCache::BuiltInUrl("map_7");
  EXPECT_TRUE(BundleCache::Has(own, 7));
  EXPECT_TRUE(fetch(own, 7, crc)->files);
  EXPECT_FALSE(fetch(own, 7, crc + 1)->files);
  EXPECT_EQ(BundleCache::BuiltInUrl("map_8"), "");
  EXPECT_EQ(BundleCache::BuiltInUrl("../map_7"), "");
  EXPECT_EQ(server->asked, asked);
  SetHttp(nullptr);
}

}  // namespace engine
