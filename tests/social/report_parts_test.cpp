// Parts of reports: comparisons, sides and hidden values.
#include "engine/data/text.h"
#include "march/node_march_troop.h"
#include "profile/popup_treasure_spec.h"
#include "social/letter.h"
#include "social/mail_parts_battle.h"
#include "social/mail_parts_reward.h"
#include "social/mail_parts_spy.h"
#include "social/mail_rows.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/shop_records.h"
#include "ui/tooltips.h"

namespace ostravel {
namespace {

// Abilities with their values, such as "1:0.1^ 3:0v". An arrow up means that the player has more.
std::string Of(const Ptr<ListView>& list) {
  std::string all;
  for (int i = 0; i < list->datas.Count(); i++) {
    const Json entry = list->GetData<Value>(i)->value;
    const char* mark = entry.Count() < 4    ? ""
                       : entry[3].Int() > 0 ? "^"
                       : entry[3].Int()     ? "v"
                                            : "=";
    all += (i ? " " : "") + entry[0].Str() + ":" + Format("{0:F2}", entry[2].Float()) + mark;
  }
  return all;
}

std::string Attack(const std::string& parts) {
  return R"({"_id": "m", "type": 21, "subject": {}, "param": [)" + parts + "]}";
}

}  // namespace

TEST_F(Letter, ComparesBonuses) {
  Rules(R"({"ability": [{"ability": 1, "sub": 2, "order": 1}, {"ability": 2, "sub": 1, "order": 2},
                        {"ability": 3, "sub": 1, "order": 1}, {"ability": 4, "sub": 3}]})");
  const struct {
    const char *boosts, *mine, *theirs;
  } cases[] = {
      {"[[[1, 1, 0.1], [2, 1, 0.05]], [[2, 1, 0.1], [1, 1, 0.05]]]", "2:0.05v 1:0.10^",
       "2:0.10 1:0.05"},
      {"[[[1, 1, -0.1], [2, 1, -0.05]], [[1, 1, -0.05], [2, 1, -0.1]]]", "2:-0.05v 1:-0.10^",
       "2:-0.10 1:-0.05"},
      {"[[[1, 1, 0.1], [4, 1, 0]], [[1, 1, 0.1], [4, 1, 0.2]]]", "1:0.10= 4:0.00v",
       "1:0.10 4:0.20"},
      {"[[[1, 1, 0.1]], [[3, 1, 0.1], [9, 1, 0.1]]]", "3:0.00v 1:0.10^ 9:0.00v",
       "3:0.10 1:0.00 9:0.10"},
      {"[[[1, 1, 0.1], [2, 1, 0.1]], []]", "2:0.10 1:0.10", ""},
  };
  for (const auto& [boosts, mine, theirs] : cases) {
    Open(Attack(std::string(R"({"type": 8, "my": 0, "boosts": )") + boosts + "}"));
    auto part = Part<PanelMailBoosts>();
    for (int times = 0; times < 2; times++, part->Render()) {
      EXPECT_EQ(Of(part->lstBoosts[0]), mine);
      EXPECT_EQ(Of(part->lstBoosts[1]), theirs);
    }
  }
}

// The player is on the left, whether he attacked or not. An unknown side stays empty.
TEST_F(Letter, ShowsThePlayerOnTheLeft) {
  const std::string kingdoms = R"("kingdoms": [{"name": "Bob", "loc": [1, 2, 3]},
                                              {"name": "Aldric", "loc": [1, 4, 5]}]})";
  Open(Attack(R"({"type": 4, "my": 1, )" + kingdoms));
  auto part = Part<PanelMailKingdom>();
  EXPECT_EQ(Says(part->user->txtName), "Aldric");
  EXPECT_EQ(Says(part->enemy->txtName), "Bob");
  EXPECT_TRUE(part->imgDefense->node()->active());
  EXPECT_FALSE(part->imgArrow[0]->node()->active());

  Open(Attack(R"({"type": 4, "my": 0, "kingdoms": [{"name": "Aldric"}]})"));
  EXPECT_TRUE(Part<PanelMailKingdom>()->user->txtName->node()->ActiveInTree());
  EXPECT_FALSE(Part<PanelMailKingdom>()->enemy->txtName->node()->ActiveInTree());
}

// On the right is the target, or whoever attacked the player's place.
TEST_F(Letter, ShowsTheAttackerOfAPlace) {
  const std::string sides = R"(, "kingdoms": [{"name": "Bob", "loc": [1, 2, 3]}, {}])";
  const char* places[] = {
      R"("type": 25, "shrine": {"code": 101, "fo": {"code": 20400101, "loc": [1, 4, 5]}})",
      R"("type": 32, "building": {"building": {"code": 20600101, "loc": [1, 4, 5]}})",
      R"("type": 24, "fo": {"code": 20100101, "loc": [1, 4, 5]})"};
  for (const char* place : places)
    for (const bool known : {true, false})
      for (const int my : {0, 1}) {
        Open(Attack(std::string("{") + place + R"(, "kingdom": {"name": "Aldric"}, "my": )" +
                    std::to_string(my) + (known ? sides : "") + "}"));
        auto part = Part<PanelMailPlaceBattle>();
        std::string where;
        for (const auto& text : part->node()->AllHereOrBelow<Text>())
          if (text->node()->ActiveInTree() && Says(text).starts_with("X:")) where += Says(text);
        EXPECT_EQ(where, known && my == 1 ? "X:2 Y:3" : "X:4 Y:5") << place;
      }
}

