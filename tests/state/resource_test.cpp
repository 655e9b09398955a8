// Names and pictures of everything that has a code.
#include <thread>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "engine/net/http.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "harness/screen.h"
#include "net/event_manager.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/ui.h"
#include "ui/web_pictures.h"

namespace ostravel {

using harness::Play;

namespace {

std::string Name(const Ref<Sprite>& sprite) { return sprite ? sprite->name : ""; }

template <class T>
Ref<T> With(const std::function<void(T&)>& fill) {
  auto record = Make<T>();
  fill(*record.get());
  return record;
}

struct Held : Files {
  std::map<std::string, std::string, std::less<>> files;
  Held(const char* n, std::map<std::string, std::string, std::less<>> f) : files(std::move(f)) {
    name = n;
  }
  List<std::string> Paths() const override {
    List<std::string> paths;
    for (auto& [path, bytes] : files) paths.Add(path);
    return paths;
  }
  bool Has(std::string_view path) const override { return files.find(path) != files.end(); }
  std::string Bytes(std::string_view path) const override {
    auto it = files.find(path);
    return it == files.end() ? "" : it->second;
  }
};

std::string Atlas(const char* sprite) {
  return "{\"pages\":[\"p.png\"],\"sprites\":{\"" + std::string(sprite) +
         "\":{\"page\":0,\"at\":[0,0,1,1]}}}";
}

}  // namespace

TEST(Resources, PreferDownloadedFiles) {
  const std::string png = *FromBase64(
      "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5Er"
      "kJggg==");
  ResourceManager::SetBuiltin(new Held("", {{"atlas/p.png", png},
                                            {"atlas/kept.json", Atlas("kept")},
                                            {"atlas/newer.json", Atlas("newer")},
                                            {"templates/ui/box.xml", "<Node><Node/></Node>"}}));
  ResourceManager res;
  auto kept = res.Get<Sprite>("Image/kept"), newer = res.Get<Sprite>("Image/newer");
  res.GetPrefab("Box");
  res.InitMap();
  res.LoadResource(new Held("kingdomui", {{"atlas/p.png", png},
                                          {"atlas/kept.json", Atlas("kept")},
                                          {"atlas/newer.json", Atlas("newer") + " "},
                                          {"templates/ui/box.xml", "<Node/>"}}));
  res.LoadResource(new Held("kingdommap", {{"templates/map/box.xml", "<Node><Node/></Node>"}}));
  EXPECT_EQ(res.Get<Sprite>("kept").get(), kept.get()) << "the same atlas isn't held twice";
  ASSERT_TRUE(res.Get<Sprite>("newer"));
  EXPECT_NE(res.Get<Sprite>("newer").get(), newer.get());
  Ptr<Node> box = res.Instant("Box", Ptr<Node>());
  EXPECT_EQ(box->ChildCount(), 0) << "the first bundle of a name wins";
  box->DestroyNow();
  EXPECT_THROW(res.LoadResource(new Held("kingdomui", {})), std::exception);
  res.InitMap();
  EXPECT_TRUE(res.Get<Sprite>("newer") && res.HasPrefab("Box")) << "after a start that failed";
}

TEST(Resources, KnowEveryCode) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto res = Core::res();

