// The king's window: who may grant what to whom.
#include "contest/bounties.h"
#include "contest/node_shrine_skill.h"
#include "contest/node_title.h"
#include "contest/popup_ruler.h"
#include "quest/quests.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/field_object.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

using Title = Consts::ShrineTitleCode;

struct Ruler : QuestStage {
  Ruler() { harness::LoadBundles({"map"}); }
  Ptr<PopupRuler> window;

  // `target` is true if the menu was opened at a castle, and false at the council.
  void Open(int title, bool target, PopupRuler::Tab tab = PopupRuler::kTitles) {
    if (window) window->Hide();
    Frames(1);
    Data()->kingdom->congressTitle = title;
    window = Core::ui()->Popup<PopupRuler>();
    window->SetTarget(A<FieldObject>(target ? R"({"code": 20300101, "_id": "fo-bo",
        "occupied": {"id": "bo", "name": "Bo", "allianceTag": "OAK"}})"
                                            : R"({"code": 20400101, "_id": "council"})"));
    window->SetFirstTab(tab);
    Pass(0.3);
    Pass(0.1);
  }
  void ApplyTitles(const char* king = "ada") {
    Reply("/shrine/title", R"({"result": true, "titles": [{"code": 101, "ability_1": 36,
        "ability_type_1": 2, "ability_value_1": 0.1, "kingdom": {"_id": ")" +
                               std::string(king) + R"(", "name": "Ada"}},
        {"code": 102, "ability_2": 83, "ability_type_2": 2, "ability_value_2": 0.1,
         "kingdom": {"_id": "me", "name": "Me"}},
        {"code": 111, "ability_1": 67, "ability_type_1": 2, "ability_value_1": -0.05}]})");
    Pass(0.3);
  }
  bool Told(const char* members) {
    Frames(2);
    return server->Told().find(members) != std::string::npos;
  }
  void Yes() {
    Pass(0.6);  // a tap right after a window has opened is ignored
    Tap(Find<PopupMessage>()->btnYes);
    Frames(2);
  }
};

}  // namespace

TEST_F(Ruler, GrantsTitlesToTheSelectedLord) {
  const struct {
    int title;
    bool target, king;
    std::string shown, open;  // the buttons of the titles queen and jester
    const char* rules = nullptr;
  } cases[] = {{Title::king, true, true, "11", "11"},
               {Title::queen, true, false, "11", "01"},
               {Title::king, false, true, "00", ""},
               {Title::king, true, true, "11", "00", "bo"},
               {Title::duke, true, false, "00", ""}};
  for (auto& c : cases) {
    Open(c.title, c.target);
    ApplyTitles(c.rules ? c.rules : c.king ? "me" : "ada");
    Data()->kingdom->congressTitle = c.title;
    window->Render();
    std::string shown, open;
    for (auto& row : window->lstViews[0]->items) {
      auto& title = dynamic_cast<NodeTitle&>(*row.get());
      shown += title.panelBottom->active() ? '1' : '0';
      if (title.panelBottom->active())
        open += title.btnAppoint->Get<Group>()->touchable() ? '1' : '0';
    }
    EXPECT_EQ(shown, c.shown) << c.title;
    EXPECT_EQ(open, c.open) << c.title;
  }
  Open(Title::king, true);
  ApplyTitles("me");
  Picture("ruler_titles");
  Asked();
  Tap(window->lstViews[0]->Get<NodeTitle>(1)->btnAppoint);
  Yes();
  EXPECT_TRUE(Told(R"({"code":111,"targetKingdomId":"bo"})"));
}

TEST_F(Ruler, TakesTheOwnTitleFromEachReply) {
  Open(Title::king, true);
  ApplyTitles();
  EXPECT_EQ(Data()->kingdom->congressTitle, Title::queen);
  Reply("/shrine/title", R"({"result": true, "titles": [{"code": 101}]})");
  EXPECT_EQ(Data()->kingdom->congressTitle, 0);
}

TEST_F(Ruler, RestoresTheCheckboxOfARefusedLimit) {
  Open(Title::king, false, PopupRuler::kPowerLimit);
  Reply("/shrine/getLimitPower", R"({"result": true, "limitPowerCode": -1})");
  Pass(0.3);
  auto marked = [&] {
    std::string marks;
    for (auto& row : window->nodeConditions) marks += row->imgCheck->node()->active() ? '1' : '0';
    return marks;
  };
  Asked();
  Tap(window->btnChange);
  EXPECT_EQ(Asked(), "") << "nothing is chosen";
  Tap(window->nodeConditions[2]->node());
  EXPECT_EQ(marked(), "00100000");
  Tap(window->btnChange);
  EXPECT_TRUE(Told(R"("limitPowerCode":2)"));
  Reply("/shrine/setLimitPower", R"({"result": true, "limitPowerCode": 2})");
  Pass(0.3);
  EXPECT_FALSE(window->btnChange->Get<Group>()->touchable()) << "it is decided";
  Tap(window->nodeConditions[5]->node());
  Tap(window->btnChange);
  Frames(2);
  Reply("/shrine/setLimitPower", R"({"result": false, "err": {"code": "not_king"}})");
  Pass(0.3);
  EXPECT_EQ(marked(), "00100000");
  Picture("ruler_limit");
}