TEST_F(Letter, HidesLossesOfAWinningDefender) {
  const struct {
    const char *result, *mine, *theirs;
    bool wall;
  } cases[] = {
      {R"("winner": 1, "deltaTroops": [[{"troops": [{"amount": 9, "dead": 2, "wounded": 3}]}], []])",
       "4", "???", false},
      {R"("winner": 0, "deltaTroops": [[{"troops": [{"amount": 0}]}], []],
          "before": [[], [{"wallInfo": {"durability": 900}}]],
          "after": [[], [{}, {"wallInfo": {"durability": 700}}]])",
       "0", "0", true},
  };
  for (const auto& [result, mine, theirs, wall] : cases) {
    Open(Attack(std::string(R"({"type": 5, "my": 0, "battleResult": {)") + result + "}}"));
    auto part = Part<PanelMailBattleTroops>();
    EXPECT_EQ(Says(part->user->txtSurvived), mine);
    EXPECT_EQ(Says(part->enemy->txtSurvived), theirs);
    EXPECT_EQ(part->enemy->goWall->active(), wall);
    if (wall) {
      EXPECT_EQ(Says(part->enemy->txtDurability), "700 <color=#951f19>-200</color>");
    }
  }
}

TEST_F(Letter, ListsDragonsFirst) {
  Open(Attack(R"({"type": 7, "my": 0, "troops": [[
      {"troops": [{"code": 50100101, "amount": 5}], "dragos": [{"_id": "a"}, {}, {"_id": "b"}]},
      {"troops": [{"code": 50100102, "amount": 1200}]}]]})"));
  auto part = Part<PanelMailTroopsInfo>();
  for (int times = 0; times < 2; times++, part->Render(), Frames(1)) {
    const auto dragons = part->lstUserTroops->content->AllHereOrBelow<NodeDrago>();
    ASSERT_EQ(dragons.Count(), 2);
    EXPECT_EQ(dragons[0]->data->_id, "a");
    EXPECT_EQ(part->lstUserTroops->content->children()[2]->Get<NodeMarchTroop>()->data->amount, 5);
    EXPECT_NE(Says(part->txtUserTotal).find("1,205"), std::string::npos);
  }
}

TEST_F(Letter, ShowsTroopsOfOthersWithoutTheOwnBonuses) {
  Rules(R"({"troop": [{"code": 50100101, "type": 1, "attack": 20}]})");
  Data()->kingdom = A<KingdomData>(R"({"_id": "me", "boost": {"total": [[67, 2, 0.5]]}})");
  const std::string troops = R"([{"code": 50100101, "amount": 5}])";
  for (const std::string& part : {R"("type": 7, "my": 1, "troops": [[{"troops": )" + troops + "}]]",
                                  R"("type": 13, "troops": [[{"troops": )" + troops + "}]]",
                                  R"("type": 28, "guardians": )" + troops}) {
    Open(Attack("{" + part + "}"));
    Tap(letter->node()->HereOrBelow<NodeMarchTroop>()->node());
    auto tooltip = Find<PanelTooltip>();
    ASSERT_TRUE(tooltip) << part;
    EXPECT_EQ(Says(tooltip->lstAttributes->Get<NodeTooltipLine>(2)->txtLine), "ATK: 20") << part;
    tooltip->Hide();
    Frames(1);
  }
}

TEST_F(Letter, ShowsAContinentsEmblem) {
  Open(Attack(R"({"type": 27, "isBF": true, "shrine": {"code": 1, "fo": {"code": 20700101},
                  "siege": {"_id": "", "tag": "C3", "worldId": 3}}})"));
  auto title = Part<PanelMailSpyShrineTitle>();
  EXPECT_TRUE(title->imgWorld->node()->ActiveInTree());
  EXPECT_FALSE(title->nodeFlag->node()->ActiveInTree());
}

TEST_F(Letter, ShowsItemsInTheColorOfTheirGrade) {
  Rules(R"({"item": [{"code": 10101001, "grade": 1}, {"code": 10104002, "grade": 4}]})");
  Open(R"({"type": 21, "param": [{"type": 16, "items": [{"code": 10101001, "amount": 3},
                                                         {"code": 10104002, "amount": 1}]}]})");
  auto list = Part<PanelMailClaimItems>()->lstItems;
  ASSERT_EQ(list->GetCount(), 2);
  for (int i = 0; i < 2; i++)
    EXPECT_EQ(list->Get<NodeMailItem>(i)->imgFrame->sprite(),
              Core::res()->GetGradeFrame(i ? 4 : 1));
}

