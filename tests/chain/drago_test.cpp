// Dragons: their figures, cards in lists, and what they can do.
#include "cards/node_drago.h"
#include "chain/obj_drago.h"
#include "chain/panel_drago_info.h"
#include "engine/data/mapper.h"
#include "engine/draw/figure.h"
#include "engine/net/http.h"
#include "harness/stage.h"
#include "state/core_records.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {
namespace {

// Replies with pictures when the test calls Send.
struct CardService : HttpClient {
  std::vector<std::pair<std::string, Done>> waiting;
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    waiting.emplace_back(request.url.substr(request.url.rfind('/') + 1), std::move(done));
    return nullptr;
  }
  void Answer(const std::string& token) {
    HttpReply card;
    card.status = 200;
    card.body = harness::ReadSource("out/web/img/drago_" + token.substr(token.size() - 1) + ".png");
    for (auto& [asked, done] : std::exchange(waiting, {}))
      if (asked == token)
        done(card);
      else
        waiting.emplace_back(asked, done);
    harness::Settle();
  }
};

struct Dragos : Stage {
  std::shared_ptr<CardService> cards = std::make_shared<CardService>();
  Dragos() {
    harness::LoadBundles({"ani"});
    SetHttp(cards);
  }
  ~Dragos() override { SetHttp(nullptr); }

  static Ref<DragoData> Drago(const std::string& json) {
    return Read<DragoData>(Json::Parse(json));
  }
  // Each letter is the color of a part, from horn to tail. A capital letter means a legendary part.
  static Ref<DragoData> Of(const std::string& colours, int design = 1) {
    auto drago = Make<DragoData>();
    const std::string known = "rbygp";
    for (char c : colours) {
      auto part = Make<DragoPartsData>();
      part->attr = int(known.find(char(std::tolower(c))));
      part->code = design;
      part->grade = std::isupper(c) ? 2 : 1;
      drago->grade += std::isupper(c) ? 1 : 0;
      part->ability = Read<Abilities>(Json::Parse(R"({"code": 67, "value": 0.05, "type": 2})"));
      drago->parts.Add(part);
    }
    return drago;
  }
  Ptr<objDrago> Figure() { return Core::res()->Instant<objDrago>(FindNode("View")); }
};

}  // namespace

TEST_F(Dragos, DrawTheirParts) {
  auto figure = Figure();
  Frames(2);
  const struct {
    const char *part, *glows;
    Vec2 at;  // where only this part is drawn
  } parts[] = {{"horn", "01", {-72, 336}}, {"wing", "56", {-150, 250}}, {"tail", "9", {170, 120}}};
  auto& player = figure->spineDrago->node()->HereOrBelow<engine::Figure>(true)->player;
  auto seen = [&] {
    std::string all;
    for (auto& part : parts)
      if (player.IsOpaqueAt(part.at)) all += part.part + std::string(" ");
    return all;
  };
  auto glowing = [&] {
    std::string all;
    for (int i = 0; i < figure->objFxs.Count(); i++)
      if (figure->objFxs[i]->active()) all += std::to_string(i);
    return all;
  };
  figure->SetData(Of("RrrrRrR"));
  EXPECT_EQ(seen(), "horn wing tail ");
  EXPECT_EQ(glowing(), "01569");
  figure->SetData(Of("bbbb"));  // no part of the last dragon remains
  EXPECT_EQ(seen(), "horn ");
  EXPECT_EQ(glowing(), "");

  auto odd = Of("rrrrRrrr");  // with an unknown color, an extra part and a missing one
  odd->parts[0] = nullptr;
  odd->parts[4]->attr = 7;
  figure->SetData(odd);
  EXPECT_EQ(seen(), "tail ");
  EXPECT_EQ(glowing(), "56");
}

TEST_F(Dragos, ShowWhereTheyAre) {
  const struct {
    const char *drago, *sign, *marks;
  } cases[] = {
      {R"({"tokenId": 10000, "lair": {"status": 1}})", "drago_stay_1", "stay"},
      {R"({"tokenId": 10001, "lair": {"status": 2}, "rent": {"status": 0}})", "drago_def_1",
       "genesis"},
      {R"({"tokenId": 20000, "lair": {"status": 2}, "rent": {"status": 1}})", "drago_def_2",
       "genesis"},
      {R"({"tokenId": 20001, "lair": {"status": 3}, "fusion": 3})", "drago_march_1", "+3"},
      {R"({"lair": {"status": 4}, "rent": {"status": 1}})", "drago_mint_2", ""},
      {R"({"rent": {"status": 1}})", "drago_stay_2", "stay"},
      {R"({"rent": {"status": 0}})", "", ""},
  };
  auto cell = Core::res()->Instant<NodeDrago>(FindNode("View"));
  for (auto& [drago, sign, marks] : cases) {  // reuses one cell, as lists do
    cell->SetData(Drago(drago));
    EXPECT_EQ(cell->imgStatus->node()->active() ? cell->imgStatus->sprite()->name : "", sign);
    std::string shown = cell->spineStay->active() ? "stay" : "";
    if (cell->imgGenesis->node()->active()) shown += "genesis";
    if (cell->txtUpgrade->node()->active()) shown += cell->txtUpgrade->text();
    EXPECT_EQ(shown, marks) << drago;
  }
}