  // Everything in the tables must have a name and a picture.
  std::string missing;
  auto check = [&](const char* kind, int code, bool has) {
    if (!has) missing += std::string(kind) + " " + std::to_string(code) + "\n";
  };
  for (const auto& row : Table::instance->item) {
    check("item name", row->code, !res->GetItemName(row).empty());
    check("item icon", row->code, bool(res->GetItemIcon(row)));
    check("item frame", row->code, res->GetItemFrame(row) && res->GetItemBG(row));
  }
  for (const auto& row : Table::instance->troop) {
    check("troop name", row->code, !res->GetTroopName(row->code).empty());
    check("troop", row->code, res->GetUITroopSpr(row->code) && res->GetUITroop_sSpr(row->code));
    check("troop frame", row->code, bool(res->GetUITroopFrameSpr(row->code)));
    check("troop picture", row->code, bool(res->GetImageTroop(row->code)));
  }
  for (const auto& row : Table::instance->building) {
    check("building name", row->code, !res->GetBuildingName(row->code).empty());
    check("building", row->code,
          res->GetBuildingSpr(row->code) && res->GetUIBuildingSpr(row->code));
    check("site", row->code, bool(res->GetBuildWallSprite(row->code)));
  }
  for (const auto& row : Table::instance->research) {
    check("research name", row->code, !res->GetResearchName(row->code).empty());
    check("research", row->code, bool(res->GetResearchIcon(row->code)));
  }
  for (const auto& row : Table::instance->quest) {
    check("quest", row->code, res->GetQuestIcon(row) && !res->GetQuestName(row).empty());
    check("quest text", row->code, res->GetQuestDesc(row, Make<QuestData>()).size() > 8);
  }
  for (const auto& row : Table::instance->field_monster) {
    check("monster", row->code, !res->GetMonsterName(row->code).empty());
    check("monster picture", row->code, bool(res->GetUITroop_sSpr(row->code)));
  }
  for (const auto& row : Table::instance->events)
    check("event", row->type, !res->GetEventDesc(row).empty());
  for (int i = 1; i <= 7; i++) {
    check("grade", i, i > 5 || (res->GetGradeFrame(i) && res->GetPieceGradeBG(i)));
    check("dragon", i, res->GetDragoFrame(i) && res->GetDragoBg(i));
    for (int colour = 0; colour < 5; colour++)
      check("part of a dragon", i * 10 + colour, bool(res->GetDragoParts(i - 1, colour)));
    check("world", i, bool(res->GetServerTier(i)));
  }
  for (int i = 1; i <= 40; i++)
    check("mail", i, res->GetMailTitleBg(i, false) && res->GetMailTitle(i, i % 2, Json()));
  for (int i = 102; i <= 110; i++) check("title", i, res->GetTitleBG(i) && res->GetTitleIcon(i));
  for (int level : {0, 5, 15, 20, 25, 30, 35})
    check("kingdom", level, level == 0 || res->GetKingdomSpr(level));
  for (int code : {20100101, 20100106, 20800101, 20700605})
    check("field", code, bool(res->GetFieldObjectIconSpr(code)));
  for (int code : {20400101, 20400201, 20400301, 20400401})
    check("shrine", code, bool(res->GetShrineSpr(code)));
  for (const char* key : {"hi", "soldier_taunt", "monkey_love", "drago_v", "viking_roar",
                          "monk_ignore", "arab_teasing"})
    check(key, 1, res->GetEmojiImage(key, 1) && res->GetEmojiImage(key, 2));
  for (const char* key :
       {"ALLIANCE_SHOP_SUPPLY", "ALLIANCE_SHRINE", "ALLIANCE_SHOP", "ALLIANCE_BUILDING",
        "ALLIANCE_SETTING", "ALLIANCE_TECH_SUB1", "ALLIANCE_TECH_SUB2", "ALLIANCE_DISTRIBUTION",
        "ALLIANCE_RANKING", "GOVERNANCE", "GOVERNANCE_SUB1", "GOVERNANCE_SUB2", "ALLIANCE_GIFT",
        "ALLIANCE_BATTLE", "ALLIANCE_APPLICATION_LIST", "ALLIANCE_LIST"})
    check(key, 0, bool(res->GetAllyMenuIcon(key)));
  check("marks", 0,
        res->GetBattleResult(true, false) && res->GetBattleResult(false, true) &&
            res->GetDragoEggBg() && res->GetDragoEggFrame() && res->GetDragoPartsFrame(2) &&
            res->GetTaskBackSpr(true) && res->GetSkinTitleBG(5) && res->GetSkinTitleBG(4) &&
            res->GetSkinTitleBG(1));
  EXPECT_EQ(missing, "");

