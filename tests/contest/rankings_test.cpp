// The rankings of the war between continents, and the prize for each place.
#include "contest/popup_cvc_ranking.h"
#include "contest/popup_cvc_ranking_detail.h"
#include "quest/event_page.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/quests.h"
#include "state/contest_records.h"
#include "state/quest_codes.h"

namespace ostravel {
namespace {

struct Rankings : QuestStage {
  Rankings() {
    Rules(R"({"item": [{"code": 10100005}, {"code": 10104136}],
      "cvc_personal_ranking": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 1},
                               {"rank": 2, "reward_code_1": 10100005, "reward_value_1": 2}],
      "cvc_personal_ranking_total": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 3}],
      "cvc_personal_ranking_total_minor":
          [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 4}],
      "cvc_alliance_ranking": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 5}],
      "cvc_alliance_ranking_total": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 6}],
      "cvc_continent_ranking": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 7}],
      "cvc_continent_ranking_total": [{"rank": 1, "reward_code_1": 10100005, "reward_value_1": 8}],
      "cvc_continent_kingdom_ranking": [{"rank": 1, "ranking_3": 30}, {"rank": 2, "ranking_3": 20}],
      "cvc_continent_kingdom_ranking_minor": [{"rank": 1, "ranking_3": 10}]})");
  }
  static std::string Won(const Ref<EventRankingItem>& line) {
    std::string won;
    for (auto& item : line->rewards)
      won += std::to_string(item->code % 10000) + "x" + std::to_string(item->amount) + " ";
    return won;
  }
  // Three kingdoms, of which the second is the player's.
  static std::string Lines(int world) {
    const std::string place = R"(, "worldId": )" + std::to_string(world) + "}";
    return R"("ranking": [{"rank": 1, "point": 900, "kingdom": {"_id": "ada", "name": "Ada")" +
           place + R"(}, {"rank": 2, "point": 80, "kingdom": {"_id": "me", "name": "Me")" + place +
           R"(}, {"rank": 3, "point": 7, "kingdom": {"_id": "bo", "name": "Bo")" + place +
           R"(}], "myRanking": {"rank": 2, "point": 80, "kingdom": {"_id": "me", "name": "Me")" +
           place + "}";
  }
};

}  // namespace

TEST_F(Rankings, ShowPrizesByPlacePeriodAndLeague) {
  using Code = Consts::EventMastCode;
  const struct {
    int code, period, league;
    const char *first, *own;
  } cases[] = {{Code::cvc_personal_ranking, 0, 1, "5x1 ", "5x2 "},
               {Code::cvc_personal_ranking, 4, 5, "5x3 ", ""},
               {Code::cvc_personal_ranking, 4, 7, "5x4 ", ""},
               {Code::cvc_alliance_ranking, 3, 1, "5x5 ", ""},
               {Code::cvc_alliance_ranking, 4, 7, "5x6 ", ""},
               {Code::cvc_continent_ranking, 1, 1, "5x7 ", ""},
               {Code::cvc_continent_ranking, 4, 1, "5x8 ", ""},
               {601099, 0, 1, "", ""}};
  for (auto& c : cases) {
    auto window = Core::ui()->Popup<PopupCVCRanking>();
    window->SetInfo("e", 0, Consts::EventType::cvc_ranking, c.code);
    Frames(2);
    Reply("/event/cvc/ranking", R"({"result": true, "worlds": [3, 1], "league": )" +
                                    std::to_string(c.league) + R"(, "cvcPeriod": )" +
                                    std::to_string(c.period) + ", " + Lines(1) + "}");
    EXPECT_EQ(Won(window->ranking[0]), c.first) << c.code << " " << c.period;
    EXPECT_EQ(Won(window->myRanking), c.own) << c.code << " " << c.period;
    EXPECT_EQ(Won(window->ranking[2]), "") << "below the last prize";
    EXPECT_EQ(window->myRank->node()->active(), c.code != Code::cvc_alliance_ranking)
        << "he is in no alliance";
    Pass(0.3);
    if (c.period == 0) Picture("war_board_" + std::to_string(c.code));
    window->Hide();
    Frames(1);
  }
}

TEST_F(Rankings, AreEmptyAtTheBeginning) {
  auto window = Core::ui()->Popup<PopupCVCRanking>();
  window->SetInfo("e", 2, Consts::EventType::cvc_ranking, 601080);
  Frames(2);
  EXPECT_NE(server->Told().find(R"("cvcPeriod":2)"), std::string::npos);
  Reply("/event/cvc/ranking", R"({"result": true, "cvcPeriod": 2, "ranking": []})");
  Pass(0.3);
  EXPECT_EQ(UI::GetText(window->myRank->txtRank), "-");
  window->OnClickWeek(4);
  Frames(2);
  EXPECT_NE(server->Told().find(R"("cvcPeriod":4)"), std::string::npos);
  Reply("/event/cvc/ranking", R"({"result": false})");
  EXPECT_EQ(window->eventWeeks.Count(), 5);
}

TEST_F(Rankings, RefetchTheSelectedWeek) {
  auto window = Core::ui()->Popup<PopupCVCRanking>();
  window->SetInfo("e", 0, Consts::EventType::cvc_ranking, 601080);
  Frames(2);
  auto answer = [](int week, const std::string& more) {
    Reply("/event/cvc/ranking",
          R"({"result": true, "cvcPeriod": )" + std::to_string(week) + ", " + more + "}");
  };
  answer(0, R"("ranking": [])");
  Asked();
  Pass(11.5);
  EXPECT_TRUE(Asked("/event/cvc/ranking")) << "by itself";
  answer(0, Lines(1));
  EXPECT_EQ(window->lstRanking->GetCount(), 3);
  Pass(11);
  window->OnClickWeek(1);
  EXPECT_GT(window->eventWeeks[1]->txtWeek->color().r, 0.9) << "before the answer comes";
  Frames(2);
  answer(1, R"("ranking": [])");
  answer(0, Lines(1));  // a late reply
  EXPECT_EQ(window->selectedWeek, 1);
  EXPECT_TRUE(window->ranking.empty());
}

TEST_F(Rankings, ShowTheShareOfAContinentsPrize) {
  const struct {
    int rank, league, world;
    const char *first, *own;
    bool mine;
  } cases[] = {{3, 1, 1, "4136x30 ", "4136x20 ", true},
               {3, 7, 2, "5x10 ", "", false},
               {9, 2, 2, "4136x0 ", "4136x0 ", false}};
  for (auto& c : cases) {
    auto window = Core::ui()->Popup<PopupCVCRankingDetail>();
    window->SetInfo("e", c.world, c.rank);
    Frames(2);
    Reply(
        "/event/cvc/ranking/continent",
        R"({"result": true, "league": )" + std::to_string(c.league) + ", " + Lines(c.world) + "}");
    Pass(0.3);
    EXPECT_EQ(Won(window->ranking[0]), c.first) << c.rank;
    EXPECT_EQ(Won(window->myRanking), c.own) << c.rank;
    EXPECT_EQ(window->myRank->node()->active(), c.mine) << "a line below only at home";
    EXPECT_EQ(window->traLst->size().y, c.mine ? 685 : 791);
    Picture("war_continent_" + std::to_string(c.world));
    window->Hide();
    Frames(1);
  }
}

}  // namespace ostravel