TEST_F(Dragos, DontShowAnotherDragonsCard) {
  auto cell = Core::res()->Instant<NodeDrago>(FindNode("View"));
  auto card = [&] {
    Frames(1);
    const std::string& name = cell->imgDrago->sprite()->name;
    return name.substr(name.rfind('/') + 1);
  };
  cell->SetData(Drago(R"({"tokenId": 71})"));
  cell->SetData(Drago(R"({"tokenId": 72})"));  // the list was scrolled
  EXPECT_EQ(card(), "img_drago_shade");
  cards->Answer("72");
  EXPECT_EQ(card(), "72");
  cards->Answer("71");
  EXPECT_EQ(card(), "72");
  cell->SetData(Drago(R"({"tokenId": 73})"));
  EXPECT_EQ(card(), "img_drago_shade");

  // the replies are lost
  for (auto& [asked, done] : std::exchange(cards->waiting, {})) done(HttpReply());
  Pass(65);
  cards->Answer("73");
  EXPECT_EQ(card(), "73");
}

TEST_F(Dragos, CanBeWithdrawn) {
  auto cell = Core::res()->Instant<NodeDrago>(FindNode("View"));
  cell->SetData(Drago(R"({"tokenId": 5})"));
  int taken = 0;
  cell->SetCancelCallback(Callback<Ref<DragoData>>::Detached(
      [&](const Ref<DragoData>& drago) { taken = drago->tokenId; }));
  Tap(cell->goCancel);
  EXPECT_EQ(taken, 5);
  cell->SetCancelCallback(nullptr);
  EXPECT_FALSE(cell->goCancel->active());
}

// Saves a picture of ten dragons and the panel of one.
TEST_F(Dragos, DrawAllOnOneSheet) {
  const std::pair<const char*, int> dragons[] = {
      {"rrrrrrr", 1}, {"bbbbbbb", 2}, {"yyyyyyy", 3}, {"ggggggg", 2}, {"ppppppp", 3},
      {"RRRRRRR", 1}, {"Brygpbr", 2}, {"gBgYgPg", 3}, {"pppp", 1},    {"yyRRyyG", 2}};
  auto sheet = Show(
      "<Node at=\"fill\" color=\"#2c2638\"><ListView name=\"cards\" at=\"bottom "
      "left\" x=\"40\" y=\"36\" w=\"1240\" h=\"260\"><Row gap=\"14\" at=\"fill\"><Node "
      "name=\"NodeDrago\"/></Row></ListView><Template of=\"PanelDragoInfo\" name=\"info\" "
      "at=\"right tall\" w=\"520\" margin=\"90 40 20 0\"/></Node>");
  List<Ref<DragoData>> all;
  for (int i = 0; i < 10; i++) {
    auto figure = Core::res()->Instant<objDrago>(sheet);
    auto drago = Of(dragons[i].first, dragons[i].second);
    figure->SetData(drago);
    figure->node()->SetScale(0.78f);
    figure->node()->SetPosition(Vec2{float(-820 + i % 5 * 250), i < 5 ? 130.0f : -195.0f});
    drago->tokenId = 9995 + i;
    drago->level = 1 + i * 11;
    drago->fusion = i % 4;
    drago->lair = Read<DragoLairInfo>(Json::Parse("{\"status\": " + std::to_string(i % 5) + "}"));
    all.Add(drago);
  }
  auto best = all[5];
  best->parts[2]->legendsBonus = 0.012f;
  best->bonus = ReadList<Ref<Abilities>>(Json::Parse(
      R"([{"code": 12, "value": 500, "type": 1}, {"code": 66, "value": 0.1, "type": 2}])"));
  auto cells = sheet->Child("cards")->Get<ListView>();
  cells->Set(List<Ref<DragoData>>(all.begin() + 3, all.end()));
  cells->SetHandler({});
  cells->Select(2);
  for (int token = 9998; token < 10004; token++) cards->Answer(std::to_string(token));
  auto info = sheet->Child("info")->Get<PanelDragoInfo>();
  info->SetData(best);
  Pass(1);
  Picture("dragons");
  EXPECT_EQ(info->lstAbility->items.Count(), 7);
  EXPECT_EQ(info->lstBonus->items.Count(), 2);
}

}  // namespace ostravel