TEST_F(Letter, ShowsAbilitiesOfTreasures) {
  Open(Attack(R"({"type": 29, "my": 1, "treasures": [[], [
      {"slot": 0, "item": {"code": 10601001, "level": 2}}, {"slot": 1}]]})"));
  auto list = Part<PanelMailTreasureList>()->lstvMyTreasures;
  ASSERT_EQ(list->items.Count(), 6);
  Tap(list->items[1]->node());
  EXPECT_FALSE(Core::ui()->Get<PopupTreasureSpec>());
  Tap(list->items[0]->node());
  ASSERT_TRUE(Core::ui()->Get<PopupTreasureSpec>());
  EXPECT_EQ(Core::ui()->Get<PopupTreasureSpec>()->data->level, 2);
}

TEST_F(Letter, DistinguishesLossesAndGains) {
  for (auto [part, title] : {std::pair{R"({"type": 1, "transport": [300]})", "Resources"},
                             {R"({"type": 1, "my": 1, "transport": [300]})", "Resources lost"}}) {
    Open(Attack(part));
    EXPECT_EQ(Says(Part<PanelMailResource>()->txtTitle), title);
  }
}

TEST_F(Letter, ShowsTheOwnShareFirst) {
  Open(Attack(R"({"type": 22, "rallyItems": [{"kingdom": {"_id": "a"}}, {"kingdom": {"_id": "b"}},
                                             {"kingdom": {"_id": "me"}}]})"));
  auto list = Part<PanelMailItemInRally>()->lstItem;
  EXPECT_EQ(list->GetData<RallyItemData>(0)->kingdom->_id, "me");
  EXPECT_EQ(list->GetData<RallyItemData>(1)->kingdom->_id, "a");
}

// The answer is shown at once, and reverted if the server refuses it.
TEST_F(Letter, AnswersAnInvitationOnce) {
  const char* kInvitation = R"({"_id": "m", "type": 2, "subject": {}, "param": [
      {"type": 17, "from": "Wren", "status": 0, "alliance": {"_id": "oak", "name": "Oaks"}}]})";
  Open(kInvitation);
  auto part = Part<PanelMailAllianceInvite>();
  Tap(part->btnAccept);
  EXPECT_TRUE(part->nodeAccepted->active());
  EXPECT_FALSE(part->nodeAction->active());
  EXPECT_NE(Asked().find("/alliance/invite/accept"), std::string::npos);
  Reply("/alliance/invite/accept", R"({"result": false, "err": {"code": "full_alliance"}})");
  Frames(2);
  EXPECT_TRUE(part->nodeAction->active());
  EXPECT_FALSE(part->nodeAccepted->active());
  Pass(0.5);
  Tap(part->btnDecline);
  Reply("/alliance/invite/deny", R"({"result": true})");
  Frames(2);
  EXPECT_TRUE(part->nodeDeclined->active());
}

TEST_F(Letter, ShowsThePlayersExperience) {
  Rules(
      R"({"lord_level": [{"level": 4, "xp": 100}, {"level": 5, "xp": 300}, {"level": 6, "xp": 300},
                           {"level": 7, "xp": 500}]})");
  const struct {
    const char* xp;
    float share;
    const char* text;
  } cases[] = {{R"({"oldLevel": 3, "newLevel": 4, "xp": 150})", 0.25f, "50 / 200"},
               {R"({"oldLevel": 5, "newLevel": 5, "xp": 300})", 0, "0 / 0"},
               {R"({"oldLevel": 7, "newLevel": 7, "xp": 900})", 1, "Max"}};
  for (const auto& [xp, share, text] : cases) {
    const std::string own = std::string(xp).substr(1);
    Open(Attack(R"({"type": 30, "xp": [{"kingdomId": "you", "oldLevel": 9, "newLevel": 9},
                                       {"kingdomId": "me", )" +
                own + "]}"));
    auto part = Part<PanelMailXp>();
    EXPECT_EQ(part->slExp->value(), share);
    EXPECT_EQ(Says(part->txtExp), text);
  }
  Open(Attack(R"({"type": 30, "xp": [{"kingdomId": "you", "oldLevel": 9, "newLevel": 9}]})"));
  EXPECT_FALSE(Part<PanelMailXp>());
}

TEST_F(Letter, ShowsPointsOfTheirOwner) {
  for (auto [root, type, whose] : {std::tuple{true, 0, "You earned 23,607 points"},
                                   {true, 1, "Your alliance earned 23,607 points"},
                                   {false, 0, "you earned 23,607 points"},
                                   {false, 1, "your alliance earned 23,607 points"}}) {
    const Json event = Json::Object().Set("mastCode", 601081).Set("isRoot", root).Set("idx", 0);
    const Json part = Json::Object()
                          .Set("type", 19)
                          .Set("eventInfo", event)
                          .Set("rank", 3)
                          .Set("point", 23607)
                          .Set("rankType", type);
    Open(Attack(part.Serialize()));
    EXPECT_NE(Says(Part<PanelMailEventReward>()->txtContent).find(whose), std::string::npos);
  }
}

}  // namespace ostravel