  // Names that don't follow the simple rule.
  const std::pair<std::string, std::string> names[] = {
      {Name(res->GetResourceSpr(3)), "icon_10100004"},
      {Name(res->GetResourceSpr(7)), ""},
      {Name(res->GetResourceSpr(10104137)), "icon100_dsa"},
      {Name(res->GetKingdomSpr(31)), "fo_20300101_5"},
      {res->GetKingdomAniName(31), "fo_20300101_6"},
      {res->GetKingdomAniName(0), "fo_20300101"},
      {Name(res->GetUITroopFrameSpr(50100307)), "frame_troops_06"},
      {Name(res->GetUITroopFrameSpr(20200101)), ""},
      {Name(res->GetFieldObjectSpr(20800103)), "fo_20100103_1"},
      {Name(res->GetFieldObjectIconSpr(20700605)), "icon_20100105"},
      {Name(res->GetAllyFlagBack(7)), "alliance_mark_1_07"},
      {Name(res->GetAllyFlagPattern(10000)), "btn200_plus"},
      {Name(res->GetMailTitleBg(40, false)), "bg_message_top_06"},
      {Name(res->GetMailTitleBg(29, false)), "bg_message_top_07"},
      {Name(res->GetMailTitleBg(29, true)), "bg_message_top_06"},
      {Name(res->GetMailTitle(21, false, Json::Parse("{\"battleResult\":0}"))), "message_top_08"},
      {Name(res->GetEmojiImage("soldier_curious", 1)), "emo_question_01"},
      {Name(res->GetDragoFrame(6)), "frame_drago_4"},
      {Name(res->GetDragoParts(6, 4)), "icon_tail_purple"},
      {res->GetAbilityDesc(2, 0.25f, 2), " +25.0%"},
      {res->GetAbilityDesc(2, -0.1f, 2), "-10.0%"},
      {res->GetAbilityDesc(1, 1500, 2), " +1,500"},
      {res->GetAbilityDesc(1, 1, 108), ""},
      {res->GetFieldObjectName(20200101, 0), res->GetMonsterName(20200101) + " Lv.0"},
      {res->GetFieldObjectName(20200101, -1), res->GetMonsterName(20200101)},
  };
  for (const auto& [is, should] : names) EXPECT_EQ(is, should);

  auto quest = With<QuestData>([](QuestData& q) { q.value = 1500, q.targetValue = 1000; });
  auto train = With<JDQuest>([](JDQuest& r) { r.type = 115, r.value = 1000; });
  EXPECT_TRUE(res->GetQuestDesc(train, quest).starts_with("(1,000/1,000) "));

  // Neighbours are enemies or members: by alliance at home, and by world on a battlefield.
  auto data = Data();
  data->kingdom = With<KingdomData>([](KingdomData& k) {
    k._id = "me";
    k.allianceId = "ours";
    k.worldId = 1;
  });
  auto object = Make<FieldObject>();
  EXPECT_FALSE(res->GetKingdomTagSpr(object));
  object->occupied = With<Occupied>([](Occupied& o) {
    o.id = "other";
    o.allianceId = "theirs";
    o.worldId = 1;
  });
  EXPECT_EQ(Name(res->GetKingdomTagSpr(object)), "bg_name_tag_enemy");
  object->occupied->allianceId = "ours";
  EXPECT_EQ(Name(res->GetKingdomTagSpr(object)), "bg_name_tag_guild");
  object->occupied->id = "me";
  EXPECT_EQ(Name(res->GetGatherSpr(object)), "icon60_gathering_user");
}

namespace {

// Replies when the test calls Send.
struct Web : HttpClient {
  std::map<std::string, std::vector<Done>> open;
  int asked = 0;
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    open[request.url].push_back(std::move(done));
    asked++;
    return nullptr;
  }
  void Answer(const std::string& url, const std::string& body) {
    loop::Frame(0.001);  // requests the visible pictures
    HttpReply reply;
    reply.status = 200, reply.body = body;
    for (auto& done : std::exchange(open[url], {})) done(reply);
  }
};

std::string Picture(int width, int height, bool jpeg = false) {
  std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4, 200);
  auto texture = Texture::FromPixels(width, height, pixels.data());
  return jpeg ? texture->Jpeg() : texture->Png();
}