TEST_F(Ruler, SendsGiftsUntilNoneIsLeft) {
  constexpr const char* kGifts = R"({"result": true, "bounties": [
      {"bountyCode": 1, "remain": 3, "max": 5, "items": [{"code": 10100005, "amount": 1200}]},
      {"bountyCode": 2, "remain": 0, "max": 5}]})";
  const struct {
    int title;
    bool target;
    std::string gives;
  } cases[] = {{Title::king, false, "00"}, {Title::queen, true, "00"}, {Title::king, true, "10"}};
  for (auto& c : cases) {
    Open(c.title, c.target, PopupRuler::kBounties);
    Reply("/shrine/bounty", kGifts);
    Pass(0.3);
    std::string gives;
    for (auto& row : window->lstViews[1]->items)
      gives += dynamic_cast<NodeBounty&>(*row.get()).btnGive->active() ? '1' : '0';
    EXPECT_EQ(gives, c.gives) << c.title;
  }
  Picture("ruler_gifts");
  Asked();
  Tap(window->lstViews[1]->Get<NodeBounty>(0)->btnGive);
  Yes();
  EXPECT_TRUE(Told(R"({"code":1,"targetKingdomId":"bo"})"));
  Reply("/shrine/bounty/give", R"({"result": false, "err": {"code": "sold_out"}})");
  Pass(0.3);

  Tap(window->lstViews[1]->Get<NodeBounty>(1)->btnHistory);
  EXPECT_TRUE(Told(R"({"code":2})"));
  auto history = Find<PopupBountyHistory>();
  for (const char* received : {"", R"({"kingdom": {"_id": "bo", "name": "Bo"}})"}) {
    history->Set(2);
    Frames(2);
    Reply("/shrine/bounty/history",
          R"({"result": true, "history": [)" + std::string(received) + "]}");
    Pass(0.2);
    EXPECT_EQ(history->txtBountyDesc->node()->active(), history->lstViews->GetCount() == 0);
  }
  EXPECT_EQ(history->lstViews->GetCount(), 1);
}

TEST_F(Ruler, ShowsCooldownAndPriceOfSkills) {
  constexpr const char* kSkills = R"({"result": true, "skills": [
      {"skillCode": 2, "abilities": [[2, 2, 0.3]], "duration": 3600, "coolTime": 14400},
      {"skillCode": 67, "abilities": [[67, 2, 0.1]], "duration": 1200, "needMedal": 50},
      {"skillCode": 36, "abilities": [[36, 2, 0.15]], "nextSkillTime": "2026-03-10T12:00:05Z"}]})";
  auto buttons = [&] {
    std::string shown;
    for (auto& item : window->lstViews[2]->items) {
      auto& row = dynamic_cast<NodeShrineSkill&>(*item.get());
      const std::pair<Ptr<Node>, char> all[] = {
          {row.btnUse, 'u'}, {row.btnMedalUse, 'm'}, {row.btnInUse, 'w'}, {row.btnCantUse, '-'}};
      for (auto& [button, letter] : all)
        if (button->active()) shown += letter;
    }
    return shown;
  };
  Open(Title::queen, false, PopupRuler::kSkills);
  Reply("/shrine/skill", kSkills);
  Pass(0.3);
  EXPECT_EQ(buttons(), "---");
  Open(Title::king, false, PopupRuler::kSkills);
  Reply("/shrine/skill", kSkills);
  Pass(0.3);
  EXPECT_EQ(buttons(), "umw");
  Picture("ruler_skills");
  Data()->InitServerTime("2026-03-10T12:00:07.000Z");
  Pass(0.2);
  EXPECT_EQ(buttons(), "umu") << "it has rested";
  EXPECT_EQ(UI::GetText(window->lstViews[2]->Get<NodeShrineSkill>(2)->txtAbilityAmount[0]), "+15%");

  auto use = [&] {
    Tap(window->lstViews[2]->Get<NodeShrineSkill>(1)->btnMedalUse);
    Frames(2);
  };
  use();
  EXPECT_FALSE(Find<PopupMessage>()) << "he has no medals";
  Data()->items.Add(A<ItemData>(R"({"code": 10104082, "amount": 50})"));
  Pass(0.5);
  use();
  Yes();
  EXPECT_TRUE(Told(R"({"code":67})"));
  Reply("/shrine/skill/use", R"({"result": true})");
  Pass(1.2);
  Picture("ruler_words");
  EXPECT_FALSE(Find<PopupRuler>());
  EXPECT_EQ(Find<PopupShrineSkillCutIn>()->skillCode, 67);
  Pass(3);
  EXPECT_FALSE(Find<PopupShrineSkillCutIn>());
}

}  // namespace ostravel