// Returns the picture file with a header that claims another size.
std::string Claiming(std::string file, int side) {
  const bool png = file.starts_with("\x89PNG");
  size_t at = png ? 16 : file.find("\xFF\xC0") + 5;
  for (size_t i = 0; i < (png ? 8u : 4u); i++)
    file[at + i] = char(side >> (png ? 24 - 8 * (i % 4) : 8 - 8 * (i % 2)));
  return file;
}

class WebPictures : public testing::Test {
 protected:
  void SetUp() override {
    settings::Open(harness::Scratch());
    harness::OpenScreen();
    SetHttp(web);
    Node::Create("EventManager")->Add<EventManager>();
    Node::Create("DataManager")->Add<DataManager>();
    Core::Init();
    image = Node::Create("image")->Add<Image>();
  }
  void TearDown() override {
    Scenes::Clear();
    Core::Reset();
    loop::Reset();
    SetHttp(nullptr);
  }
  // Waits until all pictures are decoded.
  void Settle() {
    for (int i = 0; i < 30 || (i < 5000 && loop::SecondsToNextFrame() == 0);
         i++) {  // decoding requests frames
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      loop::Frame(0.01);
    }
  }
  std::string Shown() const { return image->sprite() ? image->sprite()->name : ""; }
  std::shared_ptr<Web> web = std::make_shared<Web>();
  Ptr<Image> image;
};

}  // namespace

TEST_F(WebPictures, ShowTheLastRequestedPicture) {
  UI::SetImageUrl(image, "http://a/1");
  loop::Frame(0.01);
  UI::SetImageUrl(image, "http://a/2");
  web->Answer("http://a/2", Picture(8, 8));
  Settle();
  web->Answer("http://a/1", Picture(8, 8));
  Settle();
  EXPECT_EQ(Shown(), "http://a/2");

  // A late picture replaces neither a built-in one nor a cached one that was set after it.
  UI::SetImageUrl(image, "http://a/3");
  const auto own = Sprite::Whole(Texture::Load(Picture(4, 4)), "own");
  UI::SetImage(image, own);
  web->Answer("http://a/3", Picture(8, 8));
  Settle();
  EXPECT_EQ(Shown(), "own");
  UI::SetImageUrl(image, "http://a/4");
  UI::SetImageUrl(image, "http://a/1");  // cached
  web->Answer("http://a/4", Picture(8, 8));
  Settle();
  EXPECT_EQ(Shown(), "http://a/1");
}

TEST_F(WebPictures, AreCheckedBeforeDecoding) {
  const std::string png = Picture(64, 64), jpeg = Picture(64, 64, true);
  const struct {
    const char* name;
    std::string file;
    bool shown;
  } cases[] = {{"png", png, true},
               {"jpeg", jpeg, true},
               {"a png that claims too much", Claiming(png, 23000), false},
               {"a jpeg that claims too much", Claiming(jpeg, 23000), false},
               {"as large as the largest of our own", Picture(8192, 8), false},
               {"half a file", png.substr(0, png.size() / 2), false},
               {"a bitmap", "BM" + std::string(200, 'x'), false},
               {"a page", "<html>", false}};
  for (const auto& c : cases) {
    const std::string url = std::string("http://b/") + c.name;
    UI::SetImageUrl(image, url);
    web->Answer(url, c.file);
    Settle();
    EXPECT_EQ(Shown() == url, c.shown) << c.name;
    web->asked = 0;
    UI::SetImageUrl(image, url);
    loop::Frame(0.001);
    EXPECT_EQ(web->asked, 0) << c.name << " is fetched again";
  }
}

TEST_F(WebPictures, OfPlayersAreScaledDown) {
  const struct {
    const char* url;
    float frame;
    Vec2 size, shown;
  } cases[] = {{"http://d/square", 140, {2048, 2048}, {512, 512}},
               {"http://d/strip", 140, {1600, 3}, {512, 1}},
               {"http://d/small", 140, {300, 200}, {300, 200}},
               {"http://d/logo", 810, {1600, 400}, {1600, 400}}};
  for (const auto& [url, frame, size, shown] : cases) {
    image->node()->SetSize({frame, frame});
    UI::SetImageUrl(image, url);
    web->Answer(url, Picture(int(size.x), int(size.y)));
    for (int tries = 0; tries < 50 && Shown() != url; tries++) Settle();
    ASSERT_EQ(Shown(), url);
    const Ref<Texture> texture = image->sprite()->texture;
    EXPECT_EQ(image->sprite()->size, shown) << url;
    EXPECT_EQ(texture->Pixels().size(), size_t(shown.x * shown.y) * 4) << url;
    EXPECT_EQ(texture->Pixels()[0], 200) << url;
  }
}

TEST_F(WebPictures, LoadWhenTheirRowIsNear) {
  Node* list = Node::Create("list");
  list->SetSize({400, 600});
  list->Add<Mask>();
  Node* rows = Node::Create("rows", list);
  for (int i = 0; i < 100; i++) {
    Node* row = Node::Create("row", rows);
    row->SetSize({400, 100});
    row->SetPosition(Vec2{0, -100.f * float(i)});
    auto* face = Node::Create("face", row)->Add<Image>();
    face->node()->SetSize({80, 80});
    UI::SetImageUrl(face, "http://e/" + std::to_string(i));
  }
  loop::Frame(0.01);
  EXPECT_GE(web->asked, 4);
  EXPECT_LE(web->asked, 12);
  rows->SetPosition(Vec2{0, 9900});
  rows->SetActive(false);
  loop::Frame(0.01);
  EXPECT_FALSE(web->open.contains("http://e/99"));
  rows->SetActive(true);
  loop::Frame(0.01);
  EXPECT_TRUE(web->open.contains("http://e/99"));
  EXPECT_FALSE(web->open.contains("http://e/50"));
}

TEST_F(WebPictures, AreFreedWhenInvisible) {
  auto& urls = Core::res()->urls;
  const std::string large = Picture(1024, 1024);
  std::vector<Ptr<Image>> rows;
  for (int i = 0; i < 20; i++) {
    rows.push_back(Node::Create("row")->Add<Image>());
    const std::string url = "http://c/" + std::to_string(i);
    UI::SetImageUrl(rows.back(), url);
    web->Answer(url, large);
    // decoding may take a while
    for (int tries = 0; tries < 50 && !urls.Has(url); tries++) Settle();
    if (i > 0) rows[size_t(i)]->node()->Destroy();
    loop::Frame(0.01);
  }
  EXPECT_TRUE(urls.Has("http://c/0")) << "is still shown";
  EXPECT_FALSE(urls.Has("http://c/1"));
  EXPECT_TRUE(urls.Has("http://c/19"));
}

// New portraits and flags have the same address as the old ones.
TEST_F(WebPictures, AreReloadedAfterAWhile) {
  const std::string url = "http://f/flag";
  UI::SetImageUrl(image, url);
  web->Answer(url, Picture(8, 8));
  Settle();
  auto other = Node::Create("other")->Add<Image>();
  for (bool late : {false, true}) {
    web->asked = 0;
    UI::SetImageUrl(other, url);
    EXPECT_EQ(web->asked, late) << "once, not for each place";
    UI::SetImageUrl(other, url);
    EXPECT_EQ(web->asked, late);
    if (!late)
      for (int i = 0; i < 400; i++) loop::Frame(1);
  }
  web->Answer(url, Picture(16, 16));
  Settle();
  for (const auto& place : {image, Ptr<Image>(other)})
    EXPECT_EQ(place->sprite()->texture->width, 16) << "everywhere";

  // A picture that the player has just chosen stays.
  auto picked = Core::res()->urls[url] = Sprite::Whole(Texture::Load(Picture(4, 4)), "picked");
  ReloadPictureIfCached(url);
  web->Answer(url, Picture(8, 8));
  Settle();
  EXPECT_EQ(picked->texture->width, 4);
}

}  // namespace ostravel
